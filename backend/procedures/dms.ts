import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, mark, nothing } from '#backend/procedures/inputs.ts';
import type { DmRecord } from '#backend/records/dm.ts';
import type { PersonRecord } from '#backend/records/person.ts';

/** How many people a group holds, the one who makes it included. */
export const GROUP_SIZE = 10;

const userIds = z.array(id).max(GROUP_SIZE);
/** Empty to call the group after its people. */
const groupName = z.string().trim().max(100);

export const dms = {
  list: procedure(nothing).answers<DmRecord[]>(),

  /** Everybody the person can start a conversation with. */
  people: procedure(nothing).answers<PersonRecord[]>(),

  /** Answers the conversation's id, which is also its channel's. */
  open: procedure(z.object({ userId: id })).answers<string>(),

  /** Answers the new group's id. */
  createGroup: procedure(z.object({ userIds, name: groupName.optional() })).answers<string>(),

  addToGroup: procedure(z.object({ dmId: id, userIds })).answers<void>(),
  renameGroup: procedure(z.object({ dmId: id, name: groupName })).answers<void>(),
  setGroupMark: procedure(z.object({ dmId: id, ...mark })).answers<void>(),
  /** Puts the person's own conversation with a bot aside until somebody writes there, or back. */
  archive: procedure(z.object({ dmId: id })).answers<void>(),
  leaveGroup: procedure(z.object({ dmId: id })).answers<void>(),
};
