/*
 * Gives callers their own record, first taking over the typed spelling as their display name if
 * they have none and it comes down to their account name.
 */
import { ownRecord } from '#backend/local/shared/people.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { username } from '#src/lib/username.ts';

export const users: Router<'users'> = {
  current({ typed = '' } = {}, call) {
    const { me, tables, hub } = call;
    const display = typed.trim();
    if (!me.display && display !== me.name && username(display) === me.name) {
      hub.fire(`users:${me.auth_id}`);
      return ownRecord({ ...call, me: tables.accounts.patch(me._id, { display }) });
    }
    return ownRecord(call);
  },
};
