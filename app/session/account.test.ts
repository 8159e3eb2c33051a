/*
 * Plays the account calls from the page down to the backend, whose answers are set per path.
 * `call` gives back a value or a failure code, and the outcome is then checked where a token
 * leaves its traces: in the bearers given to the pages, in the encrypted session file and in the
 * requests that the backend received. A later launch on the same folder is a restart, and knows
 * only what was written there.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { BACKEND, createShellTest, testFolder } from '#app/testing/launch.ts';

const SIGN_IN = '/api/auth/sign-in/email';
const SIGN_UP = '/api/auth/sign-up/email';
const SEND_CODE = '/api/auth/email-otp/request-password-reset';
const RESET = '/api/auth/email-otp/reset-password';
const SIGN_OUT = '/api/auth/sign-out';

const SESSION = 'session-backend.test.bin';

type Shell = ReturnType<typeof createShellTest>;

/**
 * The blanks around the address are meant: the backend has to receive it trimmed.
 */
const person = { email: ' ada@example.org ', password: 'long enough' };
/**
 * A function, since each request asks for its answer anew.
 */
const reply = (status: number, code?: string) => () => ({ status, body: { code } });
/**
 * The token is what makes a success count; keepToken throws without one.
 */
const signedIn = () => ({ token: 'secret-token' });

async function launch(
  answers: Parameters<typeof createShellTest>[1] = {},
  userData = testFolder(),
) {
  const shell = createShellTest({ userData }, answers);
  await shell.start();
  // The page exists only after start, so its call can't be taken any earlier.
  return { ...shell, call: shell.page().call, session: join(userData, SESSION) };
}

// Some rows depend on the order of checks in account.ts. 429 is thrown in post before the body is
// read, whatever the path. In a reset the code PASSWORD_TOO_SHORT is looked at before the status,
// or its 400 would come out as CODE. A sign-in with 401 is WRONG by its status alone, one with 400
// only because of its code, and what matches nothing ends as OFFLINE.
test.each([
  ['signIn', { create: false }, SIGN_IN, 401, '', 'WRONG'],
  ['signIn', { create: false }, SIGN_IN, 400, 'INVALID_EMAIL', 'WRONG'],
  ['signIn', { create: false }, SIGN_IN, 429, '', 'LIMITED'],
  ['signIn', { create: false }, SIGN_IN, 500, '', 'OFFLINE'],
  [
    'signIn',
    { create: true },
    SIGN_UP,
    422,
    'USER_ALREADY_EXISTS_USE_ANOTHER_EMAIL',
    'EMAIL_TAKEN',
  ],
  ['signIn', { create: true }, SIGN_UP, 422, 'USERNAME_IS_ALREADY_TAKEN', 'TAKEN'],
  ['signIn', { create: true }, SIGN_UP, 400, 'PASSWORD_TOO_SHORT', 'SHORT'],
  ['signIn', { create: true }, SIGN_UP, 400, 'VALIDATION_ERROR', 'BAD_EMAIL'],
  // Nobody is signed in without a token.
  ['signIn', { create: false }, SIGN_IN, 200, '', 'OFFLINE'],
  ['sendResetCode', {}, SEND_CODE, 400, '', 'BAD_EMAIL'],
  ['sendResetCode', {}, SEND_CODE, 429, '', 'LIMITED'],
  ['resetWithEmailCode', { code: '123456' }, RESET, 403, '', 'CODE'],
  ['resetWithEmailCode', { code: '123456' }, RESET, 400, 'PASSWORD_TOO_SHORT', 'SHORT'],
  ['resetWithEmailCode', { code: '123456' }, RESET, 429, '', 'LIMITED'],
])(
  '%s %o answered at %s with %i %s fails as %6$s',
  async (name, more, path, status, code, failure) => {
    const { call } = await launch({ answers: { [path]: reply(status, code) } });
    expect(await call(`account.${name}`, { ...person, ...more })).toEqual({
      ok: false,
      failure: { code: failure, data: {} },
    });
    // This matters most for the row with status 200: keepToken has to fail before anything is
    // kept.
    expect(await call('account.signedIn')).toEqual({ ok: true, value: false });
  },
);

