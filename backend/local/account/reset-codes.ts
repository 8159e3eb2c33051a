import { randomBytes } from 'node:crypto';
import { hashOf } from '#backend/local/account/sessions.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';

const DAY_MS = 24 * 3_600_000;

/**
 * Codes that let somebody without an e-mail address choose a new password.
 *
 * They are passed on by hand, so they last for a day and over a restart.
 */
export function makeResetCode({ tables, now }: Backend, { _id }: Account): string {
  for (const [hash, { person_id, until }] of tables.resetCodes) {
    if (person_id === _id || until <= now()) tables.resetCodes.delete(hash);
  }
  const code = randomBytes(16).toString('hex');
  tables.resetCodes.set(hashOf(code), { person_id: _id, until: now() + DAY_MS });
  return code.replace(/.{8}(?=.)/g, '$&-');
}

/** Whose code it is, whether it has done its work, and how to say so. */
export function findResetCode({ tables, now }: Backend, typed: string) {
  const hash = hashOf(typed.replace(/[^a-z0-9]/gi, '').toLowerCase());
  const held = tables.resetCodes.get(hash);
  const account = tables.accounts.get(held?.person_id ?? '');
  if (!held || !account || held.until <= now()) return;
  const end = () => tables.resetCodes.patch(hash, { used: true });
  return { account, isUsed: held.used === true, end };
}
