/*
 * Runs the account endpoints against a real backend over HTTP, with mails caught in an array and,
 * where time matters, a clock the test moves. Most tests sign Ann up first and then reuse her
 * record with single fields changed. The last one calls `deleteAccount` directly, because it needs
 * something to happen in the middle of it.
 */
import { expect, test } from 'vitest';
import { deleteAccount } from '#backend/local/account/delete-account.ts';
import { hashPassword } from '#backend/local/account/passwords.ts';
import type { BackendOptions } from '#backend/local/start-backend.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/** A backend with its mails, and requests as the shell and the page make them. */
async function accounts(options?: BackendOptions) {
  const mails: string[] = [];
  // `options` comes last, so a test can replace the mailer as well as add a clock.
  const backend = await newBackend({ mail: (_, text) => mails.push(text), ...options });
  return {
    ...backend,
    // Takes the first six digits of the newest mail, so it has to be read before another mail goes
    // out.
    mailedCode: () => /\d{6}/.exec(mails.at(-1) ?? '')?.[0] ?? '',

    // An empty or absent token sends no authorization header at all.
    async post(path: string, body: object, token?: string) {
      const response = await fetch(`${backend.address}/api/${path}`, {
        method: 'POST',
        headers: {
          'content-type': 'application/json',
          ...(token && { authorization: `Bearer ${token}` }),
        },
        body: JSON.stringify(body),
      });
      const answer = (await response.json()) as Record<string, unknown>;
      // The header's token replaces any in the body, and is null when the answer opened no
      // session.
      return { status: response.status, ...answer, token: response.headers.get('set-auth-token') };
    },
  };
}

/**
 * Fits several endpoints at once, since their schemas drop the fields they don't name.
 */
const ANN = { email: 'ann@example.com', username: 'ann', name: 'ann', password: 'long enough' };

test('signs up, in and out', async () => {
  const { address, post, tables } = await accounts();
  const { token } = await post('auth/sign-up/email', ANN);
  const me = await createRpc({ baseUrl: address, token: token ?? '' }).users.current();
  expect(me).toMatchObject({ name: 'ann', isGuest: false });
  // Anybody could have given that address.
  expect(tables.accounts.get(me.id)?.email_verified).toBe(false);
  // The whole table is searched as text, so the plain password would show up in whatever field it
  // was kept.
  expect(JSON.stringify([...tables.accounts.values()])).not.toContain(ANN.password);

  // Capitals and spaces around the address must not matter.
  const again = await post('auth/sign-in/email', { ...ANN, email: ' Ann@Example.com ' });
  // Each sign-in opens a session of its own, so signing out with the first token leaves the second
  // working below.
  expect(again.token).not.toBe(token);
  expect(await post('auth/sign-out', {}, token ?? '')).toMatchObject({ status: 200 });
  expect(await post('auth/sign-out', {}, token ?? '')).toMatchObject({ status: 401 });
  // "x" is no address, yet the answer is HAS_EMAIL: that check comes before the address is read.
  expect(await post('email', { email: 'x' }, again.token ?? '')).toMatchObject({
    code: 'HAS_EMAIL',
  });
});

// Each wish is laid over Ann's record after she has signed up. The empty one repeats her sign-up
// and fails on the name, which is checked before the address; "anna" gets past the name and fails
// on the address.
test.each([
  {
    path: 'auth/sign-in/email',
    wish: { password: 'something else' },
    code: 'INVALID_EMAIL_OR_PASSWORD',
    status: 401,
  },
  { path: 'auth/sign-up/email', wish: {}, code: 'USERNAME_IS_ALREADY_TAKEN', status: 422 },
  {
    path: 'auth/sign-up/email',
    wish: { username: 'anna' },
    code: 'USER_ALREADY_EXISTS',
    status: 422,
  },
  { path: 'auth/sign-up/email', wish: { username: '..' }, code: 'INVALID_USERNAME', status: 400 },
  { path: 'auth/sign-up/email', wish: { email: 'ann' }, code: 'INVALID_EMAIL', status: 400 },
  {
    path: 'auth/sign-up/email',
    wish: { password: 'short' },
    code: 'PASSWORD_TOO_SHORT',
    status: 400,
  },
])('$path answers $code', async ({ path, wish, code, status }) => {
  const { post } = await accounts();
  await post('auth/sign-up/email', ANN);
  // A refusal must not hand out a session either.
  expect(await post(path, { ...ANN, ...wish })).toMatchObject({ code, status, token: null });
});

