/*
 * Issues, finds and ends the bearer tokens for the list of tools. The caller gets 32 random bytes
 * as text while the table keeps their hash, so a token is hashed before it is looked up or
 * deleted. A token whose account is gone leads to nobody.
 */
import { randomBytes } from 'node:crypto';
import { hashOf } from '#backend/local/account/sessions.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';

export function issueToken({ tables }: Pick<Backend, 'tables'>, personId: string): string {
  const token = randomBytes(32).toString('base64url');
  tables.listTokens.set(hashOf(token), { person_id: personId });
  return token;
}

export function personBehind({ tables }: Backend, header = ''): Account | undefined {
  const [, token = ''] = /^Bearer (.+)$/i.exec(header) ?? [];
  return tables.accounts.get(tables.listTokens.get(hashOf(token))?.person_id ?? '');
}

export const endToken = ({ tables }: Backend, token: string) =>
  tables.listTokens.delete(hashOf(token));

export function forgetTokens({ tables }: Backend, goneId: string) {
  for (const [hash, { person_id }] of tables.listTokens) {
    if (person_id === goneId) tables.listTokens.delete(hash);
  }
}
