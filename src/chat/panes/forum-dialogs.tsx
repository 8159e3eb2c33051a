/** Starts posts of a forum, and changes what they can be tagged with. */

import { MAX_TEXT } from '#common/limits.ts';
import { aboutChannel, idsOf } from '#src/channels/dialogs/channel-dialog.tsx';
import { getDraft, getUnsent, saveDraft, saveUnsent } from '#src/drafts/drafts.ts';
import { saying, telling } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { ForumTagsDialog } from '#storybook/src/components/app/forum/forum-tags-dialog.tsx';
import {
  type NewPost,
  NewPostDialog,
} from '#storybook/src/components/app/forum/new-post-dialog.tsx';

/**
 * The dialog opens with what `keep` stored earlier for this channel, and each change is stored
 * again, so closing it loses nothing.
 */
export const StartPost = aboutChannel(({ channel, onClose }) => (
  <NewPostDialog
    forum={`#${channel.name}`}
    tags={channel.tags}
    maxTags={5}
    maxTitle={100}
    maxText={MAX_TEXT}
    begun={{ title: getUnsent(channel._id).title ?? '', text: getDraft(channel._id) }}
    onWrite={(written) => keep(channel._id, written)}
    onSubmit={async (post) => {
      // The draft is emptied only once the post has been started; if this rejects, the next line
      // is skipped and the text remains.
      await saying(start(channel._id, post));
      keep(channel._id, { title: '', text: '' });
    }}
    onClose={onClose}
  />
));

/** A post that was begun is there again, as a message is in its channel. */
function keep(channelId: string, { title, text }: { title: string; text: string }) {
  // The text shares the draft of the channel's messages, while the title is stored apart. An empty
  // title is stored as undefined.
  saveDraft(channelId, text);
  saveUnsent(channelId, { title: title || undefined });
}

/**
 * Saving sends the earlier tags along with the new ones.
 */
export const ForumTags = aboutChannel(({ channel, onClose }) => (
  <ForumTagsDialog
    tags={channel.tags}
    max={20}
    maxLength={20}
    onSave={(tags) =>
      telling(rpc.channels.setTags({ ...idsOf(channel), tags, before: channel.tags }))
    }
    onClose={onClose}
  />
));

const LOOK_BACK = 50;

/**
 * The key holds everything that makes up the post, so a change to its title, text or tags makes it
 * a different one. `find` recognises a post in the fetched list by equal title and text; one
 * without a first message never matches.
 */
const start = (channelId: string, { text, title, tags }: NewPost) =>
  makeOnce(['post', channelId, title, text, tags], {
    make: () => rpc.messages.send({ channelId, text, post: { title, tags } }),
    list: async () => (await rpc.threads.forum({ channelId, tags: [], limit: LOOK_BACK })).posts,
    find: ({ name, starter }) =>
      name === title && starter?.text === text ? starter.id : undefined,
  });