test('a sign-in without an answer fails after half a minute', async () => {
  const { call, time } = await launch({ answers: { [SIGN_IN]: () => new Promise(() => {}) } });
  const answer = call('account.signIn', { ...person, create: false });
  // The clock moves before the answer is awaited, because the backend's promise never settles and
  // only the time limit can end the call.
  await time.advance(30_000);
  expect(await answer).toMatchObject({ ok: false, failure: { code: 'OFFLINE' } });
});

test('the token is kept encrypted, given to the pages, and there after a restart', async () => {
  const userData = testFolder();
  const { call, session, pages, backend } = await launch(
    { answers: { [SIGN_IN]: signedIn } },
    userData,
  );
  expect(await call('account.signIn', { ...person, create: false })).toEqual({
    ok: true,
    value: null,
  });

  expect(pages.bearers.get(BACKEND)).toBe('secret-token');
  expect(readFileSync(session, 'utf8')).not.toContain('secret-token');
  const [asked] = backend.asks(SIGN_IN);
  expect(asked?.body).toEqual({ email: 'ada@example.org', password: 'long enough' });
  expect(asked?.headers.get('origin')).toBe(BACKEND);
  expect(asked?.headers.get('x-plenora-device')).toMatch(/^[0-9a-f]{32}$/);

  // No answers are set this time, so the token can only come from the file.
  const next = await launch({}, userData);
  expect(await next.call('account.signedIn')).toEqual({ ok: true, value: true });
  expect(next.pages.bearers.get(BACKEND)).toBe('secret-token');
});

test('whoever was at another backend in between is still signed in at this one', async () => {
  const userData = testFolder();
  // The address is the same as that of the ordinary backend, so the address alone can't keep the
  // two sessions apart.
  const local = { address: BACKEND, ready: Promise.resolve(), start() {} };
  const answers = { [SIGN_UP]: signedIn, [SIGN_IN]: () => ({ token: 'of another account' }) };
  const here = await launch({ local, answers }, userData);
  await here.call('account.guest');

  const elsewhere = await launch({ answers }, userData);
  expect(await elsewhere.call('account.signedIn')).toEqual({ ok: true, value: false });
  await elsewhere.call('account.signIn', { ...person, create: false });

  const back = await launch({ local }, userData);
  // Nobody signs in here. Had the shell in between written over the stored session, the token of
  // the other account would turn up.
  expect(await back.call('account.signedIn')).toEqual({ ok: true, value: true });
  expect(back.pages.bearers.get(BACKEND)).toBe('secret-token');
});

test.each([
  {
    nothing: 'can be encrypted',
    prevent: (shell: Shell) => Object.assign(shell.secrets, { has: false }),
    // There may be no other way back to a guest.
    staysThere: true,
  },
  {
    nothing: 'can be written',
    prevent: (shell: Shell) => mkdirSync(join(shell.app.folder('userData'), `${SESSION}.new`)),
    staysThere: false,
  },
])('where nothing $nothing the token stays in memory', async ({ prevent, staysThere }) => {
  const shell = createShellTest({}, { answers: { [SIGN_IN]: signedIn } });
  const session = join(shell.app.folder('userData'), SESSION);
  // Lies there before the start, like the session of an earlier run.
  writeFileSync(session, shell.secrets.encrypt('of somebody before'));
  prevent(shell);
  await shell.start();
  await shell.page().call('account.signIn', { ...person, create: false });

  expect(await shell.page().call('account.signedIn')).toEqual({ ok: true, value: true });
  // Where encrypting works but writing doesn't, the old file has to go: the next start would
  // otherwise bring back somebody who is no longer signed in.
  expect(existsSync(session)).toBe(staysThere);
});

