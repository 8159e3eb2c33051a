import { flushSync } from 'react-dom';
import { formatReference } from '#common/texts/references.ts';
import type { Greeted } from '#src/bots/setup/setup-fills.ts';
import { StartPost } from '#src/chat/panes/forum-dialogs.tsx';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPath, openToWrite } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { DMS, readRoute } from '#src/workspace/place-store.ts';

/** Opens a new bot's channel, with the bot called in its composer. What stands there stays. */
export async function greetBot({ name, link }: Greeted) {
  const { sid = '', cid } = readRoute(link);
  const channel = getPlace().server?.channels.find(({ _id }) => _id === cid);
  if (channel?.type === 'forum') return greetInPost(name, link, channel._id);
  if (cid === undefined) return openPath(link);
  // Elsewhere, another bot may have the same name.
  const room = sid === DMS ? `dm:${cid}` : sid;
  const called = rpc.bots.list({ room }).then(
    (bots) => bots.find((each) => each.name === name),
    () => undefined,
  );
  await openToWrite(
    called.then((bot) => {
      const call = bot ? formatReference({ kind: 'bot', id: bot.id, label: name }) : `@${name}`;
      addToDraft(cid, call);
      return { room, channelId: cid };
    }),
  );
}

/** People talk in a forum's posts alone, which are begun without chips. */
function greetInPost(name: string, link: string, channelId: string) {
  addToDraft(channelId, `@${name}`);
  openPath(link);
  openDialog(StartPost, { channelId });
}

function addToDraft(channelId: string, call: string) {
  const draft = getDraft(channelId).trimEnd();
  if (draft.endsWith(call)) return;
  // Drawn later, it would stand behind the caret.
  flushSync(() => saveDraft(channelId, `${draft && `${draft} `}${call} `));
}
