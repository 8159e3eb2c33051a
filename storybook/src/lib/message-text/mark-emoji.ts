import { replaceText } from '#common/texts/markdown/replace-text.ts';
import { element, type TreeStep } from '#common/texts/markdown/tree.ts';
import { showsAsWritten } from '#storybook/src/lib/message-text/custom-emoji.ts';
import { ANY_EMOJI } from '#storybook/src/lib/message-text/only-emoji.ts';

/** Also signs that only emoji fonts have. Those in the others are for texts. */
const EMOJI = new RegExp(String.raw`${ANY_EMOJI.source}|[\p{Emoji}--[#*0-9©®™]]`, 'gv');

/**
 * Where the system gives the colours, it draws an emoji as a plain sign unless the page asks for more, and
 * whoever asks for a whole text gets its figures as emoji too.
 */
export const markEmoji = (): TreeStep => (tree) =>
  replaceText(
    tree,
    EMOJI,
    (found) => element('span', { 'data-slot': 'emoji' }, [found]),
    showsAsWritten,
  );
