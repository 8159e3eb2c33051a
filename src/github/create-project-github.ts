/** Knows what a server reaches on GitHub, and waits while somebody connects it in the browser. */
import type { GithubOrg, ListedRepository } from '#backend/records/github.ts';
import { GITHUB } from '#common/github-links.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';
import type {
  ProjectGithub,
  ProjectGithubState,
  RepositoryRow,
} from '#storybook/src/lib/github/project-github.ts';

const POLL_MS = 2_000;
const WAIT_MS = 600_000;
/**
 * A page with fewer rows than this is taken for the last, so the source has to fill its pages to
 * this size.
 */
const PAGE = 30;
const MOST_PAGES = 1_000;

type Access = {
  canManage: boolean;
  organization?: string | undefined;
  /**
   * Compared for equality to tell whether the connection has changed; undefined, for none yet,
   * counts as a value too.
   */
  generation?: string | undefined;
  /** Without it, GitHub has no page for it. */
  installationId?: number | undefined;
  details?: GithubOrg | undefined;
};

export type ProjectGithubSource = Pick<ProjectGithub, 'serverSettings'> & {
  access(): Promise<Access>;
  repositories(page: number): Promise<Omit<RepositoryRow, 'page'>[]>;
  connect(): Promise<{ url: string }>;
  disconnect?(): Promise<unknown>;
  verify?(): Promise<unknown>;
};

type Surroundings = { clock?: Clock; watchFocus?: (notify: () => void) => Release };

const START: ProjectGithubState = { phase: 'loading', repositories: [], error: '' };

/**
 * A store for one connection. Refreshing, connecting, verifying and disconnecting all pass through
 * begin, so whichever started last decides what is published, and answers to the others are
 * dropped.
 */
