/** Tells the desktop where the person is, so that their friends elsewhere can see it. */
import { useEffect, useRef } from 'react';
import { activityOf } from '#src/activity/discord-place.ts';
import { desktop } from '#src/desktop.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';

const activityAt = ({ server, channel, dm }: Place) =>
  activityOf({
    server: server && { ...server, server },
    channel: server?.channels.find(({ _id }) => _id === channel?._id),
    dm: !!dm,
  });

export function DesktopActivity() {
  const activity = usePlace(activityAt);
  const begun = useRef<{ place: string; since: number }>(undefined);
  useEffect(() => {
    const place = `${activity.kind} ${activity.server}`;
    if (begun.current?.place !== place) begun.current = { place, since: Date.now() };
    desktop()?.setActivity({ ...activity, since: begun.current.since });
  }, [activity]);
  useEffect(() => () => desktop()?.setActivity(null), []);
  return null;
}
