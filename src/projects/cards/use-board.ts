import { useMemo, useRef, useSyncExternalStore } from 'react';
import type { CardGroup } from '#backend/records/project.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { ticketChanges } from '#src/projects/changes/changes.ts';

/** The server's cards as this window knows them, with what was changed here laid over the answer. */
export function useBoard(serverId: string) {
  const { data, error, refetch } = useQuery('projects.board', { serverId });
  const version = useSyncExternalStore(ticketChanges.subscribe, ticketChanges.version);
  const kept = useRef<CardGroup[] | undefined>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version tells of other changes
  const groups = useMemo(() => {
    kept.current = data && keepEqual(kept.current, data.map(withChanges));
    return kept.current;
  }, [data, version]);
  return { groups, failed: !!error, refetch };
}

function withChanges(group: CardGroup): CardGroup {
  const records = group.records.map(ticketChanges.lay);
  const isSame = records.every((record, index) => record === group.records[index]);
  return isSame ? group : { ...group, records };
}
