/*
 * Under the pane's header stands one of four things, chosen from the open place: a notice that the
 * server is closed, an invitation to make a channel, a failed load, or a skeleton of messages
 * while something is still to come. Someone who may manage channels can open the dialog for a new
 * one from here.
 */
import { Hash, Lock } from 'lucide-react';
import type { ReactNode } from 'react';
import { createChannel } from '#src/channels/dialogs/create-channel.tsx';
import { firstChannel } from '#src/workspace/first-channel.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { MessagesSkeleton } from '#src/workspace/frame/shell-skeleton.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { PaneHeader } from '#storybook/src/components/app/frame/pane-header.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** While no channel of the server is open: it loads, is closed, or has none yet. A conversation loads here, too. */
export function EmptyServer(): ReactNode {
  const { leading } = useHeaderSlots();
  const server = usePlace((place) => place.server);
  const failed = usePlace((place) => place.failed);
  // True while a place is arriving or the server has a first channel to go to. Either way "No
  // channels yet" would be wrong, so the skeleton stands there instead, unless the load failed.
  const leads = usePlace(
    ({ arriving, server }) => arriving || (server && !!firstChannel(server.channels)),
  );
  // The order matters where several hold. A closed server without channels shows that it is
  // closed, and a failure is shown only when there is no server, or one that still leads
  // somewhere.
  return (
    <>
      <PaneHeader>{leading}</PaneHeader>
      {server?.closed ? (
        <Closed />
      ) : server && !leads ? (
        <NoChannels />
      ) : failed ? (
        <LoadFailedPanel what="this server" className="flex-1" />
      ) : (
        <div className="flex flex-1 flex-col justify-end">
          <MessagesSkeleton />
        </div>
      )}
    </>
  );
}

const Closed = () => (
  <EmptyPanel
    icon={<Lock />}
    title="Plenora closed this server"
    description="Nobody can open it or post in it, and its bots are stopped. If you think this is a mistake, write to us."
    className="flex-1"
  />
);

function NoChannels() {
  // Without this right the panel gets no button, and its text points to the owner instead.
  const manages = usePlace((place) => can(place, 'can_manage_channels'));
  return (
    <EmptyPanel
      icon={<Hash />}
      title="No channels yet"
      description={
        manages ? 'Make a channel to start talking.' : "The owner hasn't made any channels yet."
      }
      action={manages && <Button onClick={() => createChannel()}>Create channel</Button>}
      className="flex-1"
    />
  );
}