export function createProjectGithub(
  source: ProjectGithubSource,
  { clock = systemClock, watchFocus = watchWindow }: Surroundings = {},
): ProjectGithub {
  const watchers = createWatchers();
  let state = START;
  /** Only the latest request may change anything. */
  let latest = 0;
  let stopPoll: Release = () => {};
  let stopFocus: Release = () => {};
  /** When the wait for the browser ends, while there is one. */
  let deadline: number | undefined;
  // The generation shown when the browser was opened. While access still reports it, nothing has
  // happened there.
  let before: string | undefined;

  // Cancels the poll that is due and outdates earlier requests. The function it returns must be
  // asked again after each await, and also says no once nobody watches.
  function begin(): () => boolean {
    stopPoll();
    const request = ++latest;
    return () => request === latest && watchers.size() > 0;
  }

  function publish(next: ProjectGithubState) {
    state = next;
    watchers.notify();
  }

  const pollSoon = () => {
    stopPoll = clock.after(POLL_MS, () => void refresh());
  };

  async function refresh(): Promise<void> {
    const isCurrent = begin();
    try {
      const access = await source.access();
      // Awaited here so that a failure while listing reaches the catch below as well.
      if (isCurrent()) await follow(access, isCurrent);
    } catch (failure) {
      if (!isCurrent()) return;
      const message = failure instanceof Error ? failure.message : '';
      const error = message || 'Couldn’t load GitHub. Try again.';
      publish({ ...state, phase: 'error', repositories: [], error });
      // A failed poll doesn't end the wait: until the deadline, the next one is still set.
      if (deadline !== undefined && clock.now() < deadline) pollSoon();
    }
  }

  async function follow(access: Access, isCurrent: () => boolean) {
    const { canManage, organization, generation, details } = access;
    if (!canManage) {
      deadline = undefined;
      return publish({ ...START, phase: 'forbidden' });
    }
    // Comes before the check for an organization, as a first connection has none while it is
    // waited for. With before undefined, a generation of 'one' ends the wait and goes on to the
    // listing.
    if (deadline !== undefined && generation === before) return waitOn(deadline);
    deadline = undefined;
    if (!organization) return publish({ ...START, phase: 'disconnected' });

    const base = { organization, generation, details, managementURL: pageOf(access), error: '' };
    publish({ ...base, phase: 'loading', repositories: [] });
    const rows = await listAll(isCurrent);
    if (!rows) return;
    // Listing may take many requests, so access is asked again: rows are published if the
    // generation is the same before and after, otherwise everything starts over.
    const now = await source.access();
    if (!isCurrent()) return;
    // What was listed belongs to a connection that is gone.
    if (!now.canManage || now.generation !== generation) return refresh();
    publish({ ...base, phase: 'ready', repositories: rows });
  }

  // Both polls and the focus event end up here through refresh. A wait begun at 5,000 ms ends at
  // 605,000, with the first check at or after that time.
  function waitOn(end: number) {
    if (clock.now() >= end) {
      deadline = undefined;
      const error = 'GitHub connection timed out. Connect again to continue.';
      return publish({ ...state, phase: 'error', error });
    }
    // Skipped while already waiting, so watchers aren't notified every two seconds. After a failed
    // poll it brings the phase back, with continueURL still in the state.
    if (state.phase !== 'waiting') publish({ ...state, phase: 'waiting', error: '' });
    pollSoon();
  }

  /** One that moves to a later page while they are read keeps its place. */
  async function listAll(isCurrent: () => boolean): Promise<RepositoryRow[] | undefined> {
    const found = new Map<number, RepositoryRow>();
    for (let page = 1; ; page++) {
      if (page > MOST_PAGES) {
        throw new Error(
          'This organization has too many repositories to load. Limit the GitHub App to the repositories you need.',
        );
      }
      const rows = await source.repositories(page);
      if (!isCurrent()) return;
      // Setting an id again replaces the row and its page, but a Map leaves it at its first
      // position.
      for (const row of rows) found.set(row.id, { ...row, page });
      if (rows.length < PAGE) return [...found.values()];
    }
  }

  /** What was done shows also where it failed. */
  async function andRefresh(work: () => Promise<unknown>) {
    // An answer still on its way may describe the connection from before the work. The deadline
    // goes too, or an unchanged generation would be taken for a wait.
    begin();
    deadline = undefined;
    try {
      await work();
    } finally {
      await refresh();
    }
  }

  const { verify, disconnect, serverSettings } = source;
  return {
    getSnapshot: () => state,

    subscribe(notify) {
      const release = watchers.add(notify);
      // The first watcher starts the work, and later ones share it. After the last one has left,
      // the next counts as the first again.
      if (watchers.size() === 1) {
        // Nobody waited on while nobody watched.
        deadline = undefined;
        if (state.phase === 'waiting') {
          const { continueURL: _, ...rest } = state;
          state = { ...rest, phase: 'loading' };
        }
        stopFocus = watchFocus(() => {
          if (deadline !== undefined) void refresh();
        });
        void refresh();
      }
      return () => {
        release();
        if (watchers.size()) return;
        // Called for its effect: it stops the poll and outdates what is still running.
        begin();
        stopFocus();
      };
    },

    refresh,

    // Resolves with the address to open, and rejects if another request began or the last watcher
    // left meanwhile. The wait starts after the address has come, so a slow answer takes nothing
    // from the ten minutes.
    async connect() {
      const isCurrent = begin();
      const { generation } = state;
      const { url } = await source.connect();
      if (!isCurrent()) {
        throw new Error(
          'This connection window was closed. Open GitHub settings and connect again.',
        );
      }
      before = generation;
      deadline = clock.now() + WAIT_MS;
      publish({ ...state, phase: 'waiting', repositories: [], error: '', continueURL: url });
      // Not awaited, so the caller gets the address at once; this first check also sets the
      // polling going.
      void refresh();
      return url;
    },

    ...(verify && { verify: () => andRefresh(verify) }),
    ...(disconnect && { disconnect: () => andRefresh(disconnect) }),
    ...(serverSettings && { serverSettings }),
  };
}

/**
 * The name is encoded as one part of the path: 'a b' becomes 'a%20b'.
 */
const pageOf = ({ organization = '', installationId }: Access) =>
  installationId === undefined
    ? undefined
    : `${GITHUB}/organizations/${encodeURIComponent(organization)}/settings/installations/${installationId}`;

function watchWindow(notify: () => void): Release {
  window.addEventListener('focus', notify);
  return () => window.removeEventListener('focus', notify);
}

/** As the backend lists them. */
export const rowOf = ({ id, full_name, private: isPrivate }: ListedRepository) => ({
  id,
  fullName: full_name,
  private: isPrivate,
});
