import { useEffect, useRef, useState } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { createTurns } from '#common/turns.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { live, rpc } from '#src/lib/backend/link.ts';

/** The order as it is dragged, until the backend has it, or refuses it. */
export function useOrder(serverId: string, channels: readonly ChannelRecord[]) {
  const given = channels.map(({ _id }) => _id).join();
  const [dragged, setDragged] = useState<{ ids: readonly string[]; over: string }>();
  const newest = useRef(dragged);
  const latest = useRef(given);
  const [inTurn] = useState(createTurns);
  const [saving, setSaving] = useState(0);
  // Whatever anybody else changes about the list wins. While orders are saved, each of them is such a
  // change, and the list shows them one after the other.
  const ids = saving || dragged?.over === given ? dragged?.ids : undefined;

  function show(next: typeof dragged) {
    newest.current = next;
    setDragged(next);
  }
  // What was dragged is over then, also when the list becomes again what it was.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every change of the list
  useEffect(() => {
    latest.current = given;
    if (!saving) show(undefined);
  }, [given]);

  const save = (next: readonly string[]) =>
    succeeds(rpc.channels.reorder({ serverId, ids: [...next] }), 'Something went wrong.');

  const preview = (next: readonly string[]) => show({ ids: next, over: given });

  async function commit() {
    const mine = newest.current;
    if (!mine) return;
    setSaving((count) => count + 1);
    await inTurn(() => save(mine.ids));
    // The answer may be here before the list that it has changed.
    await live.query('servers.get', { serverId }).refetch();
    setSaving((count) => count - 1);
    const next = newest.current;
    show(next && next !== mine ? { ...next, over: latest.current } : undefined);
  }

  const placeOf = ({ _id }: ChannelRecord) => {
    const place = ids?.indexOf(_id) ?? -1;
    // Somebody has just made it.
    return place < 0 ? channels.length : place;
  };

  return {
    ordered: ids ? channels.toSorted((one, other) => placeOf(one) - placeOf(other)) : channels,
    preview,
    commit,
    /** Shown at once, too: an earlier order that is still on its way would stay otherwise. */
    move(next: readonly string[]) {
      preview(next);
      return commit();
    },
  };
}
