import type { MarkdownElement } from '#common/texts/markdown/tree.ts';
import { replaceMatches } from '#common/texts/replace-matches.ts';

/**
 * Puts elements in the place of what a global pattern finds in the texts of a tree.
 *
 * What `replace` gives nothing for stays text, and elements that are `closed` stay untouched.
 */
export function replaceText(
  parent: MarkdownElement,
  pattern: RegExp,
  replace: (found: string) => MarkdownElement | undefined,
  closed: (element: MarkdownElement) => boolean,
) {
  parent.children = parent.children.flatMap((child) => {
    if (typeof child === 'string') {
      return replaceMatches(child, pattern, ([found]) => replace(found));
    }
    if (!closed(child)) replaceText(child, pattern, replace, closed);
    return child;
  });
}
