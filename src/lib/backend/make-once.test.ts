import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createMakeOnce } from '#src/lib/backend/make-once.ts';

type Server = { id: string; name: string };

const lostAnswer = () => new TypeError('Failed to fetch');

/** A backend that makes servers, and does with each request what the test says next. */
function startServers() {
  const clock = createFakeClock();
  const makeOnce = createMakeOnce(clock);
  const servers: Server[] = [{ id: 's0', name: 'Garden' }];
  const answers: ('lost after' | 'lost before' | 'refused')[] = [];

  const create = (name: string) =>
    makeOnce(['server', name], {
      async make() {
        const fate = answers.shift();
        if (fate === 'refused') throw new Error('Too many servers');
        if (fate === 'lost before') throw lostAnswer();
        const server = { id: `s${servers.length}`, name };
        servers.push(server);
        if (fate === 'lost after') throw lostAnswer();
        return server.id;
      },
      list: async () => [...servers],
      find: (server) => (server.name === name ? server.id : undefined),
    });
  return { clock, servers, answers, create };
}

test('a thing whose answer got lost is found at the next try, and never made twice', async () => {
  const { servers, answers, create } = startServers();
  answers.push('lost before', 'lost after', 'refused');
  await expect(create('Garden')).rejects.toThrow('Failed to fetch');
  await expect(create('Garden')).rejects.toThrow('Failed to fetch');

  expect(await create('Garden')).toBe('s1');
  expect(servers).toHaveLength(2);
  answers.shift();

  // The wish is fulfilled: the same one again is a new one.
  expect(await create('Garden')).toBe('s2');
});

test('what was there before, refused or wished for long ago is made anew', async () => {
  const { clock, answers, create } = startServers();
  answers.push('refused');
  await expect(create('Garden')).rejects.toThrow('Too many');
  expect(await create('Garden')).toBe('s1');

  answers.push('lost after');
  await expect(create('Garden')).rejects.toThrow();
  await clock.pass(3_600_000);
  expect(await create('Garden')).toBe('s3');
});
