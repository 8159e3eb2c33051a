/** Every place that the person muted or turned down, wherever it is. */

import type { NotifyPrefs } from '#backend/records/notify.ts';
import { shownName } from '#backend/records/person.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import {
  type NotifyChange,
  NotifyChanges as View,
} from '#storybook/src/components/app/settings/notify-changes.tsx';
import { useNow } from '#storybook/src/hooks/use-now.ts';

/** A mute may end while its row is in view. */
const LOOK_AGAIN_MS = 30_000;

type Named = Pick<NotifyChange, 'kind' | 'name' | 'where'>;
type Names = Record<string, Named>;

/**
 * Used for an id that `namesIn` didn't find, such as a channel of a server that isn't the current
 * one. The place can still be unmuted, since the id is kept.
 */
const UNKNOWN: Named = {
  kind: 'channel',
  name: 'A channel or thread',
  where: 'In another server',
};

/**
 * Looks names up by id in what the place holds: all its servers, the channels of the current one,
 * and the direct conversations. A part that isn't there adds nothing.
 */
function namesIn({ servers = [], server, dms = [] }: Place): Names {
  const names: Names = {};
  for (const { _id, name } of servers) names[_id] = { kind: 'server', name };
  for (const { _id, name, type } of server?.channels ?? []) {
    names[_id] = { kind: type === 'voice' ? 'voice' : 'channel', name, where: server?.name };
  }
  for (const { id, user } of dms) names[id] = { kind: 'dm', name: shownName(user) };
  return names;
}

/**
 * The set makes one row of a place that is both muted and turned down. Ids with a mute come first,
 * then those that have just a level.
 */
export function changesOf({ muted, levels }: NotifyPrefs, names: Names, now: number) {
  const ids = new Set([...Object.keys(muted), ...Object.keys(levels)]);
  return [...ids]
    .map((id): NotifyChange => {
      // No mute counts as 0. One that ends exactly at `now` is over: 1000 at 1000 gives no
      // `mutedUntil`, and the row stays only if its level isn't `all`.
      const until = muted[id] ?? 0;
      return {
        ...(names[id] ?? UNKNOWN),
        id,
        level: levels[id],
        mutedUntil: until > now ? until : undefined,
      };
    })
    .filter(({ level = 'all', mutedUntil }) => mutedUntil !== undefined || level !== 'all');
}

function NotifyChanges() {
  const prefs = useQuery('notifications.prefs');
  const retry = useRetry(prefs);
  const names = usePlace(namesIn);
  const now = useNow(LOOK_AGAIN_MS);
  // Draws nothing while the preferences load, and a line to try again once that has failed. An
  // empty list must not be shown here, as it would say that nothing is muted.
  if (!prefs.data) {
    return retry.failed && <LoadFailedLine what="what you muted" {...retry} />;
  }
  return (
    <View
      changes={changesOf(prefs.data, names, now)}
      onUnmute={(id) => attempt(rpc.notifications.mute({ id, minutes: 0 }))}
      onLevel={(id, level) => void attempt(rpc.notifications.setLevel({ id, level }))}
    />
  );
}

/**
 * One row for the whole list; the muted places themselves aren't found by the search.
 */
export const notifyChanges: Section = {
  page: 'notifications',
  View: NotifyChanges,
  rows: [
    {
      anchor: 'notify-changes',
      label: 'Muted and turned down',
      keywords: 'mute unmute mentions channel server',
    },
  ],
};
