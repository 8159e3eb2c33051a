/** Changing tickets, for the whole page. */
import { shownName } from '#backend/records/person.ts';
import { systemClock, wait } from '#realtime/clock.ts';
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

/** To draw hundreds of tickets in their new places at once would hold up the window. */
const PORTION = 50;

async function outcomeOf<One>(
  all: readonly One[],
  idOf: (one: One) => string,
  change: (one: One) => Promise<Changed>,
): Promise<Outcome> {
  const outcome: Outcome = { changed: [], failed: [] };
  const changes: Promise<unknown>[] = [];
  for (const [index, one] of all.entries()) {
    if (index && index % PORTION === 0) await wait(systemClock, 0);
    changes.push(
      change(one).then(
        (changed) => outcome.changed.push(changed),
        (failure) => outcome.failed.push({ id: idOf(one), error: toError(failure) }),
      ),
    );
  }
  await Promise.all(changes);
  return outcome;
}

/** Changes several alike, as one thing that the person does. Those that fail don't stop the others. */
export const changeTickets = (tickets: readonly SeenTicket[], change: Partial<TicketFields>) =>
  outcomeOf(
    tickets,
    ({ ticket }) => ticket.id,
    (seen) => changeTicket(seen, change),
  );

/** Puts back what still stands as these changes left it. */
export const takeBack = (changes: readonly Changed[]) =>
  outcomeOf(changes, ({ ticket }) => ticket.id, ticketChanges.takeBack);

/** Makes a ticket once, though its answer may get lost. */
export const makeTicket = createNewTicket({
  ...sources,
  me: () => getPlace().me?.id,
});
