import { replaceText } from '#common/texts/markdown/replace-text.ts';
import { element, type MarkdownElement, type TreeStep } from '#common/texts/markdown/tree.ts';
import { referenceFromHref } from '#common/texts/references.ts';

/** An emoji that a server brought along, written ":name:". */
export type CustomEmoji = { name: string; url: string };

export const CUSTOM_EMOJI = /:[a-z0-9_]{2,32}:/g;

/** `big` is for messages of nothing but emoji. */
export function remarkCustomEmoji(emoji: readonly CustomEmoji[], big: boolean): TreeStep {
  const urls = new Map(emoji.map(({ name, url }) => [`:${name}:`, url]));
  const picture = (token: string) => {
    const src = urls.get(token);
    return src === undefined
      ? undefined
      : element('img', {
          'data-emoji': '',
          className: `inline ${big ? 'size-[1em]' : 'size-[1.375em] align-[-0.3em]'}`,
          src,
          alt: token,
          title: token,
          draggable: false,
          decoding: 'async',
        });
  };
  return (tree) => {
    if (urls.size) replaceText(tree, CUSTOM_EMOJI, picture, showsAsWritten);
  };
}

/** The name of a reference is nothing but words. */
export const showsAsWritten = ({ tag, props }: MarkdownElement) =>
  tag === 'code' || (tag === 'a' && referenceFromHref(`${props.href}`) !== undefined);
