/** Changing tickets, for the whole page. */
import { shownName } from '#backend/records/person.ts';
import { systemClock } from '#realtime/clock.ts';
import { toError } from '#realtime/to-error.ts';
import { live, rpc, sockets } from '#src/lib/backend/link.ts';
import { createNewTicket } from '#src/projects/changes/new-ticket.ts';
import {
  type Changed,
  createTicketChanges,
  type SeenTicket,
  type TicketFields,
} from '#src/projects/changes/ticket-changes.ts';
import { ticketSources } from '#src/projects/changes/ticket-sources.ts';
import { getPlace } from '#src/workspace/place.ts';

const sources = ticketSources({ live, rpc });

export const ticketChanges = createTicketChanges({
  clock: systemClock,
  ...sources,
  nameOf(groupId, id) {
    const { me, server } = getPlace();
    if (id === me?.id) return 'You';
    const person = server?.members.find((member) => member.id === id);
    const { data } = live.query('projects.get', { groupId }).getSnapshot();
    const bot = data?.team.find((one) => one.id === id);
    return (person && shownName(person)) ?? bot?.name ?? 'Somebody';
  },
});

sockets.onAccountChange(ticketChanges.forget);

export const changeTicket = ticketChanges.change;

type Outcome = {
  changed: Changed[];
  failed: { id: string; error: Error }[];
};

async function outcomeOf(tickets: { id: string; change: Promise<Changed> }[]): Promise<Outcome> {
  const outcome: Outcome = { changed: [], failed: [] };
  await Promise.all(
    tickets.map(({ id, change }) =>
      change.then(
        (changed) => outcome.changed.push(changed),
        (failure) => outcome.failed.push({ id, error: toError(failure) }),
      ),
    ),
  );
  return outcome;
}

/** Changes several alike, as one thing that the person does. Those that fail don't stop the others. */
export const changeTickets = (tickets: readonly SeenTicket[], change: Partial<TicketFields>) =>
  outcomeOf(tickets.map((seen) => ({ id: seen.ticket.id, change: changeTicket(seen, change) })));

/** Puts back what still stands as these changes left it. */
export const takeBack = (changes: readonly Changed[]) =>
  outcomeOf(changes.map((one) => ({ id: one.ticket.id, change: ticketChanges.takeBack(one) })));

/** Makes a ticket once, though its answer may get lost. */
export const makeTicket = createNewTicket({
  ...sources,
  me: () => getPlace().me?.id,
});
