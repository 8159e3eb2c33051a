import { changeTickets, takeBack } from '#src/projects/changes/changes.ts';
import type { Changed, SeenTicket, TicketFields } from '#src/projects/changes/ticket-changes.ts';
import { isTicketStatus } from '#storybook/src/lib/tickets/ticket-status.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export type FailedChange = { id: string; error: Error };

/** Changes tickets as one thing, which one press takes back. Answers with those that it couldn't save, and why. */
export async function changeTogether(
  tickets: readonly SeenTicket[],
  change: Partial<TicketFields>,
  told = (count: number) => (count === 1 ? '1 ticket changed.' : `${count} tickets changed.`),
): Promise<FailedChange[]> {
  const { changed, failed } = await changeTickets(tickets, change);
  if (changed.length) toast(told(changed.length), undoOf(changed.filter(isReversible)));
  return failed;
}

/** No ticket can be given a status that only bots or the backend know. */
const isReversible = ({ before: { status } }: Changed) =>
  status === undefined || isTicketStatus(status);

function undoOf(changed: readonly Changed[]) {
  if (!changed.length) return;
  return {
    action: {
      label: 'Undo',
      async onClick() {
        const back = await takeBack(changed);
        if (!back.failed.length) return;
        const [lost, all] = [back.failed.length, changed.length];
        toast.error(`${lost} of ${all} tickets couldn’t be put back.`);
      },
    },
  };
}
