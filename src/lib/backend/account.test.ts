/*
 * Tests signing in and the account calls. The first half runs `createAccount` against a shell that
 * fails with scripted words, on a fake clock, and checks the outcome and the time of each try. The
 * second half runs `createAccountCalls` against a local backend, in an order where each step
 * builds on the state left by the one before.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createAccount } from '#src/lib/backend/account.ts';
import { createAccountCalls } from '#src/lib/backend/account-calls.ts';
import { createAddress } from '#src/lib/backend/address.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

/** An account whose shell fails with the given words in turn, and then succeeds. */
function openAccount(...words: string[]) {
  const clock = createFakeClock();
  const tries: { create: boolean; at: number }[] = [];
  let readings = 0;
  const account = createAccount({
    clock,
    bridge: () => ({
      ...signedInBridge,
      async signIn(_email, _password, create) {
        tries.push({ create, at: clock.now() });
        // Once the words are used up this is undefined, and the try succeeds.
        const word = words.shift();
        if (word) throw new Error(word);
      },
    }),
    reauth: async () => {
      readings++;
    },
    onSignedOut: () => {},
  });
  return { account, clock, tries, readings: () => readings };
}

// `tries` holds the times in milliseconds. An answer that isn't final is tried again after 800.
// The third try, which signs in without creating, follows at once and so also stands at 800.
test.each([
  { case: 'at once', create: false, words: [], outcome: 'signed in', tries: [0] },
  { case: 'a wrong password', create: false, words: ['wrong'], outcome: 'wrong', tries: [0] },
  {
    case: 'one lost answer',
    create: false,
    words: ['offline'],
    outcome: 'signed in',
    tries: [0, 800],
  },
  {
    case: 'no answer',
    create: false,
    words: ['offline', 'offline'],
    outcome: 'offline',
    tries: [0, 800],
  },
  {
    case: 'a sign-up that went through unheard',
    create: true,
    words: ['offline', 'email-taken'],
    outcome: 'signed in',
    tries: [0, 800, 800],
  },
  {
    case: 'a name that was taken by somebody else',
    create: true,
    words: ['offline', 'taken', 'wrong'],
    outcome: 'taken',
    tries: [0, 800, 800],
  },
])('signing in with $case: $outcome', async ({ create, words, outcome, tries: expected }) => {
  const { account, clock, tries, readings } = openAccount(...words);
  // Not awaited yet, as a second try waits for the clock that is moved below. Both endings become
  // a word to compare.
  const signing = account.signIn('ann@example.com', 'password', create, 'Ann').then(
    () => 'signed in',
    (failure: Error) => failure.message,
  );
  // More than the 800 ms before the second try, so every case has ended by then.
  await clock.pass(1000);
  expect(await signing).toBe(outcome);
  expect(tries.map(({ at }) => at)).toEqual(expected);
  // The sign-in is read again after a success, and once even when it took three tries.
  expect(readings()).toBe(outcome === 'signed in' ? 1 : 0);
  expect(account.takeTypedName()).toBe(create && outcome === 'signed in' ? 'Ann' : undefined);
  // The name is handed out once, so a second call finds nothing.
  expect(account.takeTypedName()).toBeUndefined();
});

test('the account calls pass on what the backend says, and make words of its codes', async () => {
  const codes: string[] = [];
  const backend = await newBackend({ mail: (_, text) => codes.push(text) });
  const address = createAddress();
  const ann = backend.newPerson('ann');
  // Leaves Ann an address that is still to be verified, which the codes below need.
  backend.tables.accounts.patch(ann.id, { email_verified: false });
  address.use(ann.address);
  let readings = 0;
  const calls = createAccountCalls({
    address,
    fetch: (url, options) => fetch(url, options),
    reauth: async () => {
      readings++;
    },
  });

  // The pattern is anchored, so a longer sentence that contains the word would not pass.
  await expect(calls.addEmail(' other@example.com ')).rejects.toThrow(/^email-taken$/);
  await expect(calls.verifyEmail('000000')).rejects.toThrow(/^code$/);
  await expect(calls.resetPassword('nonsense', 'long enough')).rejects.toThrow(/^code$/);
  // Without a code one is mailed, and nothing about the sign-in has changed yet, so it isn't read
  // again.
  await calls.verifyEmail();
  expect([codes.length, readings]).toEqual([1, 0]);
  // The code is the six digits in the mailed text.
  await calls.verifyEmail(codes[0]?.match(/\d{6}/)?.[0]);
  expect(readings).toBe(1);

  expect(await calls.deleteAccount({ check: true })).toMatchObject({ servers: [] });
  await expect(calls.deleteAccount({ confirm: 'no' })).rejects.toThrow('Type DELETE to confirm.');

  // Whoever is helped back in is told what to sign in with.
  const ben = backend.join('ben');
  backend.tables.accounts.patch(ben.id, { email: 'ben@plenora.invalid' });
  // Calls as Ann, who makes the server and so may make a reset code for its member.
  const rpc = createRpc({ baseUrl: ann.address });
  const { serverId } = await rpc.servers.create({ name: 'Boats' });
  await ben.rpc.invites.join({ code: await rpc.invites.create({ serverId }) });
  const { code } = await calls.makeResetCode(serverId, ben.id);
  expect(await calls.resetPassword(code, 'long enough')).toBe('ben@plenora.invalid');

  // A status other than 403 becomes "offline", whatever code comes with it.
  backend.misbehave({ how: { status: 500, code: 'INTERNAL' } });
  await expect(calls.makeResetCode('s', 'm')).rejects.toThrow(/^offline$/);
});
