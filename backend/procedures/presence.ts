import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing, room } from '#backend/procedures/inputs.ts';
import type { FriendRecord } from '#backend/records/person.ts';

export const presence = {
  /** The ids of who is online there. */
  room: procedure(z.object({ room })).answers<string[]>(),

  /** People who share a server with the person. */
  friends: procedure(nothing).answers<FriendRecord[]>(),

  /** Keeps one window's session alive; `version` is the backend's. */
  heartbeat: procedure(z.object({ session: id, idle: z.boolean() })).answers<{
    version?: string;
  }>(),

  offline: procedure(z.object({ session: id })).answers<void>(),
};
