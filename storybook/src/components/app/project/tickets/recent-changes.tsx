/*
 * Gathers the changes of the given tickets into one list, the newest first, and draws each as a
 * button that opens its ticket. `deedOf` puts a change into words, with `nameOf` turning ids into
 * names for whoever did it and for a new owner. The section starts closed and is left out when
 * there are no changes.
 */
import { Clock } from 'lucide-react';
import type { ProjectRecord, TicketChange } from '#backend/records/project.ts';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import {
  projectList,
  projectRow,
  projectRowMeta,
} from '#storybook/src/components/app/project/looks.ts';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { dateTime } from '#storybook/src/lib/format-time.ts';
import { ticketStatusLabel } from '#storybook/src/lib/tickets/ticket-status.ts';

type RecentChangesProps = {
  readonly tickets: readonly ProjectRecord[];
  readonly refs: Readonly<Record<string, string>>;
  readonly nameOf: (id: string) => string;
  readonly onOpen: (ticketId: string) => void;
};

/**
 * Counts across all tickets together, so one busy ticket can fill the whole list. The count in the
 * heading stops here too.
 */
const MOST = 20;

/** What was done to the tickets last. */
export function RecentChanges({ tickets, refs, nameOf, onOpen }: RecentChangesProps) {
  // `flatMap` makes a new array, so sorting it in place leaves the tickets untouched. Cutting has
  // to come after the sort: changes at 100, 300 and 200 become 300, 200, 100, and the oldest fall
  // off the end.
  const changes = tickets
    .flatMap((ticket) => (ticket.changes ?? []).map((change) => ({ ticket, change })))
    .sort((a, b) => b.change.at - a.change.at)
    .slice(0, MOST);
  if (!changes.length) return null;
  return (
    <ProjectSection
      band
      defaultOpen={false}
      label="Recent changes"
      icon={<Clock aria-hidden="true" className="text-muted-foreground" />}
      count={changes.length}
    >
      <ul className={projectList}>
        {changes.map(({ ticket, change }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two may tell the same
          <li key={`${ticket.id} ${change.at} ${index}`}>
            <button type="button" onClick={() => onOpen(ticket.id)} className={projectRow}>
              <span dir="auto" className="min-w-0 flex-1 truncate text-note">
                {nameOf(change.by)} {deedOf(change, refs[ticket.id] ?? ticket.key, nameOf)} ·{' '}
                {ticket.title}
              </span>
              <time
                dateTime={new Date(change.at).toISOString()}
                title={dateTime(change.at)}
                className={projectRowMeta}
              >
                <Ago at={change.at} />
              </time>
            </button>
          </li>
        ))}
      </ul>
    </ProjectSection>
  );
}

/**
 * For an owner, a missing `to` means that the ticket was taken from somebody. Fields other than
 * status, owner and title are told as an edit of the description.
 */
function deedOf(
  { field, to }: Pick<TicketChange, 'field' | 'to'>,
  ref: string,
  nameOf: (id: string) => string,
): string {
  if (field === 'status') return `moved ${ref} to ${ticketStatusLabel(to ?? '')}`;
  if (field === 'owner') {
    return to === undefined ? `unassigned ${ref}` : `assigned ${ref} to ${nameOf(to)}`;
  }
  return field === 'title' ? `renamed ${ref}` : `edited the description of ${ref}`;
}
