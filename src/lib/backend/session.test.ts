import { expect, test } from 'vitest';
import type { SessionIds } from '#realtime/live-topics.ts';
import { createRpc } from '#realtime/rpc.ts';
import { createFakeClock, settle } from '#realtime/testing/fake-clock.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createAddress } from '#src/lib/backend/address.ts';
import { createSession, NOBODY } from '#src/lib/backend/session.ts';

type Answer = { status?: number; body: unknown };

function openSession() {
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const switches: SessionIds[] = [];
  let returns = 0;
  // An object, so that a test can replace `signedIn` after the session was made: the session
  // reaches it through a function that looks it up at each call.
  const shell = { signedIn: async () => true };
  const answers: Record<string, Answer | Promise<Answer>> = {
    '/rpc/users.current': { body: { data: { id: 'p1', name: 'ann' } } },
    '/rpc/projects.audiences': { body: { data: ['p1'] } },
    '/api/auth/get-session': { body: { user: { id: 'a1' } } },
  };
  const fetch = async (path: string) => {
    // Looked up when asked, so a changed answer counts from the next request on. Awaiting it lets
    // a test hold an answer back with a promise.
    const { status = 200, body } = (await answers[path]) ?? { status: 404, body: {} };
    return new Response(JSON.stringify(body), { status });
  };
  const session = createSession({
    rpc: createRpc({ fetch }),
    fetch,
    address: createAddress(),
    clock,
    surroundings,
    signedIn: () => shell.signedIn(),
    onSwitch: (to) => switches.push(to),
    onReturn: () => returns++,
  });
  return { session, clock, surroundings, switches, returns: () => returns, shell, answers };
}

const ann: SessionIds = { profile: 'p1', auth: 'a1', name: 'ann', audiences: ['p1'] };

test('knows who is signed in once the first reading has ended', async () => {
  const { session, switches, shell } = openSession();
  const reading = session.reauth();
  expect(session.signedOut()).toBeUndefined();
  await reading;
  expect([session.signedOut(), session.ids()]).toEqual([false, ann]);

  shell.signedIn = async () => false;
  await session.reauth();
  expect([session.signedOut(), session.ids()]).toEqual([true, NOBODY]);
  expect(switches).toEqual([ann, NOBODY]);
});

test.each(['/rpc/users.current', '/api/auth/get-session'])('%s decides', async (path) => {
  const { session, clock, switches, returns, answers } = openSession();
  const good = answers[path] ?? { body: {} };
  // A 503 says nothing about the token, so the reading pauses for 5000 ms and asks again: at 4999
  // nothing is known yet, and one more brings the good answer.
  answers[path] = { status: 503, body: {} };
  const reading = session.reauth();
  await clock.pass(4999);
  expect(session.signedOut()).toBeUndefined();
  answers[path] = good;
  await clock.pass(1);
  await reading;
  expect(session.signedOut()).toBe(false);

  // The token is no longer good, but the page still shows the same person's things.
  answers[path] = { status: 401, body: {} };
  await session.reauth();
  expect([session.signedOut(), session.ids()]).toEqual([true, ann]);
  expect(switches).toHaveLength(1);

  // The account is `a1` before and after, so no switch is told; but it was signed out in between,
  // which makes it a return.
  answers[path] = good;
  await session.reauth();
  expect([switches.length, returns()]).toEqual([1, 1]);
});

test('tries again as soon as the network is back', async () => {
  const { session, surroundings, shell } = openSession();
  shell.signedIn = () => Promise.reject(new Error('offline'));
  const reading = session.reauth();
  // The reading has to fail and begin its pause first, or nobody would be listening for 'online'
  // yet. The clock never moves here, so only the network can end the pause.
  await settle();
  shell.signedIn = async () => true;
  surroundings.tell('online');
  await reading;
  expect(session.signedOut()).toBe(false);
  expect(surroundings.listeners('online')).toBe(0);
});

test('of overlapping readings only the newest writes, and all wait for it', async () => {
  const { session, switches, answers } = openSession();
  let finish = (_: Answer) => {};
  answers['/rpc/users.current'] = new Promise((resolve) => {
    finish = resolve;
  });
  let settled = false;
  const first = session.reauth().then(() => {
    settled = true;
  });
  // Lets the first reading take the held promise before the next line swaps it for one that never
  // ends.
  await settle();
  answers['/rpc/users.current'] = new Promise(() => {});
  void session.reauth();
  // The first reading's answer arrives when a second has begun, so it neither writes `old` nor
  // resolves its caller.
  finish({ body: { data: { id: 'old', name: 'old' } } });
  await settle();
  expect([settled, switches]).toEqual([false, []]);

  answers['/rpc/users.current'] = { body: { data: { id: 'p1', name: 'ann' } } };
  // A third reading ends the wait for all three, though the second still hangs.
  await session.reauth();
  await first;
  expect(session.ids()).toEqual(ann);
});
