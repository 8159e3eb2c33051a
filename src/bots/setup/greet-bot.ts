import { formatReference } from '#common/texts/references.ts';
import { go } from '#src/address.ts';
import type { Greeted } from '#src/bots/setup/setup-fills.ts';
import { getDraft, saveDraft } from '#src/chat/composer/drafts.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';

/** Opens a new bot's channel, with the bot called in its composer. What stands there stays. */
export async function greetBot({ name, link }: Greeted) {
  const bots = await rpc.bots.reachable().catch(() => []);
  const bot = bots.find((each) => each.name === name);
  const call = bot ? formatReference({ kind: 'bot', id: bot.id, label: name }) : `@${name}`;
  const channelId = new URL(link, 'plenora://page').pathname.split('/').at(-1);
  if (channelId) {
    const draft = getDraft(channelId).trimEnd();
    if (!draft.endsWith(call)) saveDraft(channelId, `${draft && `${draft} `}${call} `);
  }
  go(link);
  focusComposer(channelId);
}
