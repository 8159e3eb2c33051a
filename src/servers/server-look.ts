/*
 * Turns a server's record into what its face shows, with tint and initials from the same function
 * that serves members.
 */
import type { ServerRecord } from '#backend/records/server.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import type { ServerLook } from '#storybook/src/components/app/servers/server-face.tsx';

export function serverLook({ _id: id, name, icon, mark }: ServerRecord): ServerLook {
  const { tint, initials } = toMember({ id, name });
  return { image: icon, mark, tint, initials };
}
