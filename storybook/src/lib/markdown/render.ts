import { createElement, type ElementType, Fragment, type ReactNode } from 'react';
import type { MarkdownNode } from '#storybook/src/lib/markdown/tree.ts';

/** What shows each element, by its tag; the others show as they are. */
export type ElementMap = Partial<Record<string, ElementType>>;

export function renderTree(node: MarkdownNode, elements: ElementMap = {}): ReactNode {
  if (typeof node === 'string') return node;
  const { tag, props, children } = node;
  const type = elements[tag] || tag || Fragment;
  return createElement(type, props, ...children.map((child) => renderTree(child, elements)));
}
