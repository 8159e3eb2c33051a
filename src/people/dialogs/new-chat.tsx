/*
 * Opens the dialog for a new chat or voice room and carries out what was chosen in it. `start`
 * finds or creates the conversation and gives its id, which the later steps all need. Then the
 * bots join, the conversation is opened for writing, and for a voice room the call begins last.
 */
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { bringBots } from '#src/people/dialogs/bring-bots.ts';
import { usePeopleToAdd } from '#src/people/dialogs/people-to-add.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { offer } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import {
  type NewRoom,
  NewRoomDialog,
} from '#storybook/src/components/app/people/new-room-dialog.tsx';

function NewChat({ onClose }: { onClose: () => void }) {
  // Undefined where nothing offers calls: the dialog then gets `withCall` false, and the optional
  // call at the end does nothing.
  const startCall = offer('startCall');
  const picked = usePeopleToAdd();
  return (
    <NewRoomDialog
      {...picked}
      withCall={!!startCall}
      onCreate={async (room) => {
        const calls = room.kind === 'voice';
        const id = await saying(
          start(room),
          calls ? "Couldn't start the voice room." : "Couldn't start the chat.",
        );
        await bringBots(id, room.bots);
        expectChannel(id);
        openPlace({ room: `dm:${id}` }, { write: true });
        if (!calls) return;
        // One person and no room name gives a call under that person's name, with `personId`. Two
        // people, or a name, give one without `personId`, called "Voice room" if unnamed.
        const [personId, ...others] = room.people;
        const person = picked.people?.find((each) => each.id === personId)?.member.name;
        startCall?.(
          others.length || room.name
            ? { dmId: id, name: room.name || 'Voice room' }
            : { dmId: id, name: person ?? 'Chat', personId },
        );
      }}
      onClose={onClose}
    />
  );
}

/** With one other person alone, and no name, it is the conversation that there is already. */
function start({ people, bots, name }: NewRoom): Promise<string> {
  const [first, ...others] = people;
  if (first !== undefined && !others.length && !bots.length && !name)
    return rpc.dms.open({ userId: first });
  // Sorting a copy gives the same key in whatever order people were picked: b, a and a, b both
  // become "a,b".
  const wanted = [...people].sort().join();
  return makeOnce(['group', wanted, name], {
    make: () => rpc.dms.createGroup({ userIds: [...people], ...(name && { name }) }),
    list: rpc.dms.list,
    // A group's members include the person who makes it, hence the one more: two picked people
    // match a group of three that holds them both.
    find({ id, group }) {
      const inside = group?.members.map((member) => member.id) ?? [];
      return people.every((each) => inside.includes(each)) && inside.length === people.length + 1
        ? id
        : undefined;
    },
  });
}

export const newChat = () => openDialog(NewChat);
