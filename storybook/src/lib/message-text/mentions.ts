import { replaceText } from '#common/texts/markdown/replace-text.ts';
import { element, type TreeStep } from '#common/texts/markdown/tree.ts';

/**
 * Makes a "span" with `data-mention` of every name that the room's global pattern finds.
 *
 * Code and the labels of links are left alone.
 */
export function remarkMentions(mention?: RegExp): TreeStep {
  const pill = (written: string) =>
    element('span', { 'data-mention': written.slice(1) }, [written]);
  return (tree) => {
    if (mention) replaceText(tree, mention, pill, ({ tag }) => tag === 'a' || tag === 'code');
  };
}
