import { BotCard } from '#src/people/bot-card.tsx';
import { PeopleHere } from '#src/people/people-here.tsx';
import { PersonCard } from '#src/people/person-card.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const people: Feature = {
  contexts: { people: PeopleHere },
  profileCards: { bot: BotCard, person: PersonCard },
};