test.each([
  { unlocks: true, value: true },
  { unlocks: false, value: false },
])('a locked key store is waited for: unlocked $unlocks', async ({ unlocks, value }) => {
  const shell = createShellTest({}, { answers: { [SIGN_OUT]: () => ({}) } });
  const session = join(shell.app.folder('userData'), SESSION);
  writeFileSync(session, shell.secrets.encrypt('of a guest'));
  const store = shell.secrets.lock();
  // Not awaited yet, because the key store is answered only further down.
  const started = shell.start();
  await expect.poll(async () => (await shell.store('shell')).locked).toBe(true);

  // Asked while the store is still locked. The reply has to wait for the answer instead of saying
  // false too early.
  const signedIn = shell.page().call('account.signedIn');
  store.answer(unlocks);
  await started;
  expect(await signedIn).toEqual({ ok: true, value });
  expect((await shell.store('shell')).locked).toBe(false);
  // Who goes on as somebody new may want the old account back at the next start.
  await shell.page().call('account.signOut');
  // Once unlocked, the session was read, ended at the backend and removed. Without the key there
  // was no token to end, and the file stays for a later start.
  expect(existsSync(session)).toBe(!unlocks);
});

test('a guest gets the first free name, and gives up after five', async () => {
  // Counts down with each sign-up: 2 and 1 are refused with 422, and the third try finds 0 and
  // succeeds.
  let taken = 2;
  const { call, backend } = await launch({
    answers: { [SIGN_UP]: () => (taken-- > 0 ? { status: 422 } : signedIn()) },
  });
  expect(await call('account.guest')).toEqual({ ok: true, value: null });
  const tries = backend.asks(SIGN_UP).map(({ body }) => body as Record<string, string>);
  expect(tries).toHaveLength(3);
  // Four digits, since the number is drawn from 1000 up to but not including 10000.
  expect(tries[2]?.username).toMatch(/^guest-\d{4}$/);
  expect(tries[2]?.email).toMatch(/^guest-\d{4}@.+\.invalid$/);

  taken = 9;
  expect(await call('account.guest')).toMatchObject({ ok: false });
  // Three tries from the first guest and five from the second, which gives up before the nine
  // refusals are used up.
  expect(backend.asks(SIGN_UP)).toHaveLength(8);
});

test('whoever is still known to the backend becomes no new guest', async () => {
  // The same object is handed out for each request, so changing its user below changes the next
  // answer.
  const session = { status: 200, body: { user: { username: 'guest-1234' } as object | null } };
  const { call, backend, pages } = await launch({
    answers: { [SIGN_UP]: signedIn, '/api/auth/get-session': () => session },
  });
  await call('account.guest');
  // Only the pages lose the token; the shell still has it. The next guest call finds the account
  // known and gives the token out again instead of signing up.
  pages.bearers.clear();
  await call('account.guest');
  expect(backend.asks(SIGN_UP)).toHaveLength(1);
  expect(pages.bearers.get(BACKEND)).toBe('secret-token');

  // Without a user the body fails its check, which guest takes as nobody being signed in.
  session.body.user = null;
  await call('account.guest');
  expect(backend.asks(SIGN_UP)).toHaveLength(2);
});

test('signing out forgets the token unless the backend failed', async () => {
  // Read again at each request, so one launch can see both outcomes.
  let status = 500;
  const { call, session, pages } = await launch({
    answers: { [SIGN_IN]: signedIn, [SIGN_OUT]: () => ({ status }) },
  });
  await call('account.signIn', { ...person, create: false });

  // The error is thrown before the token is dropped, so the person stays signed in and can try
  // again.
  await expect(call('account.signOut')).rejects.toThrow('Sign-out failed: 500');
  expect(await call('account.signedIn')).toEqual({ ok: true, value: true });

  // The backend no longer knows the session, which is as good as having ended it.
  status = 401;
  await call('account.signOut');
  expect(await call('account.signedIn')).toEqual({ ok: true, value: false });
  expect(pages.bearers.size).toBe(0);
  expect(existsSync(session)).toBe(false);
});

