/** Alt and an arrow lead from channel to channel, with Shift from new to new; Shift and Escape read all. */
import { useEffect } from 'react';
import { createReleases, type Release } from '#common/releases.ts';
import { listOrder } from '#src/channels/channel-groups.ts';
import { isListed } from '#src/channels/channel-kinds.ts';
import { nothingOpen } from '#src/keys/nothing-open.ts';
import { step } from '#src/keys/step.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { DMS, type Place } from '#src/workspace/place-store.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/**
 * A component for the sake of its lifetime: the shortcuts are bound when it is mounted and
 * released when it goes.
 */
export function StepKeys() {
  useEffect(bindStepKeys, []);
  return null;
}

function bindStepKeys(): Release {
  const releases = createReleases();
  const bind = (keys: string, by: -1 | 1, onlyNew: boolean) =>
    releases.add(
      shortcuts.register(keys, () => go(by, onlyNew), {
        allowInInput: true,
        repeat: true,
        // Worked out afresh for the present place, so the keys are bound once and still follow
        // every change of the list.
        when: () => target(by, onlyNew) !== undefined,
      }),
    );
  bind('alt+ArrowUp', -1, false);
  bind('alt+ArrowDown', 1, false);
  bind('alt+shift+ArrowUp', -1, true);
  bind('alt+shift+ArrowDown', 1, true);
  releases.add(
    shortcuts.register('shift+Escape', readRoom, { allowInInput: true, when: nothingOpen }),
  );
  return releases.release;
}

/** In the order of the list on screen. */
function places({ sid, server, dms }: Place): string[] {
  // In the direct messages the conversations themselves are the places. Elsewhere voice channels
  // are left out, as are channels that aren't listed.
  if (sid === DMS) return dms?.map(({ id }) => id) ?? [];
  const spoken = server?.channels.filter(({ type }) => type !== 'voice').filter(isListed);
  return listOrder(spoken ?? []);
}

function target(by: -1 | 1, onlyNew: boolean): string | undefined {
  const place = getPlace();
  const ids = places(place);
  if (!onlyNew) return step(ids, place.cid, by);
  // Without an answer yet, nothing counts as unread and the step leads nowhere.
  const unread = live.query('unread.list').getSnapshot().data?.channels ?? [];
  // The open channel stays in the list even when it is read, to step from. With a, b, c, d, b open
  // and a and d unread, down leads from b to d; without b it would lead to a.
  return step(
    ids.filter((id) => id === place.cid || unread.includes(id)),
    place.cid,
    by,
  );
}

function go(by: -1 | 1, onlyNew: boolean) {
  const { sid } = getPlace();
  const id = target(by, onlyNew);
  // The place is read again at the press, so the target may be gone by then.
  if (id === undefined || sid === undefined) return;
  const where = sid === DMS ? { room: `dm:${id}` } : { room: sid, channelId: id };
  openPlace(where, { write: true });
}

function readRoom() {
  const { openRoom: room } = getPlace();
  if (room === undefined || room === DMS) return;
  rpc.unread.markRoomRead({ room }).catch(() => {
    // It stays marked as unread, and the person can see that.
  });
}
