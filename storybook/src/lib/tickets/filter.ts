import type { ProjectRecord } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { findsAllWords, type ReadText, readText } from '#common/search/has-all-words.ts';
import { byId } from '#storybook/src/lib/tickets/refs.ts';

export type TicketFilters = {
  text: string;
  /** Of each list, any entry fits; an empty one lets everything pass. */
  status: string[];
  /** "id:" and somebody's id, or `UNASSIGNED`. */
  owner: string[];
  tags: string[];
  pr: 'any' | 'has' | 'none';
};

export const UNASSIGNED = '__unassigned';

export const emptyTicketFilters: TicketFilters = {
  text: '',
  status: [],
  owner: [],
  tags: [],
  pr: 'any',
};

export const hasFilters = ({ text, status, owner, tags, pr }: TicketFilters): boolean =>
  !!text || pr !== 'any' || [status, owner, tags].some((list) => list.length > 0);

/** The tickets among a project's records that fit, the newest first. */
export function filteredTickets(
  records: readonly ProjectRecord[],
  filters: TicketFilters,
  refs?: ReadonlyMap<string, string>,
): ProjectRecord[] {
  const { text, status, owner, tags, pr } = filters;
  const linked =
    pr === 'any' ? undefined : new Set(records.filter(isPull).map(({ goalId }) => goalId));
  return records
    .filter(
      (ticket) =>
        ticket.kind === 'goal' &&
        fits(status, ticket.status) &&
        fits(owner, ticket.owner === undefined ? UNASSIGNED : `id:${ticket.owner}`) &&
        (!tags.length || !!ticket.tags?.some((tag) => tags.includes(tag))) &&
        (!linked || linked.has(ticket.id) === (pr === 'has')) &&
        (!text || findsAllWords([readText(refs?.get(ticket.id) ?? ''), readTicket(ticket)], text)),
    )
    .sort((a, b) => b.at - a.at || byId(a, b));
}

const isPull = ({ kind }: ProjectRecord) => kind === 'pull_request';

const fits = (wanted: string[], value: string) => !wanted.length || wanted.includes(value);

/** Long descriptions take their time, and are searched for every letter that is typed. */
const read = new WeakMap<ProjectRecord, ReadText>();

export function readTicket(ticket: ProjectRecord): ReadText {
  const { key, title, detail } = ticket;
  const known = read.get(ticket) ?? readText(`${key} ${title} ${detail}`);
  read.set(ticket, known);
  return known;
}

/** By status: first those of the list, in its order, then all others as they come. */
export function ticketStatusGroups<Ticket extends { status: string }>(
  tickets: readonly Ticket[],
  statuses: readonly string[],
): { status: string; tickets: Ticket[] }[] {
  const groups = groupBy(tickets, ({ status }) => status);
  return [...new Set([...statuses, ...groups.keys()])].flatMap((status) => {
    const held = groups.get(status);
    return held ? [{ status, tickets: held }] : [];
  });
}
