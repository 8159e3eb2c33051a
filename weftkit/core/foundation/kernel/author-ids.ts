/**
 * Ids that the page's author gives to the kit's elements.
 *
 * The parts of a component name each other by the ids that the kit makes. Where an author chose
 * another one, every such reference has to follow, also when the id changes later.
 */
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { type KernelPart, type Owner, viewOf } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

const REFERENCES = [
  'aria-activedescendant',
  'aria-controls',
  'aria-describedby',
  'aria-details',
  'aria-errormessage',
  'aria-flowto',
  'aria-labelledby',
  'aria-owns',
  'for',
  'headers',
];

type Aliases = {
  /** Made id to the author's. */
  table: ReadonlyMap<string, string>;
  /** The store's render count that the table was made at: a part's made id may come and go. */
  renders: number;
  /** The table as the parts know it. */
  told: string;
};

/** Only for instances that ever had an author's id. */
const aliases = new WeakMap<Owner, Aliases>();

type WatchedRoot = { readonly parts: Set<KernelPart>; readonly observer: MutationObserver };
const roots = new Map<Node, WatchedRoot>();

/** Names the author's ids wherever the attributes name the kit's. */
export function aliasReferences(owner: Owner, attributes: Attributes): Attributes {
  const known = aliases.get(owner);
  if (!known) return attributes;
  if (known.renders !== owner.store.renders()) {
    known.renders = owner.store.renders();
    known.table = readTable(owner);
  }
  if (!known.table.size) return attributes;
  const aliased: Record<string, string | undefined> = { ...attributes };
  for (const name of REFERENCES) {
    aliased[name] &&= aliased[name]
      .split(' ')
      .map((id) => known.table.get(id) ?? id)
      .join(' ');
  }
  return aliased;
}

/** Follows the id of a bound element. Gives the release, for when the element has left the part. */
export function followOwnId(part: KernelPart, element: HTMLElement) {
  const { owner } = part;
  const id = element.getAttribute('id');
  if (id && !id.startsWith(owner.id)) afterBind(() => readOwnId(part));
  const unwatch = watchId(part, element);
  return () => {
    unwatch();
    if (part.own !== undefined) afterBind(() => readOwnId(part));
  };
}

function readOwnId(part: KernelPart) {
  const id = part.el?.getAttribute('id') ?? undefined;
  takeOwnId(part, id === madeId(part) ? undefined : id);
}

/** Takes an id as the author's; a render knows it before there is an element to read it from. */
export function takeOwnId(part: KernelPart, id: string | undefined) {
  if (part.own === id) return;
  part.own = id;
  const { owner } = part;
  const known = aliases.get(owner) ?? { table: new Map(), renders: -1, told: '[]' };
  known.renders = -1;
  aliases.set(owner, known);
  afterBind(() => {
    const told = JSON.stringify([...readTable(owner)]);
    if (known.told === told) return;
    known.told = told;
    owner.store.touch();
  });
}

function readTable(owner: Owner) {
  const table = new Map<string, string>();
  for (const part of owner.parts.values()) {
    const made = part.own && madeId(part);
    if (made && part.own) table.set(made, part.own);
  }
  return table;
}

/** The id that the kit would give the part if its author gave none. */
function madeId(part: KernelPart) {
  const { id: _given, ...props } = part.props;
  return part.definition.attrs?.(part.store.get(), viewOf(part, props))?.id;
}

/** One observer for each tree: most elements never change their id. */
function watchId(part: KernelPart, element: HTMLElement) {
  const root = element.getRootNode();
  const watched = roots.get(root) ?? watchRoot(root);
  watched.parts.add(part);
  return () => {
    watched.parts.delete(part);
    if (watched.parts.size || roots.get(root) !== watched) return;
    watched.observer.disconnect();
    roots.delete(root);
  };
}

function watchRoot(root: Node): WatchedRoot {
  const parts = new Set<KernelPart>();
  const observer = new MutationObserver((changes) => {
    const changed = new Set<Node | undefined>(changes.map(({ target }) => target));
    for (const part of parts) if (changed.has(part.el)) readOwnId(part);
  });
  observer.observe(root, { subtree: true, attributeFilter: ['id'] });
  const watched = { parts, observer };
  roots.set(root, watched);
  return watched;
}