test('a sign-out before the key store is unlocked ends the session that it holds', async () => {
  const shell = createShellTest({}, { answers: { [SIGN_OUT]: () => ({}) } });
  const session = join(shell.app.folder('userData'), SESSION);
  writeFileSync(session, shell.secrets.encrypt('of a guest'));
  const store = shell.secrets.lock();
  await shell.start();
  // Sent while the store is locked. signOut waits for the token to be given before it reads it;
  // otherwise it would find none, ask the backend nothing and leave the session open there.
  const done = shell.page().call('account.signOut');
  store.answer(true);
  await done;
  const [asked] = shell.backend.asks(SIGN_OUT);
  expect(asked?.headers.get('authorization')).toBe('Bearer of a guest');
  expect(existsSync(session)).toBe(false);
});

test('people sign out and in again where the stored session can no longer be touched', async () => {
  const { call, session } = await launch({
    answers: { [SIGN_IN]: signedIn, [SIGN_OUT]: () => ({}) },
  });
  await call('account.signIn', { ...person, create: false });
  rmSync(session);
  // A directory in place of the file makes removing and replacing it fail. What is held in memory
  // has to decide then.
  mkdirSync(session);
  await call('account.signOut');
  expect(await call('account.signedIn')).toEqual({ ok: true, value: false });
  expect(await call('account.signIn', { ...person, create: false })).toMatchObject({ ok: true });
});

test('a slow sign-out ends nothing but the account it was meant for', async () => {
  // Set once the backend is asked to sign out, and called when the second account is already in.
  let answer = (_: object) => {};
  const { call, pages } = await launch({
    answers: {
      // Names the token after the address, so that the end shows whose it is.
      [SIGN_IN]: ({ body }) => ({ token: `token of ${(body as typeof person).email}` }),
      [SIGN_OUT]: () =>
        new Promise((resolve) => {
          answer = resolve;
        }),
    },
  });
  await call('account.signIn', { ...person, email: 'ada', create: false });
  const signOut = call('account.signOut');
  await call('account.signIn', { ...person, email: 'grace', create: false });
  answer({});
  await signOut;
  // signOut compares the token it began with to the one held now. They differ, so it leaves the
  // newer one alone.
  expect(pages.bearers.get(BACKEND)).toBe('token of grace');
});

test('a browser sign-in comes back once, and only to the shell that began it', async () => {
  const { call, app, desktop, commands, backend } = await launch({
    answers: { '/api/auth/one-time-token/verify': signedIn },
  });
  await call('account.signInWith', { provider: 'google' });
  const [opened = ''] = desktop.opened;
  // 24 random bytes make 32 characters in base64url.
  expect(opened).toMatch(/^https:\/\/backend\.test\/sign-in\/google\?app=[\w-]{32}$/);
  const state = new URL(opened).searchParams.get('app');

  // A wrong state is turned away before the pending one is cleared, so the real return after it
  // still works.
  app.openUrl('plenora://signed-in?token=t&app=guessed');
  app.openUrl(`plenora://signed-in?token=t&app=${state}`);
  // The state was cleared before the token was sent for checking, so a repeat finds nothing
  // pending and never reaches the backend.
  app.openUrl(`plenora://signed-in?token=t&app=${state}`);

  await expect.poll(commands).toEqual([{ type: 'signed-in' }]);
  expect(await call('account.signedIn')).toEqual({ ok: true, value: true });
  expect(backend.asks('/api/auth/one-time-token/verify')).toHaveLength(1);
});

test('a guest shows no e-mail address', async () => {
  const user = { username: 'guest-1234', email: 'guest-1234@guests.plenora.invalid' };
  const { call } = await launch({
    answers: { [SIGN_IN]: signedIn, '/api/auth/get-session': () => ({ body: { user } }) },
  });
  // Without a token the answer is null, and the backend isn't asked.
  expect(await call('account.me')).toEqual({ ok: true, value: null });
  await call('account.signIn', { ...person, create: false });
  // The name stays, but an address ending in `.invalid` is given as null.
  expect(await call('account.me')).toEqual({
    ok: true,
    value: { name: 'guest-1234', email: null },
  });
});
