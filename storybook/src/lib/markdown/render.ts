import { createElement, type ElementType, Fragment, type ReactNode } from 'react';
import type { MarkdownNode } from '#storybook/src/lib/markdown/tree.ts';

/** What shows each element, by its tag; the others show as they are. */
export type ElementMap = Partial<Record<string, ElementType>>;

/** Those in the map also learn their `place` in the tree, by which they can be told apart. */
export function renderTree(node: MarkdownNode, elements: ElementMap = {}, place = '0'): ReactNode {
  if (typeof node === 'string') return node;
  const { tag, props, children } = node;
  const shown = elements[tag];
  return createElement(
    shown || tag || Fragment,
    shown ? { ...props, place } : props,
    ...children.map((child, index) => renderTree(child, elements, `${place}.${index}`)),
  );
}
