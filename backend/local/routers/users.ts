import { ownRecord, tellLook, tellName } from '#backend/local/people/people.ts';
import { openPicture } from '#backend/local/people/pictures.ts';
import { changePrefs, prefsOf } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { dropPictures } from '#backend/local/shared/uploads.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { username } from '#common/username.ts';

export const users: Router<'users'> = {
  current({ typed = '' } = {}, call) {
    const { me } = call;
    const display = typed.trim();
    const isTheirs = !me.display && display !== me.name && username(display) === me.name;
    return ownRecord(isTheirs ? { ...call, me: changeLook(call, { display }) } : call);
  },

  setProfile({ display, status, custom, clearAt, avatar, dmPublic }, call) {
    const fields: Partial<Account> = {};
    if (display !== undefined) fields.display = display || null;
    if (status) fields.status = status;
    if (custom !== undefined) fields.custom = custom;
    if (custom !== undefined || clearAt !== undefined) fields.customUntil = clearAt ?? 0;
    if (avatar !== undefined) fields.avatar = avatar === null ? '' : openPicture(call, avatar);
    if (dmPublic !== undefined) fields.dm_public = dmPublic;
    changeLook(call, fields);
    if (avatar !== undefined) dropPictures(call, [call.me.avatar]);
  },

  block({ userId }, call) {
    const { me, tables } = call;
    const { blocked } = prefsOf(tables, me._id);
    if (!tables.accounts.has(userId) || userId === me._id) throw notFound('person');
    if (!blocked.includes(userId)) changePrefs(call, me._id, { blocked: [...blocked, userId] });
  },

  unblock({ userId }, call) {
    const { blocked } = prefsOf(call.tables, call.me._id);
    changePrefs(call, call.me._id, { blocked: blocked.filter((id) => id !== userId) });
  },

  blocked: (_, { me, tables }) =>
    prefsOf(tables, me._id).blocked.flatMap((id) => {
      const account = tables.accounts.get(id);
      return account ? [{ id, name: account.name, display: account.display }] : [];
    }),
};

function changeLook(call: Call, fields: Partial<Account>): Account {
  const { me, tables } = call;
  const account = tables.accounts.patch(me._id, fields);
  tellLook(call, account);
  if (account.display !== me.display) tellName(call, me._id);
  return account;
}
