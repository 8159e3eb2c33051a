/** What is done to the threads of a project. */

import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { RenameThread } from '#src/projects/threads/rename-thread.tsx';
import { refetchProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import type { ThreadAction } from '#storybook/src/components/app/project/project-thread-item.tsx';
import type { ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * Shared by every change in these actions, as each goes through the same helper.
 */
const FAILED = 'Couldn’t update the thread. Try again.';

/**
 * Takes a call that is already under way and tells whether it went through. After a success the
 * project is fetched again before true is returned, so what follows can count on the new state;
 * after a failure nothing is fetched.
 */
async function change(groupId: string, call: Promise<unknown>): Promise<boolean> {
  if (!(await succeeds(call, FAILED))) return false;
  await refetchProject(groupId);
  return true;
}

/**
 * Resolves a thread or reopens it, depending on the flag.
 */
export async function resolveThread(groupId: string, threadId: string, archived: boolean) {
  const set = (to: boolean) => change(groupId, rpc.threads.archive({ threadId, archived: to }));
  // Ends here when the change failed, and also after reopening, which needs neither a way back nor
  // an undo.
  if (!(await set(archived)) || !archived) return;
  // Whoever went on to something else meanwhile stays there.
  moveIn(groupId, (where) => (where.chat === threadId ? choose(where, 'overview') : where));
  // Undo calls set directly and not resolveThread, so it brings up no second notice. It doesn't
  // lead back into the chat.
  toast('Thread resolved.', { action: { label: 'Undo', onClick: () => set(false) } });
}

/**
 * Builds the menu of one thread from its present summary. Labels and handlers come from the same
 * values, so a thread that changes needs a new list.
 */
export function threadActions(
  groupId: string,
  { id: threadId, chat, unread, pinned, status }: ThreadSummary,
  open: () => void,
): ThreadAction[] {
  // Decides the label, the question to confirm and the direction of the last entry together.
  const isArchived = status === 'Archived';
  return [
    { label: 'Open', onSelect: open },
    {
      label: 'Rename',
      onSelect: () => openDialog(RenameThread, { groupId, threadId, name: chat.name }),
    },
    ...(unread
      ? []
      : [
          {
            label: 'Mark as unread',
            // Offered just for threads that aren't unread already.
            onSelect: () => void change(groupId, rpc.threads.markUnread({ threadId })),
          },
        ]),
    {
      label: pinned ? 'Unpin' : 'Pin',
      confirm: pinned ? 'Unpins this thread for everybody' : 'Pins this thread for everybody',
      // Sends the state that is wanted and not a toggle, so a repeated call can't flip it back.
      onSelect: () => void change(groupId, rpc.threads.pin({ threadId, pinned: !pinned })),
    },
    {
      label: isArchived ? 'Reopen' : 'Resolve',
      confirm: `${isArchived ? 'Reopens' : 'Resolves'} this thread for everybody`,
      onSelect: () => void resolveThread(groupId, threadId, !isArchived),
    },
  ];
}
