/*
 * Looks up an invite by its code, and returns nothing if it is unknown, used up or past its end,
 * or its server is gone.
 */
import type { Backend } from '#backend/local/shared/backend.ts';

/** An invite that still works, with its server. */
export function openInvite({ tables, now }: Backend, code: string) {
  const invite = tables.invites.get(code);
  const server = tables.servers.get(invite?.server_id ?? '');
  if (!invite || !server || invite.uses_left === 0) return;
  if (invite.ends_at !== null && invite.ends_at <= now()) return;
  return { invite, server };
}
