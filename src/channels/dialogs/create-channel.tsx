/*
 * Making a category only leads up to making a channel: its dialog sends nothing to the backend and
 * hands the typed name to `createChannel`, which opens the channel dialog with that category.
 * Submitting there creates the channel, sets its category if one was given, and then opens it, or
 * for a voice channel only moves the focus to the composer. Both openers take the server from the
 * open place and do nothing without one.
 */
import { attempt, saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { aboutServer } from '#src/servers/about-server.tsx';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { entryOf } from '#src/workspace/features.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';

type CreateChannelProps = { serverId: string; category?: string | undefined; onClose: () => void };

/**
 * The choice between text and voice is offered only while some feature fills the `voice` kind.
 */
const CreateChannel = aboutServer(({ serverId, category, onClose }: CreateChannelProps) => (
  <NameDialog
    title={category ? `Create a channel in ${category}` : 'Create channel'}
    placeholder="new-channel"
    action="Create"
    withType={!!entryOf('channelKinds', 'voice')}
    onSubmit={(name, type) => create(serverId, { name, type, category })}
    onClose={onClose}
  />
));

type NewChannel = { name: string; type: 'text' | 'voice'; category: string | undefined };

async function create(serverId: string, { name, type, category }: NewChannel) {
  // The key leaves the category out, so the same name and type in two categories of a server share
  // one key.
  const made = makeOnce(['channel', serverId, type, name], {
    make: () => rpc.channels.create({ serverId, name, type }),
    list: async () => {
      const detail = await rpc.servers.get({ serverId });
      // Where the backend gives no server the list is empty, and `find` has nothing to match.
      return detail?.channels.map(({ _id: id, name, type }) => ({ id, name, type })) ?? [];
    },
    // Both must match: with a voice channel "general" there, a new text channel "general" isn't
    // taken for it.
    find: (channel) => (channel.name === name && channel.type === type ? channel.id : undefined),
  });
  const channelId = await saying(made, "Couldn't create the channel.");
  // This needs the id from the first call, since `create` is sent only the server, name and type.
  if (category) await attempt(rpc.channels.setCategory({ serverId, channelId, category }));
  // A voice channel has nothing to read: whoever made it stays where they are.
  if (type === 'voice') return focusComposer();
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

/**
 * As the submit handler of the category dialog, it takes the typed name as its `category`. Called
 * with nothing, it opens the dialog for a channel outside any category.
 */
export function createChannel(category?: string) {
  const serverId = getPlace().server?._id;
  if (serverId !== undefined) openDialog(CreateChannel, { serverId, category });
}

export function createCategory() {
  const serverId = getPlace().server?._id;
  if (serverId !== undefined) openDialog(CreateCategory, { serverId });
}
