import { useEffect, useRef, useState } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** The order as it is dragged, until the backend has it, or refuses it. */
export function useOrder(serverId: string, channels: readonly ChannelRecord[]) {
  const given = channels.map(({ _id }) => _id).join();
  const [dragged, setDragged] = useState<{ ids: readonly string[]; over: string }>();
  const newest = useRef(dragged);
  // Whatever anybody else changes about the list meanwhile wins.
  const ids = dragged?.over === given ? dragged.ids : undefined;

  function show(next: typeof dragged) {
    newest.current = next;
    setDragged(next);
  }
  // What was dragged is over then, also when the list becomes again what it was.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every change of the list
  useEffect(() => show(undefined), [given]);

  const save = (next: readonly string[]) =>
    succeeds(rpc.channels.reorder({ serverId, ids: [...next] }), 'Something went wrong.');

  const preview = (next: readonly string[]) => show({ ids: next, over: given });

  async function commit() {
    const mine = newest.current;
    if (mine && !(await save(mine.ids)) && newest.current === mine) show(undefined);
  }

  return {
    ordered: ids
      ? channels.toSorted((one, other) => ids.indexOf(one._id) - ids.indexOf(other._id))
      : channels,
    preview,
    commit,
    /** Shown at once, too: an earlier order that is still on its way would stay otherwise. */
    move(next: readonly string[]) {
      preview(next);
      return commit();
    },
  };
}
