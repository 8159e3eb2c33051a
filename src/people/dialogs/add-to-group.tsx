import { GROUP_SIZE } from '#backend/procedures/dms.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { usePeopleToAdd } from '#src/people/dialogs/people-to-add.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { PeoplePicker } from '#storybook/src/components/app/people/people-picker.tsx';

type AddToGroupProps = { dmId: string; onClose: () => void };

function AddToGroup({ dmId, onClose }: AddToGroupProps) {
  const dm = usePlace(({ dms }) => dms?.find(({ id }) => id === dmId));
  const members = dm?.group?.members;
  const people = usePeopleToAdd(members);
  useCloseWithout(members, onClose);
  if (!members) return null;
  return (
    <PeoplePicker
      {...people}
      title={`Add people to ${dm.user.name}`}
      description="They'll see the group's messages from before they joined."
      max={GROUP_SIZE - members.length}
      action={() => 'Add to group'}
      onPick={async (ids) => {
        if (await succeeds(rpc.dms.addToGroup({ dmId, userIds: [...ids] }))) onClose();
      }}
      onClose={onClose}
    />
  );
}

export const addToGroup = (dmId: string) => openDialog(AddToGroup, { dmId });
