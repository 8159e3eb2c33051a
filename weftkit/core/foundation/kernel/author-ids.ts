/**
 * Ids that the page's author gives to the kit's elements.
 *
 * The parts of a component name each other by the ids that the kit makes. Where an author chose
 * another one, every such reference has to follow, also when the id changes later.
 */
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { onIdChange } from '#weftkit/core/foundation/kernel/id-changes.ts';
import { type KernelPart, type Owner, viewOf } from '#weftkit/core/foundation/kernel/parts.ts';
import type { AnySlot, Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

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

/** Whether parts of a slot name themselves; only then can others name them, and an own id matters. */
const named = new WeakMap<AnySlot, boolean>();

/** Notes the slots whose elements get an id from the kit, also one that comes and goes. */
export function noteNamed(slot: AnySlot, attributes: object) {
  const isNamed = 'id' in attributes;
  if (isNamed ? !named.get(slot) : !named.has(slot)) named.set(slot, isNamed);
}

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
  const { owner, definition } = part;
  if (named.get(definition) === false) return undefined;
  const id = element.getAttribute('id');
  if (id && !id.startsWith(owner.id)) afterBind(() => readOwnId(part));
  const unwatch = onIdChange(element, () => readOwnId(part));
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
  if (part.own === id || named.get(part.definition) === false) return;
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
