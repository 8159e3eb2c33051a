/*
 * Draws a menu entry, for conversations with a bot only, that switches a conversation's archived
 * state and then offers to switch it back.
 */
import type { DmRecord } from '#backend/records/dm.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

/** Puts a conversation with a bot aside, or back. */
export const ArchiveItem = ({ dm }: { dm: DmRecord }) =>
  dm.bot && (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuItem onSelect={() => void toggleArchived(dm)}>
        {dm.archived ? 'Unarchive' : 'Archive'}
      </DropdownMenuItem>
    </>
  );

async function toggleArchived({ id: dmId, archived }: DmRecord) {
  if (!(await succeeds(rpc.dms.archive({ dmId })))) return;
  // The archived flag is from before the request, so true reads as unarchived. Undo sends the same
  // request again.
  toast(archived ? 'Chat unarchived' : 'Chat archived', {
    action: { label: 'Undo', onClick: () => void succeeds(rpc.dms.archive({ dmId })) },
  });
}
