import type { Project, ProjectRecord } from '#backend/records/project.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { projectRows, type WorkRow } from '#storybook/src/lib/project-work/rows.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { projectThreads, type ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';
import { askingThread } from '#storybook/src/lib/project-work/ticket-threads.ts';
import { emptyTicketFilters, filteredTickets } from '#storybook/src/lib/tickets/filter.ts';
import { ticketRefs } from '#storybook/src/lib/tickets/refs.ts';

export type ProjectView = {
  /** Null for a group that isn't a project yet, nothing before the first answer. */
  data: Project | null | undefined;
  error: Error | undefined;
  name: string;
  /** It has its tickets, memory and files, and the person may change them. */
  isEditable: boolean;
  rows: Once<WorkRow[]>;
  threads: Once<ThreadSummary[]>;
  /** All of them, the newest first. */
  tickets: Once<ProjectRecord[]>;
  /** What people call each ticket, by its id. */
  refs: Once<Record<string, string>>;
  byMessage: Once<Record<string, MessageTicket | undefined>>;
  /** The ticket that was made from a message. */
  ticketOf(messageId: string): MessageTicket | undefined;
  /** What bots ask just now, the oldest first. */
  questions: Once<ProjectRecord[]>;
  /** Threads that the coordinator suggests. */
  suggestions: Once<ProjectRecord[]>;
  /** How many threads are at work, and how many things wait for somebody. */
  working(): number;
  waiting(): number;
  hasPulls(): boolean;
};

/** What a message shows of the ticket that was made from it. */
export type MessageTicket = { id: string; key: string; title: string; status: string };

const NOTHING: Pick<Project, 'records' | 'threads' | 'team' | 'paused'> = {
  records: [],
  threads: [],
  team: [],
  paused: false,
};

/**
 * A project, and what its screens make of it: each part once, when somebody first asks for it.
 *
 * `last` is the view before, from which everything is taken over that says the same.
 */
export function viewProject(
  { data, error, isLoose }: Partial<Pick<ProjectView, 'data' | 'error'>> & { isLoose?: boolean },
  name: string,
  last?: ProjectView,
): ProjectView {
  const project = data ?? NOTHING;
  const { records } = project;
  const ofKind = (kind: ProjectRecord['kind'], status: string) =>
    records.filter((record) => record.kind === kind && record.status === status);

  const rows = once(() => projectRows(project), last?.rows);
  const threads = once(() => projectThreads(project), last?.threads);
  const tickets = once(() => filteredTickets(records, emptyTicketFilters), last?.tickets);
  // As all cards of the server show them.
  const prefix = isLoose ? '' : name;
  const refs = once(
    () => Object.fromEntries(ticketRefs(tickets(), prefix)),
    last?.refs,
    () => [prefix, ...tickets().map(({ id, at, number }) => `${id} ${at} ${number}`)],
  );
  const byMessage = once(
    () =>
      Object.fromEntries(
        tickets().flatMap(({ messageId, id, key, title, status }) =>
          messageId ? [[messageId, { id, key, title, status: projectStatus(status) }]] : [],
        ),
      ),
    last?.byMessage,
  );

  return {
    data,
    error,
    name,
    isEditable: !!data?.initialized && data.canEdit,
    rows,
    threads,
    tickets,
    refs,
    byMessage,
    ticketOf: (messageId) => byMessage()[messageId],
    questions: once(
      () => ofKind('decision', 'pending').sort((a, b) => a.at - b.at),
      last?.questions,
    ),
    suggestions: once(() => ofKind('suggestion', 'pending'), last?.suggestions),
    working: () => threads().filter(({ state }) => state === 'Working').length,
    waiting: () =>
      threads().filter(({ state }) => state === 'Waiting for you').length +
      rows().filter((row) => row.group === 'Waiting for you' && !askingThread(threads(), row))
        .length,
    hasPulls: () => !!data?.repository || records.some(({ kind }) => kind === 'pull_request'),
  };
}

type Once<Value> = (() => Value) & { peek(): Held<Value> | undefined };

type Held<Value> = { value: Value; basis: unknown };

/**
 * For JSON values alone. What is much to make can name a `basis`, which is less: while that says the same,
 * so does the value.
 */
function once<Value>(
  make: () => Value,
  last: Once<Value> | undefined,
  basisOf?: () => unknown,
): Once<Value> {
  // The value, not its maker: that would hold on to every view before it.
  const former = last?.peek();
  let held: Held<Value> | undefined;

  function hold(): Held<Value> {
    const basis = keepEqual(former?.basis, basisOf?.());
    if (former && basis && basis === former.basis) return former;
    return { value: keepEqual(former?.value, make()), basis };
  }

  const get = () => {
    held ??= hold();
    return held.value;
  };
  return Object.assign(get, { peek: () => held ?? former });
}
