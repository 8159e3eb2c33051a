import { BotCard } from '#src/people/bot-card.tsx';
import { addToGroup } from '#src/people/dialogs/add-to-group.tsx';
import { newChat } from '#src/people/dialogs/new-chat.tsx';
import { memberColumn } from '#src/people/member-column.tsx';
import { PeopleHere } from '#src/people/people-here.tsx';
import { PersonCard } from '#src/people/person-card.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const people: Feature = {
  memberList: { people: memberColumn },
  contexts: { people: PeopleHere },
  profileCards: { bot: BotCard, person: PersonCard },
  offers: { newChat, addToGroup },
};
