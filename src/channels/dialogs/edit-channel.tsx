/*
 * The dialogs that change or delete an existing channel get its current record through
 * `aboutChannel`, and send their change with the ids from `idsOf`. A new name or topic goes
 * through `saveEdit`, which is given the changed field beside the call that saves it, and the
 * dialog doesn't wait for the outcome. Slow mode, category and access instead return the promise
 * from `saying` to their dialog. Deleting passes through `leaveQuietly`, and the focus moves only
 * after a removal that succeeded.
 */
import type { ChannelRecord } from '#backend/records/channel.ts';
import { aboutChannel, type Identified, idsOf } from '#src/channels/dialogs/channel-dialog.tsx';
import { saveEdit } from '#src/channels/save-edit.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { unsavedTextsOf } from '#src/drafts/unsaved-texts.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { usePlace } from '#src/workspace/place.ts';
import { leaveQuietly } from '#src/workspace/place-keeper.ts';
import { CategoryDialog } from '#storybook/src/components/app/channels/category-dialog.tsx';
import { ChannelAccessDialog } from '#storybook/src/components/app/channels/channel-access-dialog.tsx';
import { SlowModeDialog } from '#storybook/src/components/app/channels/slow-mode-dialog.tsx';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { NAME, NameDialog } from '#storybook/src/components/app/name-dialog.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

/** A failed save says so itself, and offers to try again: the dialog needn't wait for it. */
export const renameChannel = (channel: Identified & { name: string }, name: string) =>
  void saveEdit(
    channel._id,
    { name },
    () => rpc.channels.rename({ ...idsOf(channel), name }),
    "Couldn't rename the channel.",
    // Everybody sees it, and a name is soon changed by mistake.
    () =>
      toast(`Renamed to ${name}`, {
        id: `renamed-${channel._id}`,
        action: { label: 'Undo', onClick: () => renameChannel({ ...channel, name }, channel.name) },
      }),
  );

export const RenameChannel = aboutChannel(({ channel, onClose }) => (
  <NameDialog
    title="Rename channel"
    initial={channel.name}
    action="Save"
    maxLength={100}
    onSubmit={(name) => renameChannel(channel, name)}
    onClose={onClose}
  />
));

/**
 * `KeptTexts` has the same channel id under which `setTopic` keeps a text that failed to save.
 * With another id the dialog would look in the wrong place for it. An empty topic may be
 * submitted, as `optional` is set, and is sent like any other.
 */
export const ChannelTopic = aboutChannel(({ channel, onClose }) => (
  <KeptTexts of={channel._id}>
    <NameDialog
      title={`Topic of #${channel.name}`}
      description="Shown beside the channel's name. Leave it empty to remove it."
      initial={channel.topic}
      placeholder="What this channel is for"
      action="Save"
      optional
      maxLength={1024}
      onSubmit={(topic) =>
        void saveEdit(
          channel._id,
          { topic },
          () => setTopic(channel, topic),
          "Couldn't save the topic.",
        )
      }
      onClose={onClose}
    />
  </KeptTexts>
));

/** One that couldn't be saved is there again in the dialog. */
async function setTopic(channel: ChannelRecord, topic: string) {
  const { keep } = unsavedTextsOf(channel._id);
  try {
    await rpc.channels.setTopic({ ...idsOf(channel), topic });
    // Once saved, a text left from an earlier failure has to go, or the dialog would still have it
    // to bring back.
    keep(NAME, undefined);
  } catch (error) {
    // `over` records the topic that the failed text was meant to replace, as it stood in the
    // record given to this call.
    keep(NAME, { text: topic, over: channel.topic });
    // Keeping the text doesn't settle the failure: swallowed here, it would look to `saveEdit`
    // like a topic that was saved.
    throw error;
  }
}

export const ChannelSlowMode = aboutChannel(({ channel, onClose }) => (
  <SlowModeDialog
    channel={channel.name}
    current={channel.slow_seconds}
    onPick={(seconds) =>
      saying(rpc.channels.setSlowMode({ ...idsOf(channel), seconds }), "Couldn't change slow mode.")
    }
    onClose={onClose}
  />
));

export const ChannelCategory = aboutChannel(({ channel, onClose }) => {
  // Each category is listed once, in the order the channels first name it. Channels with "Work",
  // none, "Play" and "Work" give "Work" and "Play": the set drops the repeat, the filter the
  // missing one. Without a server the list is empty.
  const categories = usePlace(({ server }) =>
    [...new Set(server?.channels.map(({ category }) => category))].filter(Boolean),
  );
  return (
    <CategoryDialog
      channel={channel.type === 'text' ? `#${channel.name}` : channel.name}
      categories={categories}
      current={channel.category}
      onPick={(category) => saying(rpc.channels.setCategory({ ...idsOf(channel), category }))}
      onClose={onClose}
    />
  );
});

/**
 * The whole new list of viewers is sent on saving, not just the difference, and `before` carries
 * the list from the channel's record beside it. The viewers the dialog hands over are spread into
 * a plain array for the call.
 */
export const ChannelAccess = aboutChannel(({ channel, onClose }) => {
  // The owner and the admins see every channel.
  const members = usePlace(({ server }) => server?.members.filter(({ role }) => role === 'member'));
  // Without a server this is undefined, and the dialog then gets an empty list of people.
  return (
    <ChannelAccessDialog
      name={channel.name}
      project={!!channel.bot_project}
      serverId={channel.server_id}
      access={channel}
      people={members?.map((person) => ({ id: person.id, member: toMember(person) })) ?? []}
      onSave={({ private: isPrivate, viewers }) =>
        saying(
          rpc.channels.setAccess({
            ...idsOf(channel),
            private: isPrivate,
            viewers: [...viewers],
            before: channel.viewers,
          }),
          "Couldn't change who can see it.",
        )
      }
      onClose={onClose}
    />
  );
});

export const DeleteChannel = aboutChannel(({ channel, onClose }) => (
  <ConfirmDialog
    {...deletionOf(channel)}
    hold
    onConfirm={async () => {
      // The removal is already under way here: its call is made first, and `leaveQuietly` is given
      // the promise.
      const removed = await leaveQuietly(channel._id, rpc.channels.remove(idsOf(channel)));
      // After a removal that didn't go through, the focus is left alone.
      if (removed) focusComposer(undefined, { ifLost: true });
    }}
    onClose={onClose}
  />
));

/**
 * A bot project is told apart before the type is looked at, since more is lost with it and
 * archiving is offered instead. Otherwise a text channel "general" asks "Delete #general?", while
 * a voice channel "Lounge" asks "Delete Lounge?", without the sign.
 */
function deletionOf({ bot_project, type, name }: ChannelRecord) {
  if (bot_project) {
    return {
      title: `Delete the project ${name}?`,
      description:
        'Its chat, threads, tickets, memory and files are deleted for everyone. To keep them, archive the project instead.',
      action: 'Delete project',
    };
  }
  const action = 'Delete channel';
  return type === 'voice'
    ? { title: `Delete ${name}?`, description: 'Whoever talks there leaves the call.', action }
    : { title: `Delete #${name}?`, description: 'Its messages are deleted for everyone.', action };
}
