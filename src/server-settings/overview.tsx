/*
 * Shows the open server's name, icon and banner, the offer to hand it over, and its deletion.
 * Overview reads the server from the place and gives ServerOverview handlers that send requests;
 * none of them writes to the place itself. Deleting takes a dialog of its own, which leads away
 * from the server once the request is through. The section needs can_manage_server, and the rows
 * for transfer and deletion ask for the owner on top of that.
 */
import { shownName } from '#backend/records/person.ts';
import type { MemberRecord } from '#backend/records/server.ts';
import { attempt, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { uploadPicture } from '#src/lib/upload-picture.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPath } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { leaveQuietly } from '#src/workspace/place-keeper.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { ServerOverview } from '#storybook/src/components/app/settings/server-overview.tsx';

function Overview() {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me?.id);
  if (!server) return null;
  const { _id: serverId, name, icon, banner, owner_id, members, transfer } = server;

  // Without a file the key is null, which is sent on and takes the picture away. A failed upload
  // leaves the key undefined, and then nothing is sent and the old picture stays. The two must not
  // be merged into one falsy check.
  async function setImage(which: 'icon' | 'banner', file?: File) {
    const key = file ? await attempt(uploadPicture(file), 'Upload failed') : null;
    if (key !== undefined) await attempt(rpc.servers.setImage({ serverId, which, key }));
  }

  // The key mounts the form afresh for another server, so nothing half typed is carried over.
  // Neither guests nor the viewer can be offered the server. An offer whose time has passed counts
  // as none, but that is tested only when this renders.
  return (
    <ServerOverview
      key={serverId}
      serverName={name}
      owner={owner_id === me}
      icon={icon}
      banner={banner}
      transfer={{
        candidates: members
          .filter(({ id, isGuest }) => id !== me && !isGuest)
          .map((member) => ({ id: member.id, name: shownName(member) })),
        offeredTo:
          transfer && transfer.expiresAt > Date.now()
            ? {
                name: nameOf(members.find(({ id }) => id === transfer.to)),
                until: transfer.expiresAt,
              }
            : undefined,
        onOffer: (memberId) => attempt(rpc.servers.offerOwnership({ serverId, memberId })),
        onWithdraw: () => attempt(rpc.servers.withdrawOwnership({ serverId })),
      }}
      onRename={(next) =>
        succeeds(rpc.servers.rename({ serverId, name: next }), 'Something went wrong.')
      }
      onImage={setImage}
      onDelete={() => openDialog(DeleteServer, { serverId, name })}
    />
  );
}

/**
 * The person a transfer names may no longer be among the members, and the offer still needs a word
 * for them.
 */
const nameOf = (member: MemberRecord | undefined) => (member ? shownName(member) : 'someone');

type DeleteServerProps = { serverId: string; name: string; onClose: () => void };

const DeleteServer = ({ serverId, name, onClose }: DeleteServerProps) => (
  <ConfirmDialog
    title={`Delete ${name}?`}
    description="This deletes every channel and message for everyone. Unspent credits people added to the server, its projects or its bots go back to them. Type the server name to confirm."
    action="Delete forever"
    typed={name}
    onConfirm={async () => {
      // The request is already under way when leaveQuietly receives it. On a falsy result the path
      // stays as it is.
      if (!(await leaveQuietly(serverId, rpc.servers.remove({ serverId })))) return;
      // They would go on with the server that opens next.
      openPath('/');
    }}
    onClose={onClose}
  />
);

/**
 * Reads the place when called instead of subscribing to it, as it runs outside a component's
 * render. The check on `me` comes first because `me.id` would throw without it.
 */
function isOwner() {
  const { me, server } = getPlace();
  return !!me && server?.owner_id === me.id;
}

export const overview: Section = {
  page: 'server',
  View: Overview,
  applies: (place) => can(place, 'can_manage_server'),
  rows: [
    { anchor: 'server-name', label: 'Server name', keywords: 'rename' },
    { anchor: 'Server icon', label: 'Server icon', keywords: 'image picture logo' },
    { anchor: 'Banner', label: 'Banner', keywords: 'image picture' },
    {
      anchor: 'server-transfer',
      label: 'Transfer ownership',
      keywords: 'owner hand over give',
      applies: isOwner,
    },
    {
      anchor: 'server-delete',
      label: 'Delete this server',
      keywords: 'remove',
      applies: isOwner,
    },
  ],
};
