/** Who the people of the current place are, for all that shows an author. */
import { createContext, use, useMemo } from 'react';
import type { MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { botMood } from '#src/chat/lines/bot-mood.ts';
import { customEnds, type Shaped, toMember } from '#src/chat/lines/member-look.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

export const PeopleContext = createContext<readonly PersonRecord[]>([]);

export type PersonLook = (id: string, name: string) => MemberLook;
export type AuthorLook = (message: MessageRecord) => MemberLook;

const looks = new WeakMap<Shaped, { look: MemberLook; until: number }>();

/** One look for as long as the record is the same and the person's own status has not run out. */
function lookOf(record: Shaped): MemberLook {
  const known = looks.get(record);
  if (known && known.until > Date.now()) return known.look;
  const look = toMember(record);
  looks.set(record, { look, until: look.custom ? customEnds(record) : Number.POSITIVE_INFINITY });
  return look;
}

/** The look of anybody by id; the name serves for those who aren't among the people. */
export function lookUp(people: readonly PersonRecord[]): PersonLook {
  const records = new Map<string, Shaped>(people.toReversed().map((each) => [each.id, each]));
  const strangers = new Map<string, Shaped>();

  return (id, name) => {
    const known = records.get(id) ?? strangers.get(`${id} ${name}`);
    if (known) return lookOf(known);
    const stranger = { id, name };
    strangers.set(`${id} ${name}`, stranger);
    return lookOf(stranger);
  };
}

export function authorLook(person: PersonLook): AuthorLook {
  return (message) =>
    message.kind === 'bot'
      ? {
          name: message.author_name,
          bot: true,
          seed: message.author_id,
          mood: botMood(message),
        }
      : person(message.author_id, message.author_name);
}

export function usePerson(): PersonLook {
  const people = use(PeopleContext);
  return useMemo(() => lookUp(people), [people]);
}

export function useAuthor(): AuthorLook {
  const person = usePerson();
  return useMemo(() => authorLook(person), [person]);
}
