/*
 * Answers the steps of deleting an account and then carries the deletion out. One endpoint serves
 * them all: the fields of the wish decide whether it only reports, mails a code or deletes. Every
 * check comes before `removeAccount`, which does its work in one synchronous go.
 */
import { isOwnPassword } from '#backend/local/account/accounts.ts';
import { endSessionsOf } from '#backend/local/account/sessions.ts';
import { tellConversation } from '#backend/local/people/conversations.ts';
import { hasEmail, tellName } from '#backend/local/people/people.ts';
import { dismissBotsOf } from '#backend/local/servers/dismiss-bots.ts';
import { removeMember } from '#backend/local/servers/membership.ts';
import { removePlaces } from '#backend/local/servers/removal.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { serversOf } from '#backend/local/shared/rights.ts';
import { dropPictures } from '#backend/local/shared/uploads.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { type Answer, json } from '#backend/local/web/answer.ts';

/**
 * `check` wins over `send`, and without either the wish counts as the deletion itself.
 */
type Wish = {
  check?: boolean;
  send?: boolean;
  confirm?: string;
  password?: string;
  code?: string;
};

/** First tells what is asked of the person, then mails a code if need be, then deletes. */
export async function deleteAccount(backend: Backend, me: Account, wish: Wish): Promise<Answer> {
  const { tables, codes, mail } = backend;
  // A guest has only to type the word, an account with a password gives that, and one without gets
  // a code by mail.
  const proof = me.guest ? 'none' : me.password ? 'password' : 'code';
  // A function, because the answer is needed afresh after the password check.
  const ownServers = () =>
    tables.servers.filter((server) => server.owner_id === me._id).map(({ name }) => ({ name }));
  const purpose = `delete:${me._id}`;

  if (wish.check) return json({ proof, servers: ownServers() });
  if (wish.send) {
    if (!hasEmail(me)) throw new Refusal(400, 'NO_EMAIL', 'This account has no email.');
    mail(me.email, `Your code to delete your account is ${codes.make(purpose)}.`);
    return json({});
  }
  if (wish.confirm?.trim().toUpperCase() !== 'DELETE') {
    throw new Refusal(400, 'CONFIRM', 'Type DELETE to confirm.');
  }
  if (proof === 'password' && !(await isOwnPassword(backend, me, wish.password ?? ''))) {
    throw new Refusal(400, 'WRONG_PASSWORD', "That password doesn't match.");
  }
  // Looking at the password takes a moment, in which a server may have become theirs.
  const servers = ownServers();
  // Nothing may be awaited from here to the removal, or a server could still be gained unnoticed.
  if (servers.length) return json({ code: 'OWNS_SERVERS', servers }, 400);
  // The code is looked at last, because using it ends it: a refusal for owned servers leaves it
  // good for the next try.
  if (proof === 'code' && !codes.use(purpose, wish.code ?? '')) {
    throw new Refusal(400, 'BAD_CODE', "That code doesn't work. Ask for a new one.");
  }
  backend.records.together(() => removeAccount(backend, me));
  return json({});
}

/** Their messages stay, signed by a deleted user, and so do conversations that others are in. */
function removeAccount(backend: Backend, { _id, avatar }: Account) {
  const { tables, hub, events } = backend;
  tellName(backend, _id);
  endSessionsOf(backend, _id);
  dismissBotsOf(backend, _id);
  for (const server of serversOf(tables, _id)) removeMember(backend, server._id, _id);
  tables.prefs.delete(_id);
  tables.accounts.delete(_id);
  dropPictures(backend, [avatar]);
  // The account is already out of the table here, so `others` leaves out this person and anybody
  // deleted earlier.
  for (const { _id: id, people, group } of tables.conversations.values()) {
    if (!people.includes(_id)) continue;
    const others = people.filter((person) => tables.accounts.has(person));
    // With nobody left the conversation goes. A group of three shrinks to two, while a
    // conversation of two keeps both ids, so the other one still sees whom it was with.
    if (!others.length) removePlaces(backend, [id]);
    else if (group) tables.conversations.patch(id, { people: others });
    tellConversation(backend, others);
  }
  events.removed.emit(_id);
  hub.fire('presence:online');
}
