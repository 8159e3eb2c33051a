/*
 * Registers what the workspace shows about people: the member column, the context, the profile
 * card, and two dialogs that are reached by name through `offer`.
 */
import { addToGroup } from '#src/people/dialogs/add-to-group.tsx';
import { newChat } from '#src/people/dialogs/new-chat.tsx';
import { memberColumn } from '#src/people/member-column.tsx';
import { PeopleHere } from '#src/people/people-here.tsx';
import { PersonCard } from '#src/people/person-card.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const people: Feature = {
  memberList: { people: memberColumn },
  contexts: { people: PeopleHere },
  profileCards: { person: PersonCard },
  offers: { newChat, addToGroup },
};
