/*
 * Drives createProjectGithub with a made-up source, a clock that moves when told to, and a focus
 * event fired by hand. Each test subscribes first, since the store asks nothing and publishes
 * nothing without a watcher, and then lets the pending promises run out before it looks at the
 * snapshot. Changing the shared held object plays the part of somebody changing the connection
 * elsewhere.
 */
import { expect, test } from 'vitest';
import type { Clock } from '#realtime/clock.ts';
import {
  createProjectGithub,
  type ProjectGithubSource,
} from '#src/github/create-project-github.ts';

/**
 * A timer comes after the promise callbacks that are already due, so a chain of answers that are
 * ready at once has run through by then.
 */
const settle = () => new Promise((done) => setTimeout(done));

const rows = (count: number, from = 1) =>
  Array.from({ length: count }, (_, index) => ({
    id: from + index,
    fullName: `a/${from + index}`,
    private: false,
  }));

/** A connection whose answers and time the test holds. */
function open(source: Partial<ProjectGithubSource> = {}) {
  let now = 0;
  const timers = new Set<{ at: number; run: () => void }>();
  const clock: Clock = {
    now: () => now,
    after(ms, run) {
      const timer = { at: now + ms, run };
      timers.add(timer);
      return () => void timers.delete(timer);
    },
  };
  const held = { canManage: true, organization: 'a', generation: 'one' } as Record<string, unknown>;
  let focus = () => {};
  let asked = 0;
  const github = createProjectGithub(
    {
      access: async () => {
        asked++;
        // The same object each time: a test that changes held changes the next answer.
        return held as never;
      },
      repositories: async () => rows(1),
      connect: async () => ({ url: 'https://x' }),
      ...source,
    },
    {
      clock,
      watchFocus(notify) {
        focus = notify;
        return () => {};
      },
    },
  );
  return {
    github,
    held,
    asked: () => asked,
    focus: () => focus(),
    async pass(ms: number) {
      now += ms;
      // Goes over a copy, so a timer set meanwhile waits for the next pass.
      for (const timer of [...timers]) {
        if (timer.at > now) continue;
        timers.delete(timer);
        timer.run();
      }
      await settle();
    },
    phase: () => github.getSnapshot().phase,
  };
}

test('repositories are read page by page, each once, with the page where it stood last', async () => {
  // Pages of 30, 30 and 2 rows: the short third one ends the reading. Id 2 comes twice, so 62 rows
  // make 61 repositories, and it keeps its second position but takes page 2.
  const pages = [rows(30), [...rows(29, 31), ...rows(1, 2)], rows(2, 60)];
  const { github } = open({ repositories: async (page) => pages[page - 1] ?? [] });
  github.subscribe(() => {});
  await settle();
  const { repositories } = github.getSnapshot();
  expect(repositories).toHaveLength(61);
  expect(repositories[1]).toMatchObject({ id: 2, page: 2 });

  let last = 0;
  const endless = open({
    repositories: async (page) => {
      last = page;
      return rows(30, page * 30);
    },
  });
  endless.github.subscribe(() => {});
  await expect.poll(endless.phase).toBe('error');
  // Page 1,001 is refused before it is asked for.
  expect(last).toBe(1_000);
});

test('a connection that changes while it is listed is listed anew', async () => {
  const opened = open({
    async repositories() {
      // Noted before the change, so the first listing gives 5 rows under a generation that is
      // already gone, and the second gives 2.
      const isOld = opened.held.generation === 'one';
      opened.held.generation = 'two';
      return isOld ? rows(5) : rows(2);
    },
  });
  const seen: number[] = [];
  opened.github.subscribe(() => seen.push(opened.github.getSnapshot().repositories.length));
  await settle();
  expect(opened.phase()).toBe('ready');
  expect(seen).not.toContain(5);
});

test('it waits for the browser: until something changes, the person is back, or for ten minutes', async () => {
  const { github, held, phase, pass, focus, asked } = open();
  Object.assign(held, { organization: undefined, generation: undefined });
  const release = github.subscribe(() => {});
  await settle();
  expect(phase()).toBe('disconnected');
  // Without a wait for the browser, coming back to the window asks nothing.
  const before = asked();
  focus();
  expect(asked()).toBe(before);

  expect(await github.connect()).toBe('https://x');
  await pass(2_000);
  expect(github.getSnapshot()).toMatchObject({ phase: 'waiting', continueURL: 'https://x' });
  Object.assign(held, { organization: 'a', generation: 'one' });
  focus();
  await settle();
  expect(phase()).toBe('ready');

  await github.connect();
  // Six steps of 100,000 ms reach the deadline exactly, and that moment already counts as too
  // late.
  for (let left = 600_000; left > 0; left -= 100_000) await pass(100_000);
  expect(github.getSnapshot().error).toContain('timed out');

  // Nobody waits on once the views are closed.
  await github.connect();
  release();
  github.subscribe(() => {});
  // Seen before any answer: the new subscription itself has ended the wait.
  expect(phase()).toBe('loading');
  await settle();
  expect(phase()).toBe('ready');
});

test('an address that comes too late is opened by nobody', async () => {
  let give = (_: { url: string }) => {};
  const { github } = open({ connect: () => new Promise((resolve) => (give = resolve)) });
  const release = github.subscribe(() => {});
  await settle();
  const late = github.connect();
  // Leaving while the address is on its way makes the request outdated, so connect rejects instead
  // of handing it over.
  release();
  give({ url: 'https://x' });
  await expect(late).rejects.toThrow('This connection window was closed.');
});

test('whoever disconnects sees how it stands, also where that fails', async () => {
  const { github, held, phase } = open({
    async disconnect() {
      // Changed before the failure, so that the refresh afterwards has something new to show.
      held.canManage = false;
      throw new Error('No');
    },
  });
  github.subscribe(() => {});
  await settle();
  await expect(github.disconnect?.()).rejects.toThrow('No');
  expect(phase()).toBe('forbidden');
});
