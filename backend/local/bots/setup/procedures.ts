/*
 * Opens the chat in which one person sets up a bot for a channel, and removes such chats when the
 * channel goes. A conversation's `setup` ties it to the channel and, for a bot that exists, to
 * that bot. `setup` checks the rights before `openChat` finds or makes the chat; for an existing
 * bot `showBot` then brings the card in it up to date.
 */
import { requireOwnBot } from '#backend/local/bots/bot-rights.ts';
import { requireNamed } from '#backend/local/bots/making/start-bot.ts';
import { savedProfile } from '#backend/local/bots/setup/set-up-bots.ts';
import { ensureSetup } from '#backend/local/bots/setup/setup-bot.ts';
import { post } from '#backend/local/messages/posting.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { removePlaces } from '#backend/local/servers/removal.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { isPermitted } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow, Conversation } from '#backend/local/storage/rows.ts';

export const setupProcedures: Router<'bots'> = {
  setup({ channelId, editing }, call) {
    const { tables, me } = call;
    const place = requireWritable(call, channelId);
    const { channel, thread, conversation } = place;
    // Somebody asks for it in its own chat.
    if (conversation?.setup) return { dmId: conversation._id };
    // From a thread the chat belongs to the channel above it, so both lead to the same one.
    const home = thread?.parent_id ?? channelId;
    ensureSetup(tables);
    if (editing !== undefined) {
      const bot = requireOwnBot(call, requireNamed(call, place, editing).id);
      const dmId = openChat(call, { channel_id: home, bot_id: bot.id });
      showBot(call, dmId, bot);
      return { dmId };
    }
    // Reached only for a new bot: with `editing` the right to that bot was checked above.
    if (channel && !isPermitted(tables, me, channelId, 'can_create_bots')) {
      throw forbidden("You can't make bots here.");
    }
    return { dmId: openChat(call, { channel_id: home }) };
  },
};

/** The chats about bots for a channel that is gone. */
export function dropSetupsFor(backend: Backend, channelId: string) {
  const over = backend.tables.conversations.filter(({ setup }) => setup?.channel_id === channelId);
  if (over.length) {
    removePlaces(
      backend,
      over.map(({ _id }) => _id),
    );
  }
}

/** The chat that is still about the same, or a new one. */
function openChat({ tables, me }: Call, setup: NonNullable<Conversation['setup']>): string {
  // For a new bot `bot_id` is undefined on both sides, so it never lands in a chat about an
  // existing one. A chat whose bot is `made` isn't taken up again, and the next bot gets a fresh
  // one.
  const held = tables.conversations.find(
    (one) =>
      one.people.includes(me._id) &&
      one.setup?.channel_id === setup.channel_id &&
      one.setup.bot_id === setup.bot_id &&
      !one.setup.made,
  );
  if (held) return held._id;
  const _id = crypto.randomUUID();
  tables.conversations.set(_id, { _id, people: [me._id], setup });
  return _id;
}

/** The draft beside the chat shows what Setup said last: that has to be how the bot is now. */
function showBot(call: Call, dmId: string, bot: BotRow) {
  const profile = savedProfile(call, bot);
  // Only the last message counts. In an empty chat there is none, and the card is posted.
  const last = call.tables.messages.in(dmId).at(-1);
  const shown = last?.kind === 'bot' && last.data.parts.find((part) => part.type === 'profile');
  // The comparison is of text, so the same fields in another order count as a change and post the
  // card again.
  if (shown && JSON.stringify(shown) === JSON.stringify(profile)) return;
  post(call, {
    channel_id: dmId,
    author_id: ensureSetup(call.tables).id,
    kind: 'bot',
    data: {
      status: 'done',
      parts: [{ type: 'text', text: `This is ${bot.name} now.` }, profile],
    },
  });
}
