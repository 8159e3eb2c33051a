/*
 * Asks for confirmation, then removes the person's own membership and goes to the root address.
 */
import { go } from '#src/address.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { aboutServer } from '#src/servers/about-server.tsx';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { getPlace } from '#src/workspace/place.ts';
import { leaveQuietly } from '#src/workspace/place-keeper.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';

type LeaveServerProps = { serverId: string; name: string; onClose: () => void };

export const LeaveServer = aboutServer(({ serverId, name, onClose }: LeaveServerProps) => (
  <ConfirmDialog
    title={`Leave ${name}?`}
    description="You'll need a new invite to come back."
    action="Leave server"
    onConfirm={() => leave(serverId)}
    onClose={onClose}
  />
));

async function leave(serverId: string) {
  // The member id is read when the person confirms. Without it nothing is sent.
  const memberId = getPlace().me?.id;
  if (memberId === undefined) return;
  // The address changes only after the removal has gone through, so a failed one leaves the person
  // where they are.
  if (!(await leaveQuietly(serverId, rpc.members.remove({ serverId, memberId })))) return;
  go('/');
  focusComposer(undefined, { ifLost: true });
}
