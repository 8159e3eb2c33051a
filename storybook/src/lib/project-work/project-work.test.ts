/*
 * Checks how a project's bots, threads and records become the rows that people read. Small
 * builders fill in whole objects, and each case overrides just the fields it is about. Their
 * defaults fit together: the bot sits in the default thread, and records are made by that bot, so
 * a pull request finds its thread without further setup. The clock is passed in as a fixed time,
 * which keeps cases about age from depending on the day they run.
 */
import { expect, test } from 'vitest';
import type {
  ProjectBot,
  ProjectRecord,
  ProjectThread,
  ProjectWork,
} from '#backend/records/project.ts';
import type { PullActivity } from '#backend/records/pull-request.ts';
import { projectRows } from '#storybook/src/lib/project-work/rows.ts';
import { threadTitle } from '#storybook/src/lib/project-work/thread-title.ts';
import { projectThreads } from '#storybook/src/lib/project-work/threads.ts';

const DAY_MS = 86_400_000;
/**
 * Far enough from zero that a case can go back several days and still have a positive time.
 */
const NOW = 100 * DAY_MS;

/**
 * It has no `lastAt`, so a thread with only this bot has no time and can't go stale.
 */
const bot = (fields: Partial<ProjectBot>): ProjectBot => ({
  id: 'ink',
  name: 'Ink',
  status: 'idle',
  task: '',
  doing: '',
  role: '',
  lastSaid: '',
  canEditModel: false,
  threadId: 'thread',
  ...fields,
});

const record = (fields: Partial<ProjectRecord>): ProjectRecord => ({
  id: 'a',
  key: 'key',
  version: 1,
  kind: 'goal',
  title: '',
  detail: '',
  status: 'open',
  by: 'ink',
  at: 0,
  reviews: [],
  responses: [],
  ...fields,
});

const thread = (fields: Partial<ProjectThread> = {}): ProjectThread => ({
  id: 'thread',
  name: 'Ink: poster',
  url: '',
  parentId: 'group',
  archived: false,
  unread: false,
  pinned: false,
  ...fields,
});

/**
 * Meets each condition of `landing`. The address goes on after the number, so the label '#42' has
 * to be found in its middle.
 */
const PULL = record({
  kind: 'pull_request',
  url: 'https://github.com/a/b/pull/42/files',
  githubActivity: {
    status: 'observed_current',
    snapshot: {
      observedAt: 0,
      identity: { state: 'open', draft: false },
      head: { checks: { summary: 'success' } },
      reviews: { summary: { known: true, approved: 1, changesRequested: 0 } },
    },
  } as PullActivity,
});

// The fourth value is the expected `status`, for cases where it says more than the state. An error
// and a question share the state 'Waiting for you', and only the error alone adds 'Needs
// attention'. The forgotten thread is 8 days old, one more than the limit; the finished one is far
// older and still ready for review, since 'done' is asked before age.
test.each<[string, Partial<ProjectWork>, string, string?]>([
  [
    'waits with one that asks',
    { team: [bot({ status: 'waiting' }), bot({ status: 'error' })] },
    'Waiting for you',
  ],
  [
    'needs attention after an error',
    { team: [bot({ status: 'error' })] },
    'Waiting for you',
    'Needs attention',
  ],
  ['goes on in a paused project', { team: [bot({ status: 'working' })], paused: true }, 'Working'],
  ['rests in a paused project', { team: [bot({ status: 'done' })], paused: true }, 'Paused'],
  ['is put away', { threads: [thread({ archived: true })], paused: true }, 'Resolved', 'Archived'],
  ['lands', { team: [bot({ status: 'done' })], records: [PULL] }, 'Landing'],
  ['was forgotten', { team: [bot({ lastAt: NOW - 8 * DAY_MS })] }, 'Resolved'],
  ['is done, however long ago', { team: [bot({ status: 'done', lastAt: 1 })] }, 'Ready for review'],
  ['has nobody and no time', {}, 'Idle'],
])('a thread that %s', (_, work, state, status) => {
  const project = { team: [], threads: [thread()], records: [], paused: false, ...work };
  // Without an expected status the key is left out, so the case says nothing about it. The list
  // must still have exactly one row.
  expect(projectThreads(project, NOW)).toMatchObject([{ state, ...(status && { status }) }]);
});

test('threads stand by their state, with what their bots say and made', () => {
  // Bot 'ink' spoke last and gives the title and the words, while the older bot's 'working'
  // decides the state. The quiet thread is given first but listed last, as 'Idle' comes after
  // 'Working'.
  const rows = projectThreads(
    {
      team: [
        bot({ lastSaid: ' Done. ', lastAt: 2 }),
        bot({ id: 'old', lastAt: 1, status: 'working' }),
      ],
      threads: [thread({ id: 'quiet', name: 'quiet' }), thread()],
      records: [PULL],
      paused: false,
    },
    NOW,
  );
  expect(rows).toMatchObject([
    { title: 'Poster', state: 'Working', last: 'Done.', at: 2, pulls: [{ label: '#42' }] },
    { title: 'Quiet', at: null },
  ]);
});

// The first case drops "Ink" because it is repeated, then "ink" because it is the bot's name.
// "10:30" stays whole because no space follows its colon.
test.each([
  ['Ink: ink: poster for the tram', 'Ink', 'Poster for the tram'],
  ['Poster: for the tram', 'Ink', 'Poster: for the tram'],
  ['at 10:30', undefined, 'At 10:30'],
  ['', undefined, ''],
])('the thread "%s" is called %s', (name, botName, title) => {
  expect(threadTitle(name, botName)).toBe(title);
});

test('a ticket stands for the questions about it', () => {
  const question = { kind: 'decision', status: 'pending' } as const;
  const rows = projectRows({
    paused: false,
    records: [
      record({ id: 'asked' }),
      record({ id: 'free' }),
      record({ ...question, id: 'about', goalId: 'asked' }),
      record({ ...question, id: 'lost', goalId: 'gone' }),
      record({ ...question, id: 'told', status: 'answered' }),
    ],
  });
  // 'about' has no row, since its ticket 'asked' is listed and waits in its place. 'lost' points
  // to a ticket that isn't there, so it stands for itself.
  expect(rows.map(({ id, group }) => [id, group])).toEqual([
    ['asked', 'Waiting for you'],
    ['free', 'Tickets'],
    ['lost', 'Waiting for you'],
    ['told', 'Answered'],
  ]);
});
