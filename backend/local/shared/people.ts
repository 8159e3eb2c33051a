/*
 * Builds an account's records, for others and for its owner, and finds the name under messages.
 * Both records list their fields singly, so a new account field stays out until it is added.
 */
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import type { Tables } from '#backend/local/storage/records.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { OwnRecord, PersonRecord } from '#backend/records/person.ts';

/** An account as other people see it. */
export function personRecord({ about }: Backend, account: Account): PersonRecord {
  const { _id, name, display, avatar, custom, customUntil } = account;
  // Others get the status that `about` answers, while `ownRecord` passes on the stored one.
  const status = about.shownStatus(account);
  return { id: _id, name, display, avatar, status, custom, customUntil };
}

export function ownRecord({ me }: Call): OwnRecord {
  const { _id, name, display, avatar, status, custom, customUntil } = me;
  return {
    id: _id,
    name,
    display,
    avatar,
    status,
    custom,
    customUntil,
    isGuest: me.guest,
    dmPublic: me.dm_public,
    needsEmail: !me.guest && !hasEmail(me),
  };
}

/** What a person's or bot's messages are signed with. */
export function authorName({ accounts, bots }: Tables, id: string): string {
  // An empty `display` is kept: only null or undefined falls through to the name.
  const account = accounts.get(id);
  return account?.display ?? account?.name ?? bots.get(id)?.name ?? 'Deleted user';
}

/**
 * An address ending in ".invalid" counts as none.
 */
export const hasEmail = ({ email }: Account) => !email.endsWith('.invalid');
