/**
 * The account's own endpoints.
 *
 * `/api/auth/` serves the shell, which keeps the bearer token it gets in the header
 * "set-auth-token"; the others serve the page. Each refuses with a `code` that its caller knows.
 */
import { z } from 'zod';
import {
  checkEmail,
  findByEmail,
  findByLogin,
  isOwnPassword,
  readSignUp,
  requireFreeEmail,
  requireFreeName,
  signUp,
} from '#backend/local/account/accounts.ts';
import { deleteAccount } from '#backend/local/account/delete-account.ts';
import { hashPassword } from '#backend/local/account/passwords.ts';
import { findResetCode, makeResetCode } from '#backend/local/account/reset-codes.ts';
import { endSession, endSessionsOf, openSession } from '#backend/local/account/sessions.ts';
import { hasEmail, tellLook, tellName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { forbidden, Refusal, signedOut } from '#backend/local/shared/refusal.ts';
import { memberOf, permissionsOf, serversOf } from '#backend/local/shared/rights.ts';
import type { Account, ServerRow } from '#backend/local/storage/rows.ts';
import { type Answer, json, readInput, type Visit } from '#backend/local/web/answer.ts';
import type { Route } from '#backend/local/web/route.ts';
import { isBelow, memberRank } from '#backend/permission-names/ranks.ts';
import { username } from '#common/username.ts';

/**
 * Caps every text field at 1,000 characters before any endpoint works with it.
 */
const text = z.string().max(1_000);

/**
 * Wraps an endpoint's work in reading the body, checking it and turning a Refusal into an answer
 * with its code and status, so `run` may simply throw.
 */
function endpoint<Input>(
  path: string,
  input: z.ZodType<Input>,
  run: (input: Input, visit: Visit) => Answer | Promise<Answer>,
): Route {
  return {
    method: 'POST',
    path,
    async run(visit) {
      try {
        // A request without a body counts as an empty object, which is enough where no field is
        // required, as in signing out.
        const { data } = input.safeParse((await readInput(visit.request)) ?? {});
        if (!data) throw new Refusal(400, 'VALIDATION_ERROR', "That can't be read.");
        // Without the await a refusal from an async `run` would escape the catch below.
        return await run(data, visit);
      } catch (failure) {
        // Whatever isn't a Refusal is a failure of the program and goes on to the caller.
        if (!(failure instanceof Refusal)) throw failure;
        return json({ code: failure.code, message: failure.message }, failure.status);
      }
    },
  };
}

function signedIn(backend: Backend, account: Account): Answer {
  const token = openSession(backend, account._id);
  return json({ user: userRecord(account) }, 200, { 'set-auth-token': token });
}

/**
 * The id given out is `auth_id`; the tables go by `_id`, so the two must not be mixed up.
 */
const userRecord = ({ auth_id, name, email }: Account) => ({
  id: auth_id,
  name,
  username: name,
  email,
});

const isTheirs = (me: Account, email: string) => me.email === email.trim().toLowerCase();

function requireMe({ me, backend }: Visit): Account {
  // It may have changed, or gone, while the request arrived.
  const now = backend.tables.accounts.get(me?._id ?? '');
  // The account is looked up afresh, so the rest of the endpoint works on the current row, not on
  // the one from the start of the request.
  if (!now) throw signedOut();
  return now;
}

/** The page's endpoints know these failures by other names. */
async function renaming<Value>(names: Record<string, string>, run: () => Value | Promise<Value>) {
  try {
    return await run();
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    // Codes outside the table keep their names: PASSWORD_TOO_LONG, for one, reaches the page as it
    // is.
    throw new Refusal(failure.status, names[failure.code] ?? failure.code, failure.message);
  }
}

const forShell: Route[] = [
  endpoint(
    '/api/auth/sign-in/email',
    z.object({ email: text, password: text }),
    async ({ email, password }, { backend }) => {
      const account = await findByLogin(backend, email, password);
      if (!account) {
        // An unknown address and a wrong password get the same words.
        throw new Refusal(401, 'INVALID_EMAIL_OR_PASSWORD', "That email and password don't match.");
      }
      return signedIn(backend, account);
    },
  ),

  endpoint(
    '/api/auth/sign-up/email',
    z.object({ email: text, username: text, password: text }),
    async (wish, { backend }) => {
      // Hashing is done before `together`, whose work here is synchronous from the checks to the
      // new session.
      const account = await readSignUp(wish);
      return backend.records.together(() => {
        signUp(backend, account);
        return signedIn(backend, account);
      });
    },
  ),

  endpoint(
    '/api/auth/email-otp/request-password-reset',
    z.object({ email: text }),
    ({ email }, { backend }) => {
      const address = checkEmail(email);
      // Nobody learns here who has an account.
      const code = backend.codes.make(`reset:${address}`);
      // A code is made for an address without an account too, and only the mail is left out, so
      // both cases meet the same limit and get the same answer.
      if (findByEmail(backend.tables, address)) {
        backend.mail(address, `Your code for a new password is ${code}.`);
      }
      return json({ success: true });
    },
  ),

  endpoint(
    '/api/auth/email-otp/reset-password',
    z.object({ email: text, otp: text, password: text }),
    async ({ email, otp, password }, { backend }) => {
      // Hashed first: a password that is too short is refused before the code is spent.
      const hash = await hashPassword(password);
      const address = checkEmail(email);
      const account = findByEmail(backend.tables, address);
      if (!backend.codes.use(`reset:${address}`, otp) || !account) {
        throw new Refusal(400, 'INVALID_OTP', "That code doesn't work.");
      }
      setPassword(backend, account, hash);
      return json({ success: true });
    },
  ),

  endpoint('/api/auth/one-time-token/verify', z.object({ token: text }), ({ token }, visit) => {
    const { codes, tables } = visit.backend;
    // The ticket's subject has to begin with "sign-in:", and what follows is the account's id. A
    // ticket for another purpose finds nobody.
    const account = tables.accounts.get(codes.readTicket('sign-in:', token) ?? '');
    if (!account) throw new Refusal(400, 'INVALID_TOKEN', "That link doesn't work any more.");
    // Ended in the same go as it is read, with no await between, so two requests can't both sign
    // in with it.
    codes.endTicket(token);
    return signedIn(visit.backend, account);
  }),

  endpoint('/api/auth/sign-out', z.object({}), (_, { backend, session }) => {
    if (!session) throw signedOut();
    endSession(backend, session);
    return json({ success: true });
  }),

  {
    method: 'GET',
    path: '/api/auth/get-session',
    run: ({ me }) =>
      me ? json({ user: userRecord(me) }) : json({ code: 'UNAUTHORIZED' }, signedOut().status),
  },
];

const forPage: Route[] = [
  /** Turns a guest into a full account. */
  endpoint(
    '/api/claim',
    z.object({ email: text, name: text, password: text }),
    async ({ email, name, password }, visit) => {
      const me = requireMe(visit);
      const { backend } = visit;
      const { tables } = backend;
      // The first try worked, and only its answer was lost.
      if (!me.guest && isTheirs(me, email)) return json({});
      if (!me.guest) throw new Refusal(400, 'INVALID', 'This is a full account already.');
      await renaming(
        {
          INVALID_EMAIL: 'BAD_EMAIL',
          INVALID_USERNAME: 'BAD_NAME',
          USERNAME_IS_ALREADY_TAKEN: 'NAME_TAKEN',
          USER_ALREADY_EXISTS: 'EMAIL_TAKEN',
          PASSWORD_TOO_SHORT: 'SHORT_PASSWORD',
        },
        async () => {
          // "Zoë M" becomes the handle "zoem" and stays as the display name; somebody who types
          // "zoem" gets no display name.
          const handle = username(name);
          const address = checkEmail(email);
          const hash = await hashPassword(password);
          // Of two tries at once the other may have done it.
          if (!tables.accounts.get(me._id)?.guest) return;
          // Checked after hashing, because a name may be taken meanwhile. From here to the patch
          // nothing is awaited.
          requireFreeName(tables, handle);
          requireFreeEmail(tables, address);
          const account = tables.accounts.patch(me._id, {
            name: handle,
            display: name === handle ? null : name,
            email: address,
            password: hash,
            guest: false,
          });
          tellLook(backend, account);
          tellName(backend, me._id);
        },
      );
      return json({});
    },
  ),

  endpoint('/api/email', z.object({ email: text }), async ({ email }, visit) => {
    const me = requireMe(visit);
    const { tables, hub } = visit.backend;
    // Asking again for the address they have succeeds, so a repeated request does no harm.
    if (isTheirs(me, email)) return json({});
    if (hasEmail(me)) throw new Refusal(400, 'HAS_EMAIL', 'This account has an email.');
    await renaming({ INVALID_EMAIL: 'INVALID', USER_ALREADY_EXISTS: 'EMAIL_TAKEN' }, () => {
      const address = checkEmail(email);
      requireFreeEmail(tables, address);
      tables.accounts.patch(me._id, { email: address, email_verified: false });
    });
    hub.fire(`users:${me.auth_id}`);
    return json({});
  }),

  endpoint('/api/verify', z.object({ code: text.optional() }), ({ code }, visit) => {
    const me = requireMe(visit);
    const { codes, mail, tables } = visit.backend;
    if (!hasEmail(me)) throw new Refusal(400, 'NO_EMAIL', 'This account has no email.');
    if (me.email_verified) return json({});
    // The address is part of the purpose, so a code mailed to one address can't verify another.
    const purpose = `verify:${me._id}:${me.email}`;
    if (code === undefined) {
      mail(me.email, `Your code to verify this address is ${codes.make(purpose)}.`);
    } else if (codes.use(purpose, code)) {
      tables.accounts.patch(me._id, { email_verified: true });
    } else {
      throw new Refusal(400, 'BAD_CODE', "That code doesn't work.");
    }
    return json({});
  }),

  /** A code for a member without an e-mail address, made by who runs the server. */
  endpoint(
    '/api/reset-link',
    z.object({ serverId: text, memberId: text }),
    ({ serverId, memberId }, visit) => {
      const me = requireMe(visit);
      const { backend } = visit;
      const { tables } = backend;
      const server = tables.servers.get(serverId);
      const member = memberOf(server, memberId);
      const account = tables.accounts.get(memberId);
      // Asking for a code takes four things: both are members, the asker ranks higher here, may
      // manage the server, and stands above the member in every server that member is in.
      const mine = memberOf(server, me._id);
      // Whoever has the code can take the account over, and all that it may do, here and elsewhere.
      const may =
        server &&
        mine &&
        member &&
        memberRank(mine) > memberRank(member) &&
        permissionsOf(server, me._id).includes('can_manage_server') &&
        serversOf(tables, memberId).every((one) => isBelowIn(one, memberId, me._id));
      // Nobody has to vouch for a guest, so nobody may take the account over either.
      if (!may || !account || account.guest) throw forbidden();
      // Comes after the check of rights, so only somebody entitled to a code learns that there is
      // an email.
      if (hasEmail(account)) throw new Refusal(403, 'HAS_EMAIL', 'They have an email.');
      // Making a code drops the member's earlier ones, so only the newest works.
      return json({ code: backend.records.together(() => makeResetCode(backend, account)) });
    },
  ),

  endpoint(
    '/api/reset',
    z.object({ code: text, password: text }),
    async ({ code, password }, { backend }) => {
      // Hashing first means a refused password leaves the code unused.
      const hash = await renaming({ PASSWORD_TOO_SHORT: 'SHORT' }, () => hashPassword(password));
      const found = findResetCode(backend, code);
      const badCode = new Refusal(400, 'BAD_CODE', "That code doesn't work.");
      if (!found) throw badCode;
      const { account, isUsed, end } = found;
      if (hasEmail(account)) throw new Refusal(400, 'HAS_EMAIL', 'This account has an email now.');
      if (isUsed) {
        // The first try worked, and only its answer was lost.
        if (await isOwnPassword(backend, account, password)) return json({ email: account.email });
        throw badCode;
      }
      // The code is marked as used, not deleted, so that a repeated request can be told from a
      // wrong code.
      backend.records.together(() => {
        end();
        setPassword(backend, account, hash);
      });
      return json({ email: account.email });
    },
  ),

  endpoint(
    '/api/delete-account',
    z.object({
      check: z.boolean().optional(),
      send: z.boolean().optional(),
      confirm: text.optional(),
      password: text.optional(),
      code: text.optional(),
    }),
    (input, visit) => deleteAccount(visit.backend, requireMe(visit), input),
  ),
];

export const accountRoutes: Route[] = [...forShell, ...forPage];

/**
 * Somebody who isn't in that server counts as a plain member without roles, so they stand above
 * nobody who ranks as high as that.
 */
function isBelowIn(server: ServerRow, theirId: string, myId: string): boolean {
  const theirs = memberOf(server, theirId);
  return !!theirs && isBelow(theirs, memberOf(server, myId) ?? { role: 'member', roles: [] });
}

/** Whoever was signed in with the old password isn't any more. */
function setPassword(backend: Backend, { _id }: Account, password: string) {
  // `password` is the finished hash here. `/api/reset` calls this inside a `together` of its own,
  // so these calls have to nest.
  backend.records.together(() => {
    backend.tables.accounts.patch(_id, { password });
    // Ends all their sessions, including one the person may be using now; they sign in again with
    // the new password.
    endSessionsOf(backend, _id);
    // Those were guesses of the old one.
    backend.guesses.forget(`password:${_id}`);
  });
}