test('a mailed code sets a new password, once, and ends every session', async () => {
  const { post, mailedCode, tables } = await accounts();
  await post('auth/sign-up/email', ANN);
  await post('auth/email-otp/request-password-reset', ANN);
  const reset = { email: ANN.email, otp: mailedCode(), password: 'another one' };
  // The code is random, so the wrong one is picked to differ from it even if it happens to be all
  // zeros.
  const wrong = { ...reset, otp: reset.otp === '000000' ? '000001' : '000000' };

  // One wrong try doesn't end the code, which allows five.
  expect(await post('auth/email-otp/reset-password', wrong)).toMatchObject({ status: 400 });
  expect(await post('auth/email-otp/reset-password', reset)).toMatchObject({ status: 200 });
  expect(await post('auth/email-otp/reset-password', reset)).toMatchObject({ status: 400 });
  // The session from signing up is gone, and a reset opens none by itself.
  expect(tables.sessions.size).toBe(0);
  expect(await post('auth/sign-in/email', reset)).toMatchObject({ status: 200 });
});

test('who has guessed in vain and sets a new password gets in with it', async () => {
  const { post, mailedCode } = await accounts();
  await post('auth/sign-up/email', ANN);
  // Twenty wrong tries use up the allowance, so even the right password gets 429 next.
  for (let n = 0; n < 20; n++) await post('auth/sign-in/email', { ...ANN, password: `try ${n}` });
  expect(await post('auth/sign-in/email', ANN)).toMatchObject({ status: 429 });
  await post('auth/email-otp/request-password-reset', ANN);
  const reset = { email: ANN.email, otp: mailedCode(), password: 'another one' };
  // Setting the password also forgets the guesses; otherwise the sign-in below would still be
  // refused.
  await post('auth/email-otp/reset-password', reset);
  expect(await post('auth/sign-in/email', reset)).toMatchObject({ status: 200 });
});

test('a mailed code dies of guessing', async () => {
  const { post, mailedCode } = await accounts();
  await post('auth/sign-up/email', ANN);
  await post('auth/email-otp/request-password-reset', ANN);
  const right = { email: ANN.email, otp: mailedCode(), password: 'another one' };
  // Five wrong tries are the limit, after which the right code is refused too.
  for (let n = 0; n < 5; n++) await post('auth/email-otp/reset-password', { ...right, otp: 'x' });
  expect(await post('auth/email-otp/reset-password', right)).toMatchObject({ status: 400 });
});

test('guessing a password is slowed down, for that account alone', async () => {
  // The backend asks this variable for the time, so the test can skip minutes without waiting.
  let now = Date.now();
  const { post } = await accounts({ now: () => now });
  const ben = { ...ANN, email: 'ben@example.com', username: 'ben' };
  for (const wish of [ANN, ben]) await post('auth/sign-up/email', wish);
  const wrong = { ...ANN, password: 'something else' };
  const signIn = (wish: object) => post('auth/sign-in/email', wish);

  // Sent together on purpose: tries have to be counted before their passwords are checked, or all
  // 30 would get through.
  const guesses = await Promise.all(Array.from({ length: 30 }, () => signIn(wrong)));
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(20);
  expect(await signIn(ANN)).toMatchObject({ status: 429 });
  // Guesses are counted by account, so Ben isn't held up by those made against Ann.
  expect(await signIn(ben)).toMatchObject({ status: 200 });
  // Eleven minutes put all the guesses outside the window of ten.
  now += 11 * 60_000;
  expect(await signIn(ANN)).toMatchObject({ status: 200 });
});

