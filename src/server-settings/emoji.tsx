/*
 * Lists the custom emoji of the open server, and lets its managers and those with the permission
 * add and remove them. A chosen file is uploaded first; the key that comes back is then sent with
 * a name made from the file name. The list is drawn from the query alone, so neither adding nor
 * removing touches it by hand.
 */
import { useState } from 'react';
import type { EmojiRecord } from '#backend/records/emoji.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { uploadPicture } from '#src/lib/upload-picture.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can, isManager } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ServerEmojiList } from '#storybook/src/components/app/servers/server-emoji-list.tsx';

function Emoji() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const emoji = useQuery('emoji.list', { serverId }, { enabled: !!serverId });
  const retry = useRetry(emoji);
  const [adding, setAdding] = useState(false);
  // While the first answer is on its way retry.failed is false, and React renders nothing for
  // that.
  if (!emoji.data) return retry.failed && <LoadFailedLine what="emoji" {...retry} />;

  async function add(file: File) {
    setAdding(true);
    // A failed upload gives no key, so no emoji is made without a picture, and adding is still
    // reset.
    const key = await attempt(uploadPicture(file), 'Upload failed');
    if (key) await attempt(rpc.emoji.create({ serverId, name: emojiName(file.name), key }));
    setAdding(false);
  }

  return (
    <ServerEmojiList
      emoji={emoji.data}
      adding={adding}
      onAdd={(file) => void add(file)}
      onRemove={(id) => {
        // The row may have gone since it was drawn; then there is nothing to ask about.
        const one = emoji.data?.find((each) => each.id === id);
        if (one) openDialog(RemoveEmoji, { serverId, emoji: one });
      }}
    />
  );
}

/** What a picture is written by, from the name of its file. */
function emojiName(file: string): string {
  // Only the last ending is cut: 'My.Cat.png' becomes 'my_cat'.
  const name = file
    .replace(/\.[^.]*$/, '')
    .toLowerCase()
    .replace(/[^a-z0-9_]+/g, '_')
    .slice(0, 32);
  // A name written wholly in other letters shrinks to a single '_', which is too short, so it
  // becomes 'emoji'.
  return name.length > 1 ? name : 'emoji';
}

type RemoveEmojiProps = { serverId: string; emoji: EmojiRecord; onClose: () => void };

const RemoveEmoji = ({ serverId, emoji: { id, name }, onClose }: RemoveEmojiProps) => (
  <ConfirmDialog
    title={`Remove :${name}:?`}
    description="It's removed for everyone in the server, and its image is deleted. This can't be undone."
    action="Remove"
    onConfirm={() => attempt(rpc.emoji.remove({ serverId, id }))}
    onClose={onClose}
  />
);

export const emoji: Section = {
  page: 'server-emoji',
  View: Emoji,
  applies: (place) => isManager(place) || can(place, 'can_manage_emoji'),
  rows: [{ anchor: 'server-emoji', label: 'Custom emoji', keywords: 'upload add' }],
};
