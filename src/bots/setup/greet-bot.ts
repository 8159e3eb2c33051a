import { formatReference } from '#common/texts/references.ts';
import { go } from '#src/address.ts';
import type { Greeted } from '#src/bots/setup/setup-fills.ts';
import { getDraft, saveDraft } from '#src/chat/composer/drafts.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { DMS, readRoute } from '#src/workspace/place-store.ts';

/** Opens a new bot's channel, with the bot called in its composer. What stands there stays. */
export async function greetBot({ name, link }: Greeted) {
  const { sid = '', cid } = readRoute(link);
  // Elsewhere, another bot may have the same name.
  const room = sid === DMS ? `dm:${cid}` : sid;
  const bots = await rpc.bots.list({ room }).catch(() => []);
  const bot = bots.find((each) => each.name === name);
  const call = bot ? formatReference({ kind: 'bot', id: bot.id, label: name }) : `@${name}`;
  if (cid) {
    const draft = getDraft(cid).trimEnd();
    if (!draft.endsWith(call)) saveDraft(cid, `${draft && `${draft} `}${call} `);
  }
  go(link);
  focusComposer(cid);
}
