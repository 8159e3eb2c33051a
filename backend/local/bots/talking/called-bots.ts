import { SETUP } from '#backend/local/bots/setup/setup-bot.ts';
import { linksFor } from '#backend/local/connectors/for-bots.ts';
import { projectBotsCalled } from '#backend/local/projects/called-in-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { mayAskIn, reaches, tellBot, worksIn } from '#backend/local/shared/bots.ts';
import { placeOf } from '#backend/local/shared/rights.ts';
import type { Account, BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { readConnectorCommand } from '#common/connector-command.ts';
import { mentions } from '#common/texts/mentions.ts';

/**
 * The bots that a message is for. Where somebody is alone with a bot, it is for that bot, whatever they
 * write; into other conversations bots come when they are called.
 */
export function calledBots(
  backend: Backend,
  message: Pick<MessageRow, 'channel_id' | 'text'>,
  asker: Account,
): BotRow[] {
  const { tables } = backend;
  const { channel_id, text } = message;
  const place = placeOf(tables, channel_id);
  if (!place) return [];
  // There, the names of others are what one talks about.
  if (place.conversation?.setup) return tables.bots.filter(({ id }) => id === SETUP);
  const isPicked = ({ id }: BotRow) => text.includes(`](bot:${id})`);
  const calls = (bot: BotRow) => isPicked(bot) || mentions(bot.name, text, bot.id);
  const here = tables.bots.filter(
    (bot) => !bot.paused && !bot.worker && worksIn(tables, bot, channel_id),
  );
  const called = here.filter(calls);
  if (!place.conversation) {
    if (!mayAskIn(tables, asker, channel_id)) return [];
    const all = [...called, ...projectBotsCalled(backend, message, asker)];
    return all.length ? all : here.filter(hasCommand(backend, message, asker)).slice(0, 1);
  }

  const { _id: dmId, bot_id, people } = place.conversation;
  const elsewhere = tables.bots.filter(
    (bot) => !bot.paused && !here.includes(bot) && calls(bot) && mayBring(tables, asker, bot),
  );
  // Servers may each have a bot of that name: one comes, unless others were picked.
  const newcomers = elsewhere.filter(
    (bot, index) =>
      isPicked(bot) ||
      ![...called, ...elsewhere.slice(0, index)].some((other) => isSameName(other, bot)),
  );
  for (const bot of newcomers) bringBot(backend, bot, dmId);
  const all = [...called, ...newcomers];
  const isAlone = people.length === 1 && here.length === 1;
  const partner = here.filter(({ id }) => isAlone || id === bot_id);
  return (all.length ? all : partner).filter((bot) => isBacked(tables, bot, people));
}

/** Whoever calls a connector needn't say which bot is to use it. */
function hasCommand(
  backend: Backend,
  { text, channel_id: placeId }: Pick<MessageRow, 'channel_id' | 'text'>,
  { _id: askerId }: Account,
) {
  const wish = readConnectorCommand(text);
  return (bot: BotRow) =>
    !!wish &&
    linksFor(backend, { bot, placeId, askerId }).some(({ command }) => command === wish.command);
}

const isSameName = (one: BotRow, other: BotRow) =>
  one.name.toLowerCase() === other.name.toLowerCase();

/** A bot works in a conversation for as long as somebody there could ask it at its home. */
const isBacked = (tables: Tables, bot: BotRow, people: string[]): boolean =>
  people.some((id) => {
    const person = tables.accounts.get(id);
    return person && reaches(tables, person, bot);
  });

/** Who has a bot of a private channel to themselves can't take it along. */
export function mayBring(tables: Tables, me: Account, bot: BotRow): boolean {
  if (bot.worker || !reaches(tables, me, bot)) return false;
  const isPrivate = tables.channels.get(bot.channel_id)?.private ?? false;
  return !isPrivate || bot.by_id === me._id;
}

/** Has a bot work in a further conversation. */
export function bringBot(backend: Backend, bot: BotRow, dmId: string) {
  const { tables } = backend;
  if (worksIn(tables, bot, dmId)) return;
  tellBot(backend, tables.bots.patch(bot.id, { groups: [...(bot.groups ?? []), dmId] }));
}

/** It works there no longer, and goes on everywhere else. */
export function sendBack(backend: Backend, bot: BotRow, placeId: string) {
  const groups = bot.groups?.filter((id) => id !== placeId);
  backend.tables.bots.patch(bot.id, { groups });
  // Also those who are left without it hear.
  tellBot(backend, bot);
}
