/*
 * Asks for a new name for a thread, saves it and fetches the project again. The dialog's submit is
 * pending until both are through, so the lists can show the new name by then.
 */
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { refetchProject } from '#src/projects/use-project.ts';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';

type RenameThreadProps = { groupId: string; threadId: string; name: string; onClose: () => void };

export const RenameThread = ({ groupId, threadId, name, onClose }: RenameThreadProps) => (
  <NameDialog
    title="Rename thread"
    initial={name}
    action="Rename"
    maxLength={100}
    onSubmit={async (next) => {
      // A rejection here skips the refetch and reaches the dialog through the returned promise.
      await saying(rpc.threads.rename({ threadId, name: next }));
      await refetchProject(groupId);
    }}
    onClose={onClose}
  />
);
