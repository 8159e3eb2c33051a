import { CUSTOM_EMOJI, type CustomEmoji } from '#storybook/src/lib/message-text/custom-emoji.ts';

/** More emoji than this show in the size of text. */
const MOST = 27;

/** One emoji as people see it, of however many characters. */
const EMOJI = String.raw`\p{RGI_Emoji}`;

export const ANY_EMOJI = new RegExp(EMOJI, 'gv');

/**
 * Nearly every text is told by its first character, without a look at all the emoji there are.
 *
 * Each item is looked up ahead and then taken whole. Otherwise a hand of a certain colour could
 * also be a hand and a colour, and 20 of them before a word would be tried in a million ways.
 */
export const ONLY_EMOJI = new RegExp(
  String.raw`^(?=[\s:\p{Emoji}])(?:(?=(\s|${CUSTOM_EMOJI.source}|${EMOJI}))\1)+$`,
  'v',
);

/** Whether a message is nothing but a few emoji, and so shows them big. */
export function onlyEmoji(text: string, emoji: readonly CustomEmoji[]): boolean {
  if (!ONLY_EMOJI.test(text)) return false;
  const custom = text.match(CUSTOM_EMOJI) ?? [];
  const count = custom.length + (text.match(ANY_EMOJI)?.length ?? 0);
  return count <= MOST && custom.every((token) => emoji.some(({ name }) => token === `:${name}:`));
}
