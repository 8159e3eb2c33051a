/*
 * Lists the reports of the open server and carries out what a moderator decides about them.
 * Removing or banning somebody asks first through ConfirmHandling; the other actions go to
 * `handle` at once. Both ways meet in `handle`, which has `take` act on the message or the person
 * and then resolves the report with the same action. That order matters: if the step fails, the
 * report stays open, unless its target turns out to be gone.
 */
import type { ReportAction, ServerReport } from '#backend/records/report.ts';
import { RpcError } from '#realtime/rpc.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ServerReports } from '#storybook/src/components/app/servers/server-reports.tsx';

/**
 * In minutes, the unit of the timeout request.
 */
const HOUR = 60;

type Handling = { serverId: string; report: ServerReport; action: ReportAction };

function Reports() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const holds = usePlace(({ server }) => server?.can) ?? [];
  const reports = useQuery('reports.list', { serverId }, { enabled: !!serverId });
  const retry = useRetry(reports);
  // When a reload fails but earlier rows are at hand, those stay on screen; the failure line is
  // for having nothing to show.
  if (retry.failed && !reports.data) return <LoadFailedLine what="reports" {...retry} />;
  return (
    <ServerReports
      rows={reports.data}
      can={holds}
      onStep={(report, action) => {
        const handling = { serverId, report, action };
        if (action !== 'kicked' && action !== 'banned') return attempt(handle(handling));
        openDialog(ConfirmHandling, handling);
      }}
    />
  );
}

const ConfirmHandling = ({ onClose, ...handling }: Handling & { onClose: () => void }) => {
  // Only 'kicked' and 'banned' lead here, so whatever is not a ban reads as a removal.
  const action = handling.action === 'banned' ? 'Ban' : 'Remove';
  const ban =
    action === 'Ban' ? " and can't come back with an invite until someone unbans them" : '';
  return (
    <ConfirmDialog
      title={`${action} ${handling.report.target.name}?`}
      description={`They leave this server${ban}. The bots they made leave too, with their sandboxes and files.`}
      action={action}
      onConfirm={() => attempt(handle(handling))}
      onClose={onClose}
    />
  );
};

/** Takes the step, then closes the report, also when somebody has taken that step already. */
async function handle({ serverId, report, action }: Handling) {
  // The rejection is turned into a value, so that a 404 can be told from other failures before
  // anything is thrown.
  const failure = await take({ serverId, report, action }).then(
    () => undefined,
    (error: unknown) => error,
  );
  const isGone = failure instanceof RpcError && failure.status === 404;
  if (failure && !isGone) throw failure;
  try {
    await rpc.reports.resolve({ serverId, reportId: report.id, action });
  } catch (error) {
    // If the step met a 404 and resolving fails too, the first failure is the one thrown. If the
    // step went through, `failure` is undefined and the error from resolving is thrown.
    throw failure ?? error;
  }
}

async function take({ serverId, report, action }: Handling) {
  const { messageId, reason, target } = report;
  const member = { serverId, memberId: target.id };
  switch (action) {
    case 'deleted':
      // Without a message id there is nothing to delete, and the report is still resolved
      // afterwards.
      if (messageId) await rpc.messages.remove({ id: messageId });
      break;
    case 'timed_out':
      await rpc.members.timeout({ ...member, minutes: HOUR, atLeast: true });
      break;
    case 'kicked':
      await rpc.members.remove(member);
      break;
    case 'banned':
      // The ban carries the report's reason with a prefix: 'spam' becomes 'Reported: spam'.
      await rpc.members.ban({ ...member, reason: `Reported: ${reason}` });
      break;
    // Needs no step; `handle` goes on to resolve the report.
    case 'dismissed':
  }
}

export const reports: Section = {
  page: 'server-reports',
  View: Reports,
  applies: (place) => can(place, 'can_timeout'),
  rows: [
    {
      anchor: 'server-reports',
      label: 'Reports',
      keywords: 'flag reported messages people moderation',
    },
  ],
};
