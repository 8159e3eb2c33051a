import { createHash, randomBytes } from 'node:crypto';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { SIGNED_OUT } from '#realtime/sync-protocol.ts';

/** What a bearer token looks like. */
export const TOKEN = /^[\w-]{43}$/;

// The file of records holds nothing that one could sign in with.
export const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');

/** Answers the new session's bearer token. */
export function openSession(
  { tables, now }: Pick<Backend, 'tables' | 'now'>,
  personId: string,
): string {
  const token = randomBytes(32).toString('base64url');
  tables.sessions.set(hashOf(token), { person_id: personId, created_at: now() });
  return token;
}

/** Who a bearer token stands for, and under which session. */
export function findSession(
  { tables }: Backend,
  token: string | undefined,
): { me: Account; session: string } | undefined {
  if (!token) return;
  const session = hashOf(token);
  const me = tables.accounts.get(tables.sessions.get(session)?.person_id ?? '');
  return me && { me, session };
}

/** Signs out, which also ends the session's open connections. */
export function endSession({ tables, lines, presence }: Backend, session: string) {
  const personId = tables.sessions.get(session)?.person_id;
  tables.sessions.delete(session);
  lines.close((line) => line.session === session, SIGNED_OUT);
  if (personId && !tables.sessions.find(({ person_id }) => person_id === personId)) {
    presence.leaveAll(personId);
  }
}

export function endSessionsOf(backend: Backend, personId: string) {
  for (const [session, { person_id }] of backend.tables.sessions) {
    if (person_id === personId) endSession(backend, session);
  }
}
