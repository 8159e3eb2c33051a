import type { PersonRecord } from '#backend/records/person.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';

/** Everybody whom the person can bring into a chat, but for those who are in it. */
export function usePeopleToAdd(inside: readonly PersonRecord[] = []) {
  const people = useQuery('dms.people');
  const retry = useRetry(people);
  return {
    people: people.data
      ?.filter(({ id }) => !inside.some((each) => each.id === id))
      .map((person) => ({ id: person.id, member: toMember(person) })),
    ...retry,
  };
}
