/*
 * Holds the dialogs for renaming and leaving a group. Callers pass just the id; a shared wrapper
 * looks the group up in the current place, hands its details to the dialog and closes it when the
 * group is gone. Leaving also moves the person home if the group was still open.
 */
import type { ComponentType } from 'react';
import type { DmRecord } from '#backend/records/dm.ts';
import { saveEdit } from '#src/channels/save-edit.ts';
import { saying, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useCloseWithout } from '#src/workspace/dialogs.tsx';
import { openHome } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';

type GroupDialogProps = {
  id: string;
  name: string;
  /**
   * Never missing here, as the wrapper draws the dialog only for a conversation that has a group.
   */
  group: NonNullable<DmRecord['group']>;
  onClose: () => void;
};

/** A dialog about one of the person's groups. It goes when the group does. */
const aboutGroup = (Dialog: ComponentType<GroupDialogProps>) =>
  function AboutGroup({ dmId, onClose }: { dmId: string; onClose: () => void }) {
    // Looked up at each draw, so the dialog follows a group that someone else renames meanwhile.
    const dm = usePlace(({ dms }) => dms?.find(({ id }) => id === dmId));
    useCloseWithout(dm, onClose);
    // A conversation between two people has no group, and then nothing is drawn.
    return dm?.group && <Dialog id={dmId} name={dm.user.name} group={dm.group} onClose={onClose} />;
  };

const NOT_RENAMED = "Couldn't rename the group.";

export const RenameGroup = aboutGroup(({ id, name, group, onClose }) => (
  <NameDialog
    title="Rename group"
    description="Leave it empty to call it after its people."
    initial={group.name}
    placeholder={name}
    action="Save"
    optional
    maxLength={100}
    onSubmit={(next) => {
      // Only a function, so nothing is sent until one of the two ways below calls it.
      const save = () => rpc.dms.renameGroup({ dmId: id, name: next });
      // What it is called without a name, only the backend tells.
      if (!next) return saying(save(), NOT_RENAMED);
      // The new name is known already and is passed along with the call. The handler returns
      // without a promise here, unlike for an empty name.
      void saveEdit(id, { name: next }, save, NOT_RENAMED);
    }}
    onClose={onClose}
  />
));

export const LeaveGroup = aboutGroup(({ id, name, onClose }) => (
  <ConfirmDialog
    title={`Leave ${name}?`}
    description="You won't see its messages any more, unless someone adds you back."
    action="Leave group"
    onConfirm={() => leave(id)}
    onClose={onClose}
  />
));

async function leave(dmId: string) {
  // Waits for the answer: after a failure the person stays where they are.
  const left = await succeeds(rpc.dms.leaveGroup({ dmId }), 'Something went wrong.');
  // The place is read after the wait, so someone who has moved on to another conversation isn't
  // pulled away from it.
  if (left && getPlace().cid === dmId) openHome();
}
