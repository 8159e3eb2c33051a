/*
 * Checks that makeOnce neither makes a thing twice after a lost answer nor mistakes an older thing
 * for a new one. A pretend backend takes one fate per request from answers, while a fake clock and
 * a shelf in memory stand for time and for what outlasts the program.
 */
import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createMakeOnce } from '#src/lib/backend/make-once.ts';

type Server = { id: string; name: string };

/**
 * noAnswer must recognise this, so it has to be a TypeError whose message speaks of a fetch.
 * Another kind of error would count as a refusal.
 */
const lostAnswer = () => new TypeError('Failed to fetch');

/** A backend that makes servers, and does with each request what the test says next. */
function startServers() {
  const clock = createFakeClock();
  // Lives outside makeOnce, so restart loses the wishes in memory but finds those written here.
  let shelf: string | undefined;
  const start = () =>
    createMakeOnce(clock, {
      read: () => shelf,
      write(text) {
        shelf = text;
      },
    });
  let makeOnce = start();
  const servers: Server[] = [{ id: 's0', name: 'Garden' }];
  const answers: ('lost after' | 'lost before' | 'refused' | 'never')[] = [];

  const create = (name: string) =>
    makeOnce(['server', name], {
      async make() {
        // With no fate left this is undefined, and the request simply succeeds.
        const fate = answers.shift();
        if (fate === 'refused') throw new Error('Too many servers');
        if (fate === 'lost before') throw lostAnswer();
        const server = { id: `s${servers.length}`, name };
        servers.push(server);
        if (fate === 'lost after') throw lostAnswer();
        if (fate === 'never') await new Promise(() => {});
        return server.id;
      },
      // A copy, so a server pushed later can't slip into a list already handed out.
      list: async () => [...servers],
      find: (server) => (server.name === name ? server.id : undefined),
    });
  const restart = () => {
    makeOnce = start();
  };
  return { clock, servers, answers, create, restart };
}

test('a thing whose answer got lost is found at the next try, and never made twice', async () => {
  const { servers, answers, create } = startServers();
  answers.push('lost before', 'lost after', 'refused');
  await expect(create('Garden')).rejects.toThrow('Failed to fetch');
  await expect(create('Garden')).rejects.toThrow('Failed to fetch');

  // The list now holds s0 and s1, and only s0 was there before the first try, so s1 is returned
  // without calling make.
  expect(await create('Garden')).toBe('s1');
  expect(servers).toHaveLength(2);
  // Takes out 'refused', which is still unused because make wasn't called.
  answers.shift();

  // The wish is fulfilled: the same one again is a new one.
  expect(await create('Garden')).toBe('s2');
});

test('it is found as well where the program ended before the answer came', async () => {
  const { servers, answers, create, restart } = startServers();
  answers.push('never');
  void create('Shed');
  // The wish is written before make runs, so once the second server exists the shelf holds it.
  await expect.poll(() => servers.length).toBe(2);
  restart();
  expect(await create('Shed')).toBe('s1');
  restart();
  expect(await create('Shed')).toBe('s2');
});

test('what was there before, refused or wished for long ago is made anew', async () => {
  const { clock, answers, create } = startServers();
  answers.push('refused');
  await expect(create('Garden')).rejects.toThrow('Too many');
  expect(await create('Garden')).toBe('s1');

  answers.push('lost after');
  await expect(create('Garden')).rejects.toThrow();
  // An hour is past the ten minutes a wish stays fresh, so s2 is passed over and s3 is made.
  await clock.pass(3_600_000);
  expect(await create('Garden')).toBe('s3');
});
