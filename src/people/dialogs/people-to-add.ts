import type { PersonRecord } from '#backend/records/person.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import type { PickerRow } from '#storybook/src/components/app/people/pickable-people.tsx';

/** Everybody and every bot that the person can bring into a chat, but for people who are in it. */
export function usePeopleToAdd(inside: readonly PersonRecord[] = []) {
  const people = useQuery('dms.people');
  const bots = useQuery('bots.reachable');
  const retry = useRetry(people, bots);
  return {
    people: people.data
      ?.filter(({ id }) => !inside.some((each) => each.id === id))
      .map((person) => ({ id: person.id, member: toMember(person) })),
    bots: bots.data
      ?.filter(({ canAdd }) => canAdd)
      .map(({ id, name }): PickerRow => ({ id, member: { name, bot: true, seed: id } })),
    ...retry,
  };
}
