/** What a list of tickets can be narrowed down by, as far as anything has it. */
import { type ProjectRecord, type TagCatalog, TICKET_STATUSES } from '#backend/records/project.ts';
import type { FilterOption } from '#storybook/src/components/app/project/tickets/ticket-toolbar.tsx';
import { type Assignee, ownerLabel } from '#storybook/src/lib/tickets/assignee.ts';
import { type TicketFilters, UNASSIGNED } from '#storybook/src/lib/tickets/filter.ts';
import { tagName } from '#storybook/src/lib/tickets/tag-name.ts';
import { ticketStatusLabel } from '#storybook/src/lib/tickets/ticket-status.ts';

/**
 * The filters are a source as well: a value that is filtered by stays among the options even when
 * no ticket carries it.
 */
type Sources = {
  tickets: readonly ProjectRecord[];
  filters: TicketFilters;
  assignees: readonly Assignee[];
  tagCatalog: TagCatalog | undefined;
};

/**
 * The set keeps the first place of an id that comes twice, so the order of the sources is the
 * order of the options: `a, b, a` gives `a`, then `b`.
 */
const options = (ids: Iterable<string>, nameOf: (id: string) => string): FilterOption[] =>
  Array.from(new Set(ids), (id) => ({ id, name: nameOf(id) }));

export function filterOptions({ tickets, filters, assignees, tagCatalog }: Sources) {
  const used = new Set(tickets.flatMap(({ tags = [] }) => tags));
  // An owner `x` becomes `id:x`, the form that the assignees get below, so that both fall together
  // in the set. Tickets without an owner add nothing, since `UNASSIGNED` is offered anyway.
  const owners = tickets.flatMap(({ owner }) => (owner === undefined ? [] : [`id:${owner}`]));
  return {
    statuses: options(
      [...TICKET_STATUSES, ...tickets.map(({ status }) => status), ...filters.status],
      ticketStatusLabel,
    ),
    owners: options(
      [...assignees.map(({ id }) => `id:${id}`), UNASSIGNED, ...owners, ...filters.owner],
      (id) => ownerLabel(id === UNASSIGNED ? undefined : id.slice('id:'.length), assignees),
    ),
    tags: options(
      [
        ...(tagCatalog?.tags ?? []).flatMap(({ id, retired }) =>
          !retired || used.has(id) ? [id] : [],
        ),
        ...used,
        ...filters.tags,
      ],
      (id) => tagName(id, tagCatalog),
    ),
  };
}
