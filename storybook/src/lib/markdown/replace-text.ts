import type { MarkdownElement, MarkdownNode } from '#storybook/src/lib/markdown/tree.ts';

/**
 * Puts elements in the place of what a global pattern finds in the texts of a tree.
 *
 * What `replace` gives nothing for stays text, and elements with a tag in `closed` stay untouched.
 */
export function replaceText(
  parent: MarkdownElement,
  pattern: RegExp,
  replace: (found: string) => MarkdownElement | undefined,
  closed: string[],
) {
  parent.children = parent.children.flatMap((child) => {
    if (typeof child === 'string') return split(child, pattern, replace);
    if (!closed.includes(child.tag)) replaceText(child, pattern, replace, closed);
    return child;
  });
}

function split(
  text: string,
  pattern: RegExp,
  replace: (found: string) => MarkdownElement | undefined,
): MarkdownNode[] {
  const pieces: MarkdownNode[] = [];
  let last = 0;
  for (const match of text.matchAll(pattern)) {
    const made = replace(match[0]);
    if (!made) continue;
    if (match.index > last) pieces.push(text.slice(last, match.index));
    pieces.push(made);
    last = match.index + match[0].length;
  }
  if (last < text.length) pieces.push(text.slice(last));
  return pieces;
}
