/*
 * Derives the people of the open place from the workspace's state and gives them to the components
 * below through `PeopleContext`.
 */
import type { ReactNode } from 'react';
import type { PersonRecord } from '#backend/records/person.ts';
import { PeopleContext } from '#src/chat/lines/people.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';

const NOBODY: readonly PersonRecord[] = [];

/** Those whom the open place is made of, the person included. */
export function peopleHere({ me, dm, server }: Place): readonly PersonRecord[] {
  if (server) return server.members;
  if (!dm || !me) return NOBODY;
  // The bot on the other side isn't listed as a person, so only the viewer remains.
  if (dm.bot) return [me];
  return dm.group?.members ?? [me, dm.user];
}

export const PeopleHere = ({ children }: { children: ReactNode }) => (
  <PeopleContext value={usePlace(peopleHere)}>{children}</PeopleContext>
);
