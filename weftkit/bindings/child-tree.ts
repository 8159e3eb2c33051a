/**
 * What can be told of children before they are rendered.
 *
 * Only elements that somebody wrote are seen, not what components will make of them.
 */
import { isValidElement, type ReactElement, type ReactNode } from 'react';
import { collapseSpaces } from '#common/texts/spaces.ts';

type AnyElement = ReactElement<Readonly<Record<string, unknown>>>;

/** The operations of a list that remembers labels for options which aren't rendered. */
type LabelLearner = {
  keyOf(value: unknown): string;
  /** `find` gives value and label for those of the keys that it knows. */
  learnLabels(find: (keys: ReadonlySet<string>) => Iterable<readonly [unknown, string]>): unknown;
};

const unlabelled = new WeakSet<object>();

/** Marks a component whose text never belongs to the label of the item around it. */
export function leaveOutOfLabels<Component extends object>(component: Component): Component {
  unlabelled.add(component);
  return component;
}

export function hasChild(children: ReactNode, type: unknown): boolean {
  for (const element of elementsIn(children)) if (element.type === type) return true;
  return false;
}

/** Tells a list the labels of its chosen options, so that they show before the list ever opens. */
export function learnChildLabels(
  list: LabelLearner,
  children: ReactNode,
  skip: ReadonlySet<unknown> = new Set(),
) {
  list.learnLabels(function* (keys) {
    for (const { props } of elementsIn(children)) {
      const { value, label } = props;
      if (value === undefined || value === null || !keys.has(list.keyOf(value))) continue;
      const text = typeof label === 'string' ? label : textIn(childrenOf(props), skip);
      if (text) yield [value, collapseSpaces(text)];
    }
  });
}

function* elementsIn(children: ReactNode): Generator<AnyElement> {
  for (const node of nodesIn(children)) {
    if (!isElement(node)) continue;
    yield node;
    yield* elementsIn(childrenOf(node.props));
  }
}

function textIn(children: ReactNode, skip: ReadonlySet<unknown>): string {
  let text = '';
  for (const node of nodesIn(children)) {
    if (typeof node === 'string' || typeof node === 'number') text += node;
    if (!isElement(node) || skip.has(node.type) || String(node.props['aria-hidden']) === 'true') {
      continue;
    }
    const { type } = node;
    if (typeof type === 'string' || !unlabelled.has(type))
      text += textIn(childrenOf(node.props), skip);
  }
  return text;
}

/** The children one by one, out of all lists. */
function* nodesIn(children: ReactNode): Generator<ReactNode> {
  if (typeof children === 'object' && children && Symbol.iterator in children) {
    for (const child of children) yield* nodesIn(child);
  } else {
    yield children;
  }
}

const isElement = (node: ReactNode): node is AnyElement => isValidElement(node);

/** A function in their place tells nothing yet. */
const childrenOf = (props: AnyElement['props']) => props.children as ReactNode;
