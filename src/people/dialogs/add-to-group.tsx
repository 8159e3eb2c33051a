/*
 * Lets a person add people and bots to a group conversation that exists already. Both kinds share
 * one picker, where a prefix on the bots' ids lets the pick be parted again afterwards. People go
 * in first, in a single request; once it succeeds the dialog closes, and the bots then join
 * through `bringBots`.
 */
import { GROUP_SIZE } from '#backend/procedures/dms.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { bringBots } from '#src/people/dialogs/bring-bots.ts';
import { usePeopleToAdd } from '#src/people/dialogs/people-to-add.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { PeoplePicker } from '#storybook/src/components/app/people/people-picker.tsx';

/** Tells bots from people among what was picked. */
const BOT = 'bot:';

type AddToGroupProps = { dmId: string; onClose: () => void };

function AddToGroup({ dmId, onClose }: AddToGroupProps) {
  const dm = usePlace(({ dms }) => dms?.find(({ id }) => id === dmId));
  const members = dm?.group?.members;
  const { people, bots = [], ...loading } = usePeopleToAdd(members);
  const { data: inside = [] } = useQuery('bots.list', { room: `dm:${dmId}` });
  // Until `bots.list` answers, `inside` is empty and no bot is left out as already there.
  const newBots = bots.filter(({ id }) => !inside.some((bot) => bot.id === id));
  useCloseWithout(members, onClose);
  if (!members) return null;
  return (
    <PeoplePicker
      {...loading}
      people={people && [...people, ...newBots.map((bot) => ({ ...bot, id: `${BOT}${bot.id}` }))]}
      title={`Add people to ${dm.user.name}`}
      description="They'll see the group's messages from before they joined."
      max={GROUP_SIZE - members.length + newBots.length}
      action={() => 'Add to group'}
      onPick={async (ids) => {
        const userIds = ids.filter((id) => !id.startsWith(BOT));
        // `bot:b1` becomes `b1`, while a person's id gives an empty array, which `flatMap` drops.
        const keys = ids.flatMap((id) => (id.startsWith(BOT) ? id.slice(BOT.length) : []));
        // With only bots picked, no request for people is made. If that request fails, the dialog
        // stays open and no bot is brought.
        if (userIds.length && !(await succeeds(rpc.dms.addToGroup({ dmId, userIds })))) return;
        onClose();
        await bringBots(dmId, keys);
      }}
      onClose={onClose}
    />
  );
}

export const addToGroup = (dmId: string) => openDialog(AddToGroup, { dmId });
