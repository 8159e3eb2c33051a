import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';
import { type MarkdownElement, shows } from '#common/texts/markdown/tree.ts';
import { keepOpenable } from '#storybook/src/lib/message-text/addresses.ts';
import {
  type CustomEmoji,
  remarkCustomEmoji,
} from '#storybook/src/lib/message-text/custom-emoji.ts';
import { highlightCode, keepFirstLine } from '#storybook/src/lib/message-text/highlight-code.ts';
import { markEmoji } from '#storybook/src/lib/message-text/mark-emoji.ts';
import { remarkMentions } from '#storybook/src/lib/message-text/mentions.ts';
import { onlyEmoji } from '#storybook/src/lib/message-text/only-emoji.ts';
import { tameWords } from '#storybook/src/lib/message-text/tame-words.ts';

export type MessageTextOptions = {
  /** Finds the names of the room's people; see `remarkMentions`. */
  mention?: RegExp;
  emoji?: readonly CustomEmoji[];
  /** Its emoji show larger; where not given, when there is nothing else. */
  big?: boolean;
  /** Emoji within words are marked as such. */
  marked?: boolean;
  /** Somebody is still writing this text. */
  unfinished?: boolean;
};

/** What a message shows; nothing for a text that can only be shown as it stands. */
export function messageTree(
  text: string,
  {
    mention,
    emoji = [],
    big = onlyEmoji(text, emoji),
    marked,
    unfinished,
  }: MessageTextOptions = {},
): MarkdownElement | undefined {
  const tree = parseMessage(text, unfinished);
  if (!tree) return;
  keepFirstLine()(tree);
  // "#", ">" or "-" alone is what somebody said, and no empty heading, quote or list.
  if (!unfinished && text.trim() && !shows(tree)) return;
  const steps = [
    remarkMentions(mention),
    // Before the server's emoji come in, whose pictures may be anywhere.
    keepOpenable(),
    remarkCustomEmoji(emoji, big),
    tameWords(),
    ...(marked && !big ? [markEmoji()] : []),
    // Code that grows would be coloured again for each letter.
    ...(unfinished ? [] : [highlightCode()]),
  ];
  for (const step of steps) step(tree);
  return tree;
}
