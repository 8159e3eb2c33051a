import { plainLetters } from '#common/search/plain-letters.ts';
import { emojiData, type StandardEmoji } from '#storybook/src/lib/emoji/emoji-data.ts';
import { skinTone } from '#storybook/src/lib/emoji/emoji-storage.ts';
import type { CustomEmoji } from '#storybook/src/lib/message-text/custom-emoji.ts';

export type FoundEmoji = { readonly emoji: string; readonly label: string };

/** The standard emoji that a name or a tag begins like, the closest first. */
export function searchEmoji(query: string, n = 8): FoundEmoji[] {
  const wanted = plain(query);
  const ranks: StandardEmoji[][] = [[], [], [], [], []];
  for (const emoji of emojiData()?.emojis ?? []) ranks[rankOf(emoji, wanted)]?.push(emoji);
  return inTone(ranks.flat().slice(0, n));
}

/** As this person likes them. */
export function inTone(emoji: readonly StandardEmoji[]): FoundEmoji[] {
  const tone = skinTone();
  return emoji.map(({ emoji, skins, label }) => ({
    emoji: (tone !== 'none' && skins?.[tone]) || emoji,
    label,
  }));
}

/** The server's emoji whose names hold the query; those that begin with it come first. */
export function customHits(emoji: readonly CustomEmoji[], query: string): FoundEmoji[] {
  const wanted = query.toLowerCase().replace(/^:+|:+$/g, '');
  const hits = emoji.filter(({ name }) => name.includes(wanted));
  const begins = ({ name }: CustomEmoji) => name.startsWith(wanted);
  return [...hits.filter(begins), ...hits.filter((hit) => !begins(hit))].map(({ name }) => ({
    emoji: `:${name}:`,
    label: name,
  }));
}

function rankOf({ label, tags }: StandardEmoji, wanted: string) {
  const name = plain(label);
  if (name === wanted) return 0;
  if (name.startsWith(wanted)) return 1;
  if (name.split(' ').some((word) => word.startsWith(wanted))) return 2;
  if (tags.some((tag) => plain(tag) === wanted)) return 3;
  return tags.some((tag) => plain(tag).startsWith(wanted)) ? 4 : -1;
}

/** People write "thumbs_up" as well. */
const plain = (text: string) => plainLetters(text).replace(/[_:]+/g, ' ').trim();
