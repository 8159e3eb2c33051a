/** Tells the desktop where the person is, so that their friends elsewhere can see it. */
import { useEffect, useMemo, useRef } from 'react';
import { activityOf } from '#src/activity/discord-place.ts';
import { useVoice } from '#src/calls/controller/voice.ts';
import type { VoiceView } from '#src/calls/controller/voice-view.ts';
import { desktop } from '#src/desktop.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';

/**
 * Takes the channel from the open server's own list, so a channel that isn't in that list counts
 * as none.
 */
const hereAt = ({ server, channel, dm }: Place) => ({
  server: server && { ...server, server },
  channel: server?.channels.find(({ _id }) => _id === channel?._id),
  dm: !!dm,
});

const callOn = ({ connected, target }: VoiceView) => (connected ? target : undefined);

export function DesktopActivity() {
  const here = usePlace(hereAt);
  const call = useVoice(callOn);
  const activity = useMemo(() => activityOf({ ...here, call }), [here, call]);
  // Outlives renders without causing any: the place last told and when the person got there.
  const begun = useRef<{ place: string; since: number }>(undefined);
  useEffect(() => {
    // Kind and server alone make a place. Going from one text channel to another in the same
    // server keeps `since`; joining a call there changes the kind and starts the time anew.
    const place = `${activity.kind} ${activity.server}`;
    if (begun.current?.place !== place) begun.current = { place, since: Date.now() };
    desktop()?.setActivity({ ...activity, since: begun.current.since });
  }, [activity]);
  // Kept apart from the effect above, with no dependencies, so that the activity is cleared on
  // leaving and not between two updates.
  useEffect(() => () => desktop()?.setActivity(null), []);
  return null;
}
