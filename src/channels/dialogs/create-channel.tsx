import { attempt, saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { aboutServer } from '#src/servers/about-server.tsx';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';

type CreateChannelProps = { serverId: string; category?: string | undefined; onClose: () => void };

const CreateChannel = aboutServer(({ serverId, category, onClose }: CreateChannelProps) => (
  <NameDialog
    title={category ? `Create a channel in ${category}` : 'Create channel'}
    placeholder="new-channel"
    action="Create"
    onSubmit={(name) => create(serverId, name, category)}
    onClose={onClose}
  />
));

async function create(serverId: string, name: string, category: string | undefined) {
  const made = makeOnce(['channel', serverId, name], {
    make: () => rpc.channels.create({ serverId, name, type: 'text' }),
    list: async () => {
      const detail = await rpc.servers.get({ serverId });
      return detail?.channels.map(({ _id: id, name }) => ({ id, name })) ?? [];
    },
    find: (channel) => (channel.name === name ? channel.id : undefined),
  });
  const channelId = await saying(made, "Couldn't create the channel.");
  if (category) await attempt(rpc.channels.setCategory({ serverId, channelId, category }));
  expectChannel(channelId);
  openPlace({ room: serverId, channelId }, { write: true });
}

/** A category is there once a channel has it. */
const CreateCategory = aboutServer(({ onClose }: { serverId: string; onClose: () => void }) => (
  <NameDialog
    title="Create category"
    placeholder="Projects"
    description="It shows in the channel list once it has a channel, so you'll make its first one next."
    action="Next"
    maxLength={100}
    onSubmit={createChannel}
    onClose={onClose}
  />
));

export function createChannel(category?: string) {
  const serverId = getPlace().server?._id;
  if (serverId !== undefined) openDialog(CreateChannel, { serverId, category });
}

export function createCategory() {
  const serverId = getPlace().server?._id;
  if (serverId !== undefined) openDialog(CreateCategory, { serverId });
}
