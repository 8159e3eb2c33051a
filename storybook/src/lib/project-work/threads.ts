/** How the threads of a project stand, made out from their bots and what those reported. */
import type {
  ProjectBot,
  ProjectRecord,
  ProjectThread,
  ProjectWork,
} from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { threadTitle } from '#storybook/src/lib/project-work/thread-title.ts';

/** In the order in which they are listed. */
export const projectThreadStates = [
  'Ready for review',
  'Waiting for you',
  'Working',
  'Landing',
  'Paused',
  'Idle',
  'Resolved',
] as const;

type ThreadState = (typeof projectThreadStates)[number];

/** A thread in which nothing has happened for longer counts as resolved. */
const WEEK = 604_800_000;

export type PullChip = { id: string; label: string; status: string };

/** A chat that a project's panel can show. */
export type ProjectChat = {
  id: string;
  name: string;
  url: string;
  kind: 'thread' | 'bot' | 'teammate';
};

export type ThreadSummary = {
  id: string;
  title: string;
  state: ThreadState;
  status?: 'Archived' | 'Needs attention';
  /** What its bot said last, or else is to do. */
  last?: string;
  /**
   * Null when neither the thread nor its latest bot has a time.
   */
  at: number | null;
  chat: ProjectChat;
  unread: boolean;
  pinned: boolean;
  files: number;
  /** The ticket that it works on. */
  card?: string;
  pulls: PullChip[];
};

/**
 * Pull requests carry no thread of their own here: they reach one through the bot that made them,
 * so those by anybody outside the team show nowhere. `now` can be given to make the result
 * repeatable.
 */
export function projectThreads(project: ProjectWork, now = Date.now()): ThreadSummary[] {
  const { team, threads, records = [], paused } = project;
  const bots = groupBy(team, ({ threadId }) => threadId);
  const pulls = groupBy(
    records.filter(({ kind }) => kind === 'pull_request'),
    ({ by }) => by,
  );
  const place = (record: ProjectRecord) => records.indexOf(record);
  return threads
    .map((thread) => {
      // The latest bot comes first and leads the thread in `summary`; one without a time counts as
      // 0 and goes last. `toSorted` leaves the grouped list as it was.
      const here = (bots.get(thread.id) ?? []).toSorted((a, b) => timeOf(b) - timeOf(a));
      // This collects pull requests bot by bot, which is why several bots need the sort by place
      // in `records` below.
      const made = here.flatMap(({ id }) => pulls.get(id) ?? []);
      // Several bots may have made them in turn.
      if (here.length > 1) made.sort((a, b) => place(a) - place(b));
      return summary(thread, here, made, paused, now);
    })
    .sort((a, b) => placeOf(a.state) - placeOf(b.state));
}

const timeOf = ({ lastAt = 0 }: ProjectBot) => lastAt;
const placeOf = (state: ThreadState) => projectThreadStates.indexOf(state);

function summary(
  thread: ProjectThread,
  bots: ProjectBot[],
  pulls: ProjectRecord[],
  paused: boolean,
  now: number,
): ThreadSummary {
  const { id, name, url, archived, unread, pinned, files, card } = thread;
  const [lead] = bots;
  // The thread's own time wins over its lead bot's, even when it is older.
  const at = thread.lastAt ?? lead?.lastAt ?? null;
  const has = (...statuses: ProjectBot['status'][]) =>
    bots.some(({ status }) => statuses.includes(status));
  // With `now` at day 100, a thread last active on day 92 is stale and one from exactly day 93 is
  // not. Without a time it never is.
  const stale = at !== null && at < now - WEEK;
  const state = stateOf({ archived, paused, stale, has, lands: pulls.some(landing) });
  // That state comes from a waiting bot or a failed one, so without a waiting bot it must be an
  // error.
  const failed = state === 'Waiting for you' && !has('waiting');
  // Blank words count as none and give way to the task. If that is empty too, `last` is left out.
  const last = lead?.lastSaid.trim() || lead?.task;
  return {
    id,
    title: threadTitle(name, lead?.name),
    state,
    ...(archived ? { status: 'Archived' } : failed ? { status: 'Needs attention' } : {}),
    ...(last && { last }),
    at,
    chat: { id, name, url, kind: 'thread' },
    unread: !!unread,
    pinned: !!pinned,
    files: files ?? 0,
    ...(card && { card }),
    pulls: pulls.map(chipOf),
  };
}

type Facts = {
  archived: boolean;
  paused: boolean;
  stale: boolean;
  lands: boolean;
  has(...statuses: ProjectBot['status'][]): boolean;
};

/**
 * The order is the rule: the first match wins. Being archived hides even a waiting bot, and a
 * working bot goes on showing in a paused project, while finished work and landing pull requests
 * give way to the pause. Age is asked last, so only a thread with nothing else to tell turns from
 * 'Idle' to 'Resolved'.
 */
function stateOf({ archived, paused, stale, lands, has }: Facts): ThreadState {
  if (archived) return 'Resolved';
  if (has('waiting', 'error')) return 'Waiting for you';
  if (has('working')) return 'Working';
  if (paused) return 'Paused';
  if (lands) return 'Landing';
  if (has('done')) return 'Ready for review';
  return stale ? 'Resolved' : 'Idle';
}

function chipOf({ id, key, url, status }: ProjectRecord): PullChip {
  // The number may stand in the middle of the address: '/pull/42/files' gives '#42'. Without an
  // address or a match, the record's key is the label.
  const [, number] = /\/pull\/(\d+)/.exec(url ?? '') ?? [];
  return { id, label: number ? `#${number}` : key, status };
}

/** An open pull request that was checked and approved, and that nobody wants changed. */
export function landing({ kind, status, githubActivity }: ProjectRecord): boolean {
  if (kind !== 'pull_request' || status !== 'open') return false;
  // Anything but a current observation can't prove that the pull request is ready, so it doesn't
  // count as landing.
  if (githubActivity?.status !== 'observed_current') return false;
  // The snapshot is used only where there is no `observation`.
  const seen = githubActivity.observation ?? githubActivity.snapshot;
  if (!seen) return false;
  const { known, approved, changesRequested } = seen.reviews.summary;
  // The record's own status was 'open' above, but what was seen must say so as well. One approval
  // is enough, and one requested change outweighs any number of them.
  return (
    seen.identity.state === 'open' &&
    !seen.identity.draft &&
    seen.head.checks.summary === 'success' &&
    known &&
    approved > 0 &&
    !changesRequested
  );
}

/** What the chat of a thread says of its bot. */
export function threadStateLine({
  name,
  status,
  doing,
  task,
  askedBy,
}: ProjectBot): string | undefined {
  // What the bot is doing comes before its task, and line breaks become spaces so that the answer
  // stays on one line. An empty job also drops the colon: "Ink is working" instead of "Ink is
  // working: poster".
  const job = (doing || task || '').replace(/\s+/g, ' ').trim();
  switch (status) {
    case 'working':
      return `${name} is working${askedBy ? ` for ${askedBy}` : ''}${job && `: ${job}`}`;
    case 'waiting':
      return `${name} is waiting for you`;
    case 'done':
      return `${name} is done`;
    case 'error':
      return `${name} stopped on an error`;
    case 'idle':
      return `${name} isn't working right now`;
    case 'paused':
      return 'The project is paused';
    default:
      return;
  }
}
