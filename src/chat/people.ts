/** Who the people of the current place are, for all that shows an author. */
import { createContext, use, useMemo } from 'react';
import type { MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { botMood } from '#src/chat/bot-mood.ts';
import { customEnds, toMember } from '#src/chat/member-look.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

export const PeopleContext = createContext<readonly PersonRecord[]>([]);

export type PersonLook = (id: string, name: string) => MemberLook;
export type AuthorLook = (message: MessageRecord) => MemberLook;

/**
 * The look of anybody by id; the name serves for those who aren't among the people.
 *
 * A long list of messages has few authors: each look is made once, and again when the person's own
 * status has run out.
 */
export function lookUp(people: readonly PersonRecord[]): PersonLook {
  const records = new Map(people.toReversed().map((person) => [person.id, person]));
  const looks = new Map<string, { look: MemberLook; until: number }>();

  return (id, name) => {
    const record = records.get(id);
    const key = record ? id : JSON.stringify([id, name]);
    const made = looks.get(key);
    if (made && made.until > Date.now()) return made.look;

    const look = toMember(record ?? { id, name });
    const until = look.custom && record ? customEnds(record) : Number.POSITIVE_INFINITY;
    looks.set(key, { look, until });
    return look;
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