test('a guest becomes a full account and keeps what they have', async () => {
  const { address, post, mailedCode, tables } = await accounts();
  // The ".invalid" ending is what makes this sign-up a guest.
  const guest = { ...ANN, username: 'guest-1234', email: 'guest-1234@plenora.invalid' };
  const token = (await post('auth/sign-up/email', guest)).token ?? '';
  const rpc = createRpc({ baseUrl: address, token });
  const before = await rpc.users.current();
  expect(before.isGuest).toBe(true);

  const claim = { email: 'zoe@example.com', name: 'Zoë M', password: 'long enough' };
  // "!" leaves nothing usable for a name, and the page gets its own word for that instead of
  // INVALID_USERNAME.
  expect(await post('claim', { ...claim, name: '!' }, token)).toMatchObject({ code: 'BAD_NAME' });
  // Whose answer was lost asks again.
  for (const _ of [1, 2]) expect(await post('claim', claim, token)).toMatchObject({ status: 200 });
  // The id stays the same, which is how they keep what they have. The typed name lives on as the
  // display name beside the handle made from it.
  expect(await rpc.users.current()).toMatchObject({
    id: before.id,
    name: 'zoem',
    display: 'Zoë M',
    isGuest: false,
  });

  const isVerified = () => tables.accounts.get(before.id)?.email_verified;
  // Claiming proves nothing about the address, so it starts out unverified.
  expect(isVerified()).toBe(false);
  await post('verify', {}, token);
  const code = mailedCode();
  // The code is spent by the first request; the second succeeds because the address is verified by
  // then.
  for (const _ of [1, 2])
    expect(await post('verify', { code }, token)).toMatchObject({ status: 200 });
  expect(isVerified()).toBe(true);
});

test('who runs a server helps a member without an email back in', async () => {
  const { address, post, join, tables } = await accounts();
  const [owner, ben] = [join('owner'), join('ben')];
  const guest = { ...ANN, username: 'guest-1234', email: 'guest-1234@plenora.invalid' };
  const token = (await post('auth/sign-up/email', guest)).token ?? '';
  const guestRpc = createRpc({ baseUrl: address, token });
  const { serverId } = await owner.rpc.servers.create({ name: 'Mine' });
  const invite = await owner.rpc.invites.create({ serverId });
  // Both have to be members of the server, or the refusals below would prove nothing about rank.
  for (const rpc of [guestRpc, ben.rpc]) await rpc.invites.join({ code: invite });
  const wish = { serverId, memberId: (await guestRpc.users.current()).id };

  // Anybody could take over the accounts of guests who look in.
  expect(await post('reset-link', wish, owner.token)).toMatchObject({ status: 403 });
  // Set in the table, because claiming the account would give it an email and rule out a reset
  // code.
  tables.accounts.patch(wish.memberId, { guest: false });
  // Members can't make a code for themselves: the asker has to rank above the member.
  expect(await post('reset-link', wish, token)).toMatchObject({ status: 403 });
  // Who may change the settings, and no more, would get all that the other one may do.
  const settings = {
    serverId,
    permission: 'can_manage_server',
    subject: `user:${ben.id}`,
  } as const;
  // Ben now holds the permission the endpoint asks for, so his refusal has to come from the
  // comparison of ranks.
  await owner.rpc.members.grantPermission(settings);
  expect(await post('reset-link', wish, ben.token)).toMatchObject({ status: 403 });
  // Nor does somebody get a server by inviting its owner into theirs.
  const { serverId: theirs } = await guestRpc.servers.create({ name: 'Theirs' });
  expect(await post('reset-link', wish, owner.token)).toMatchObject({ status: 403 });
  // With that server gone the owner outranks the member wherever they are, and the same request
  // succeeds.
  await guestRpc.servers.remove({ serverId: theirs });
  const { code } = (await post('reset-link', wish, owner.token)) as { code?: string };
  const reset = { code, password: 'another one' };
  // Whose answer was lost asks again.
  for (const _ of [1, 2]) expect(await post('reset', reset)).toMatchObject({ email: guest.email });
  // A used code is accepted again only with the password it set, so a different one is refused.
  const other = { code, password: 'a third one' };
  expect(await post('reset', other)).toMatchObject({ code: 'BAD_CODE' });
  // `reset` is spread last, so its password replaces the guest's old one.
  expect(await post('auth/sign-in/email', { ...guest, ...reset })).toMatchObject({ status: 200 });
  // One session each for the owner and Ben, and the one just opened; the reset ended the guest's
  // first.
  expect(tables.sessions.size).toBe(3);
});

