/*
 * Lets a client list bots and start talking with them. Both lists leave out worker bots and are
 * drawn up for the caller's own account. The procedures that change something check the caller's
 * rights first, then go through `beginChat` and `bringBot`. A bot that exists already is brought
 * into a conversation, while `meet` makes the conversation first and the bot inside it.
 */
import { requireBot } from '#backend/local/bots/bot-rights.ts';
import { readCommand } from '#backend/local/bots/making/read-command.ts';
import { startBot, unclear } from '#backend/local/bots/making/start-bot.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import { beginChat, ownChat } from '#backend/local/bots/talking/begin-chat.ts';
import { bringBot, mayBring } from '#backend/local/bots/talking/called-bots.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { reaches, worksIn } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

export const talkProcedures = (pip: Pip): Router<'bots'> => ({
  mine: (_, { me, tables }) =>
    tables.bots
      .filter(({ by_id, room, worker }) => by_id === me._id && room !== '' && !worker)
      .map((bot) => ({
        id: bot.id,
        name: bot.name,
        face: bot.face,
        room: bot.room,
        channel: bot.channel_id,
        kind: bot.expires_at ? 'quick' : 'staying',
        job: bot.task ?? bot.prompt,
        where: homeName(tables, bot),
        model: routingOf(tables, bot).model,
        paused: bot.paused,
      })),

  // Asking takes less than bringing along: somebody else's bot of a private channel can be listed
  // here with `canAdd` false.
  reachable: (_, { me, tables }) =>
    tables.bots
      .filter((bot) => !bot.worker && reaches(tables, me, bot))
      .map((bot) => ({
        id: bot.id,
        name: bot.name,
        face: bot.face,
        canAdd: mayBring(tables, me, bot),
      })),

  chat({ key }, call) {
    const { tables, me } = call;
    const bot = requireBot(call, key);
    const held = ownChat(tables, me, key);
    // Only a first chat needs this right. Whoever has one already gets back into it after losing
    // the right.
    if (!held && !reaches(tables, me, bot)) throw forbidden("You can't ask this bot.");
    const dmId = held?._id ?? beginChat(call, key);
    // It may have been sent away from there.
    bringBot(call, bot, dmId);
    return { dmId };
  },

  meet({ channelId, text }, call) {
    // The chat of a project's bot is a thread of its server.
    requireWritable(call, channelId);
    // Read before anything is made, so that an unclear text leaves no empty conversation behind.
    const command = readCommand(text);
    if (command?.kind !== 'make') throw unclear();
    const dmId = beginChat(call);
    const place = requirePlace(call.tables, call.me, dmId);
    const bot = startBot(call, pip, place, command, text);
    // The conversation began without a bot. `ownChat` compares `bot_id`, so without this a later
    // `chat` with the same bot would begin a second one.
    call.tables.conversations.patch(dmId, { bot_id: bot.id });
    return { dmId };
  },

  addToDm({ dmId, key }, call) {
    const { tables, me } = call;
    const { conversation } = requirePlace(tables, me, dmId);
    if (!conversation) throw notFound('conversation');
    const bot = requireBot(call, key);
    // Comes before the check of rights: adding a bot that is there already changes nothing and is
    // no error.
    if (worksIn(tables, bot, dmId)) return;
    if (!mayBring(tables, me, bot)) throw forbidden("You can't bring this bot along.");
    bringBot(call, bot, dmId);
  },
});

/**
 * A channel "plans" of the server "Shed" gives "#plans, Shed", and "#plans" alone where no server
 * is found.
 */
function homeName({ channels, servers }: Tables, { channel_id }: BotRow): string {
  const channel = channels.get(channel_id);
  const server = servers.get(channel?.server_id ?? '');
  return channel ? `#${channel.name}${server ? `, ${server.name}` : ''}` : 'Direct messages';
}
