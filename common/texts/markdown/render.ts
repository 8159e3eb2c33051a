import { createElement, type ElementType, Fragment, type ReactNode } from 'react';
import type { MarkdownElement, MarkdownNode } from '#common/texts/markdown/tree.ts';

/** What shows each element, by its tag; the others show as they are. */
export type ElementMap = Partial<Record<string, ElementType>>;

const PLAIN: ElementMap = {};

/** React passes over what it is given again. */
const drawn = new WeakMap<MarkdownElement, { elements: ElementMap; shown: ReactNode }>();

/** Those in the map also learn their `place` in the tree, by which they can be told apart. */
export function renderTree(node: MarkdownNode, elements = PLAIN, place = '0'): ReactNode {
  if (typeof node === 'string') return node;
  const before = node.finished && drawn.get(node);
  if (before?.elements === elements) return before.shown;
  const { tag, props, children, finished } = node;
  const component = elements[tag];
  const shown = createElement(
    component || tag || Fragment,
    component ? { ...props, place } : props,
    ...children.map((child, index) => renderTree(child, elements, `${place}.${index}`)),
  );
  if (finished) drawn.set(node, { elements, shown });
  return shown;
}