test('deleting an account asks for proof and leaves its messages', async () => {
  const { address, post, channel, join, tables } = await accounts();
  const token = (await post('auth/sign-up/email', ANN)).token ?? '';
  const rpc = createRpc({ baseUrl: address, token });
  const channelId = channel('general');
  const { serverId } = await rpc.servers.create({ name: 'Mine' });
  await rpc.messages.send({ channelId, text: 'I was here' });
  const ben = join('ben');
  const dmId = await rpc.dms.open({ userId: ben.id });
  await rpc.messages.send({ channelId: dmId, text: 'Goodbye' });
  const [pip] = tables.bots.values();
  // Makes an existing bot Ann's, to see that it is dismissed along with her.
  tables.bots.patch(pip?.id ?? '', { by_id: (await rpc.users.current()).id });
  const remove = { confirm: 'DELETE', password: ANN.password };

  expect(await post('delete-account', { check: true }, token)).toMatchObject({
    proof: 'password',
    servers: [{ name: 'Mine' }],
  });
  // The password is right here, so only the owned server stands in the way.
  expect(await post('delete-account', remove, token)).toMatchObject({ code: 'OWNS_SERVERS' });
  tables.servers.delete(serverId);
  const wrong = { ...remove, password: 'something else' };
  expect(await post('delete-account', wrong, token)).toMatchObject({ code: 'WRONG_PASSWORD' });
  // Ben has the channel open.
  const window = await openSocket<SyncRequest>(ben.address, '/sync');
  window.send({ type: 'watch', groups: [`channel:${channelId}`], id: 1 });
  // Waits for the first frame, so that the watch is in place before the account goes.
  await expect.poll(() => window.frames).toHaveLength(1);
  expect(await post('delete-account', remove, token)).toMatchObject({ status: 200 });

  await expect(rpc.users.current()).rejects.toMatchObject({ status: 401 });
  expect(tables.bots.get(pip?.id ?? '')?.room).toBe('');
  // A conversation of two stays in Ben's list, with the name replaced.
  expect(await ben.rpc.dms.list()).toMatchObject([{ id: dmId, user: { name: 'Deleted user' } }]);
  const page = await ben.rpc.messages.list({ channelId, limit: 2 });
  expect(page?.messages).toContainEqual(
    expect.objectContaining({ text: 'I was here', author_name: 'Deleted user' }),
  );
  // The change reaches the open window some time after the request is answered, so the frames are
  // polled.
  await expect.poll(() => JSON.stringify(window.frames)).toMatch(/"author_name":"Deleted user"/);
});

test('a sign-in in the browser ends in a link that works once', async () => {
  const { address, post } = await accounts();
  await post('auth/sign-up/email', ANN);
  const signIn = async (password: string) => {
    const response = await fetch(`${address}/sign-in/google?app=state-1`, {
      method: 'POST',
      body: new URLSearchParams({ email: ANN.email, password }),
    });
    // The link stands in a page of HTML, so its escaped ampersands are undone before it is parsed.
    const link = /plenora:[^"]+/.exec(await response.text())?.[0].replaceAll('&#38;', '&');
    return link ? new URL(link).searchParams : undefined;
  };

  expect(await signIn('something else')).toBeUndefined();
  const link = await signIn(ANN.password);
  // The app's state has to come back unchanged in the link.
  expect(link?.get('app')).toBe('state-1');
  const verify = { token: link?.get('token') };
  expect((await post('auth/one-time-token/verify', verify)).token).toBeTruthy();
  // The first verification ended the ticket.
  expect(await post('auth/one-time-token/verify', verify)).toMatchObject({ status: 400 });
});

test('no server is left without an owner who is just deleting their account', async () => {
  const { inside, tables, join } = await insideBackend();
  const me = tables.accounts.patch(join('ann').id, { password: await hashPassword(ANN.password) });
  // Not awaited yet: it stops at hashing the password, after the first checks have passed.
  const asked = deleteAccount(inside, me, { confirm: 'DELETE', password: ANN.password });
  // The server comes into being in that gap, so only the second look at owned servers can notice
  // it.
  inside.run(me, 'servers.create', { name: 'Rowing' });
  expect(await asked).toMatchObject({ status: 400 });
  expect(tables.accounts.has(me._id)).toBe(true);
});
