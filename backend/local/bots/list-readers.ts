/** Who hears of a bot's list: it belongs to those who read the bot's home. */
import { audienceOf, knownTo } from '#backend/local/bot-things/audience.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';

type At = Pick<Asked, 'backend' | 'bot' | 'placeId'>;

const homeFor = ({ backend: { tables }, bot, placeId }: At) => {
  const people = audienceOf(tables, placeId);
  return { people, ...knownTo(tables, people)(bot.channel_id) };
};

/** Whether everybody who reads along may know the list. */
export const isListHere = (at: At): boolean => homeFor(at).isKnown;

export function requireListHere(at: At) {
  if (isListHere(at)) return;
  throw forbidden(
    `Not everybody here can read where ${at.bot.name} lives, so its list stays there.`,
  );
}

/** Those at the bot's home, where they don't all read here. */
export function otherReaders(at: At): string | undefined {
  const { people, isKnown, readers } = homeFor(at);
  if (isKnown && readers === people.length) return;
  const channel = at.backend.tables.channels.get(at.bot.channel_id);
  return channel ? `everybody in #${channel.name}` : 'everybody at its home';
}
