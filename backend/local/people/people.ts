import { tellOthers } from '#backend/local/people/tell-others.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { placesOf } from '#backend/local/shared/rights.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { DELETED_USER, type OwnRecord, type PersonRecord } from '#backend/records/person.ts';

/** An account as other people see it. */
export function personRecord({ presence, now }: Backend, account: Account): PersonRecord {
  const { _id, name, display, avatar } = account;
  const status = presence.shownStatus(account);
  return { id: _id, name, display, avatar, status, ...ownWords(account, now()) };
}

export function ownRecord({ me, now }: Call): OwnRecord {
  const { _id, name, display, avatar, status } = me;
  return {
    id: _id,
    name,
    display,
    avatar,
    status,
    ...ownWords(me, now()),
    isGuest: me.guest,
    dmPublic: me.dm_public,
    needsEmail: !me.guest && !hasEmail(me),
  };
}

/** A status in their own words, until it has run out. */
function ownWords({ custom, customUntil }: Account, now: number) {
  const isOver = customUntil !== 0 && customUntil <= now;
  return isOver ? { custom: '', customUntil: 0 } : { custom, customUntil };
}

/** Stands where there is no account: for a group, or for whoever has deleted theirs. */
export const bareRecord = (id: string, name = DELETED_USER): PersonRecord => ({
  id,
  name,
  display: null,
  avatar: '',
  status: 'online',
  custom: '',
  customUntil: 0,
});

/** What a person's or bot's messages are signed with. */
export function authorName({ accounts, bots }: Tables, id: string): string {
  const account = accounts.get(id);
  return account?.display ?? account?.name ?? bots.get(id)?.name ?? DELETED_USER;
}

export const hasEmail = ({ email }: Account) => !email.endsWith('.invalid');

/** Tells those who read what somebody wrote that it is signed differently now. */
export function tellName({ tables, hub }: Backend, personId: string) {
  for (const { id } of placesOf(tables, personId)) {
    hub.fire(`messages:channel:${id}`, `project:channel:${id}`);
    hub.fire(`threads:${id}`, `threads:parent:${id}`);
    for (const { _id, author_id } of tables.messages.in(id)) {
      if (author_id === personId) hub.change('messages', `channel:${id}`, _id);
    }
  }
}

/** Tells everybody who sees the person that they look different now. */
export function tellLook({ tables, hub }: Backend, { _id, auth_id }: Account) {
  hub.fire(`users:${auth_id}`);
  tellOthers(tables, hub, _id);
}
