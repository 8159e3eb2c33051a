/** What a ticket shows in a list: nothing else of it draws its row again. */
import type {
  ProjectBot,
  ProjectRecord,
  ProjectThread,
  TagCatalog,
} from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { planCount } from '#storybook/src/lib/project-work/plan-count.ts';
import { pullNumber } from '#storybook/src/lib/project-work/pull-number.ts';
import { threadsOnTickets } from '#storybook/src/lib/project-work/ticket-threads.ts';
import { type Assignee, ownerLabel } from '#storybook/src/lib/tickets/assignee.ts';
import { tagName } from '#storybook/src/lib/tickets/tag-name.ts';

export type TicketLook = {
  id: string;
  /** What people call it, such as "PAY-12". */
  ref: string;
  title: string;
  /**
   * Any string, not just a known ticket status, so the buttons check it before they offer a menu.
   */
  status: string;
  at: number;
  /**
   * Undefined for a ticket without an owner and also for an owner who isn't among the assignees;
   * `ownerLabel` is worked out from the id itself.
   */
  owner: Assignee | undefined;
  ownerLabel: string;
  /** "1/3", of the tickets that it was split into. */
  parts: string | undefined;
  bot: BotAtWork | undefined;
  tags: { id: string; name: string }[];
  /**
   * "#42" for a single pull request with a number, "1 PR" for one without, "3 PRs" for three.
   */
  pulls: string | undefined;
};

export type BotAtWork = {
  id: string;
  name: string;
  state: 'working' | 'waiting' | 'error';
  text: string;
  /** It has a chat to open. */
  hasChat: boolean;
};

type Sources = {
  records: readonly ProjectRecord[];
  team: readonly ProjectBot[];
  threads: readonly ProjectThread[];
  refs: Readonly<Record<string, string>>;
  assignees: readonly Assignee[];
  tagCatalog: TagCatalog | undefined;
};

/**
 * Indexes the sources once and returns a function that looks up one ticket at a time, so a long
 * list doesn't search all records for every row. The indexes are fixed at the call: when a source
 * changes, call it again.
 */
export function ticketLooks({ records, team, threads, refs, assignees, tagCatalog }: Sources) {
  // Split-off tickets point to theirs by `parentId`, pull requests by `goalId`. Those that point
  // nowhere share a group that no ticket's id finds.
  const parts = groupBy(
    records.filter(({ kind }) => kind === 'goal'),
    ({ parentId }) => parentId,
  );
  const pulls = groupBy(
    records.filter(({ kind }) => kind === 'pull_request'),
    ({ goalId }) => goalId,
  );
  const teamIds = new Set(team.map(({ id }) => id));
  const bots = groupBy(team, ({ threadId }) => threadId);
  const threadsOn = threadsOnTickets(threads, team);
  const known = new Map(assignees.map((one) => [one.id, one]));

  /** The bot that somebody has to see to, or else one at work: never the one that only passed it on. */
  function atWorkOn(ticket: ProjectRecord): BotAtWork | undefined {
    const { status, owner = '' } = ticket;
    // A finished ticket, or one whose owner isn't a bot of the team, shows no bot even if threads
    // still hang on it.
    if (status === 'done' || !teamIds.has(owner)) return;
    const shown = threadsOn(ticket)
      .flatMap((thread) => bots.get(thread.id) ?? [])
      .flatMap((bot) => atWork(bot) ?? []);
    // With bots that are working, waiting and failed, in that order, the waiting one is shown: the
    // first that isn't simply working. If all are working it is the first of them, and with none
    // it is undefined.
    return shown.find(({ state }) => state !== 'working') ?? shown[0];
  }

  return (ticket: ProjectRecord): TicketLook => {
    const { id, key, title, status, at, owner, tags = [] } = ticket;
    return {
      id,
      ref: refs[id] ?? key,
      title,
      status,
      at,
      owner: owner === undefined ? undefined : known.get(owner),
      ownerLabel: ownerLabel(owner, assignees),
      parts: partsLabel(parts.get(id)),
      bot: atWorkOn(ticket),
      tags: tags.map((tag) => ({ id: tag, name: tagName(tag, tagCatalog) })),
      pulls: pullsLabel(pulls.get(id)),
    };
  };
}

/**
 * Three parts with one done give "1/3". Without parts it stays undefined, and the row draws no
 * chip.
 */
const partsLabel = (parts: readonly ProjectRecord[] | undefined) =>
  parts && `${parts.filter(({ status }) => status === 'done').length}/${parts.length}`;

function pullsLabel(pulls: readonly ProjectRecord[] | undefined): string | undefined {
  const [only, ...others] = pulls ?? [];
  if (!only) return;
  if (others.length) return `${others.length + 1} PRs`;
  const number = pullNumber(only);
  return number === undefined ? '1 PR' : `#${number}`;
}

/**
 * A bot in any other state gives undefined, which `atWorkOn` filters out. A working bot shows its
 * task and the count of its steps, joined by a dot; with neither, just "Working".
 */
function atWork(worker: ProjectBot): BotAtWork | undefined {
  const { id, name, status, task, steps = [], threadUrl } = worker;
  const bot = { id, name, hasChat: !!threadUrl };
  if (status === 'waiting') return { ...bot, state: status, text: 'Waiting for you' };
  if (status === 'error') return { ...bot, state: status, text: 'Stopped with an error' };
  if (status !== 'working') return;
  const text = [task || 'Working', steps.length ? planCount(steps) : ''];
  return { ...bot, state: status, text: text.filter(Boolean).join(' · ') };
}

type Row = { ticket: TicketLook; parts: TicketLook[] };

/**
 * The rows of one group: under each ticket those that it was split into, also over several steps.
 * Nothing is lost, whatever the records say of each other.
 */
export function nestedTickets(
  looks: readonly TicketLook[],
  parentOf: (id: string) => string | undefined,
): Row[] {
  const here = new Map(looks.map((look) => [look.id, look]));
  // Climbs from parent to parent as long as the parent is in this group. If C is part of B and B
  // of A, C's top is A; if B is in another group, C is its own top. The climb doesn't skip over
  // the gap to A.
  function topOf(id: string): string {
    const seen = new Set([id]);
    for (let top = id; ; ) {
      const parent = parentOf(top);
      if (parent === undefined || !here.has(parent)) return top;
      // Parents that go round in a circle would never end. A ticket that runs into one becomes a
      // row of its own.
      if (seen.has(parent)) return id;
      seen.add(parent);
      top = parent;
    }
  }
  const rows = new Map<string, Row>();
  // Parts wait for a second pass because a part may come before its top in `looks`. By then each
  // top has its row, and both rows and parts keep the order they came in.
  const below: [top: string, look: TicketLook][] = [];
  for (const look of looks) {
    const top = topOf(look.id);
    if (top === look.id) rows.set(look.id, { ticket: look, parts: [] });
    else below.push([top, look]);
  }
  for (const [top, look] of below) rows.get(top)?.parts.push(look);
  return [...rows.values()];
}
