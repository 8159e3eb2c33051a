/** What is done to a project as a whole. */
import { attempt, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export const pauseProject = (groupId: string, paused: boolean) =>
  attempt(rpc.groups.setPaused({ groupId, paused }), 'Couldn’t update bot work. Try again.');

/**
 * The success notice waits for the backend's answer; on failure `succeeds` gets the text to report
 * and no success is claimed.
 */
export async function restartCoordinator(groupId: string) {
  const restarting = rpc.groups.restartCoordinator({ groupId });
  if (await succeeds(restarting, 'Couldn’t restart the coordinator. Try again.')) {
    toast.success('Coordinator restarted.');
  }
}

export async function archiveProject(groupId: string, archived: boolean) {
  // Shared by the first change and by Undo, so both report failure with the same words.
  const set = (to: boolean) =>
    succeeds(
      rpc.groups.setArchived({ groupId, archived: to }),
      'Couldn’t update the project. Try again.',
    );
  // A failed change ends here, so there is never an Undo for something that didn't happen.
  if (!(await set(archived))) return;
  toast(archived ? 'Project archived.' : 'Project brought back.', {
    action: { label: 'Undo', onClick: () => set(!archived) },
  });
}
