/**
 * The parts of an instance: who holds one, and when one that nobody holds goes.
 *
 * Rendering asks for parts before their elements exist, and may throw the render away. So a part
 * stays only while somebody leases it: a subscription, or the binding to its element.
 */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { inDocumentOrder } from '#weftkit/core/foundation/kernel/order.ts';
import { select, selectedValues } from '#weftkit/core/foundation/kernel/selectors.ts';
import type { AnySlot, Part, PartView } from '#weftkit/core/foundation/kernel/slot.ts';
import { join, type KernelStore, type Skipped } from '#weftkit/core/foundation/kernel/store.ts';

export type Props = Record<string, unknown>;

/** What parts know of the instance they belong to. */
export interface Owner {
  readonly id: string;
  readonly name: string;
  readonly store: KernelStore;
  readonly slots: Readonly<Record<string, AnySlot>>;
  readonly parts: Map<string, KernelPart>;
  /** An element that tells whether the instance is still in the page. */
  anchor: HTMLElement | undefined;
  /** Reading it builds the operations of an instance that sleeps. */
  readonly api: object;
  wake(): void;
  /** Runs `work` as soon as the operations are there. Gives the way to call it off. */
  whenAwake(work: () => void): () => void;
}

export class KernelPart implements Part {
  readonly owner: Owner;
  readonly slot: string;
  readonly key: string;
  /** Where its instance keeps it. */
  readonly place: string;
  props: Props;
  el: HTMLElement | undefined;
  /** The id that the page's author gave the element. */
  own: string | undefined;
  leases = 0;
  propsListeners: Set<() => void> | undefined;
  /** Told from an earlier binding of the same element by its identity. */
  binding: object | undefined;
  /** The callback for its element, made when somebody first asks. */
  ref: ((element: HTMLElement | null) => void) | undefined;
  unbind: (() => void) | undefined;

  constructor(owner: Owner, slot: string, key: string, props: Props) {
    this.owner = owner;
    this.slot = slot;
    this.key = key;
    this.place = placeOf(slot, key);
    this.props = props;
  }

  get id() {
    return this.owner.id;
  }
  get store() {
    return this.owner.store;
  }
  get api() {
    return this.owner.api;
  }
  get definition() {
    return this.owner.slots[this.slot] ?? NOTHING;
  }
}

const NOTHING: AnySlot = {};
// One group for all parts that hear everything.
const NOTHING_SKIPPED: Skipped = {};

let released: KernelPart[] = [];

/** What tells a part from the others of its slot. */
export function keyOf({ id, value }: Props): string {
  return String(id ?? value ?? '');
}

const placeOf = (slot: string, key: string) => `${slot}:${key}`;

/** Finds or makes a part. One made while rendering goes again unless somebody leases it. */
export function findPart(owner: Owner, slot: string, props: Props, rendering: boolean) {
  const key = keyOf(props);
  const known = owner.parts.get(placeOf(slot, key));
  if (known) {
    // What is rendered counts only once it's shown, and then it's committed.
    if (!rendering) commit(known, props);
    return known;
  }
  const part = new KernelPart(owner, slot, key, props);
  owner.parts.set(part.place, part);
  if (rendering) giveUp(part);
  return part;
}

/** Holds a part. Gives the release. */
export function lease(part: KernelPart) {
  takePlace(part);
  part.leases++;
  let leased = true;
  return () => {
    if (!leased) return;
    leased = false;
    part.leases--;
    if (!part.leases) giveUp(part);
  };
}

/** Whether a mounted component shows the part. */
export const held = (part: PartView) => (part as KernelPart).leases > 0;

/** Puts the part last among its instance's, if its place is free or its own. */
export function moveToEnd(part: KernelPart) {
  const { place, owner } = part;
  const { parts } = owner;
  if ((parts.get(place) ?? part) !== part) return;
  parts.delete(place);
  parts.set(place, part);
}

/** Stores what the part was rendered with. */
export function commit(part: KernelPart, props: Props) {
  if (part.props === props) return;
  part.props = props;
  for (const listener of part.propsListeners ?? []) listener();
}

/** Keeps an element of the instance that is in the page: the first one may go while others stay. */
export function anchor({ owner, el }: KernelPart) {
  if (el && !owner.anchor?.isConnected) owner.anchor = el;
}

/** Hears whenever the part is rendered again. */
export function onProps(part: PartView, listener: () => void) {
  const known = part as KernelPart;
  known.propsListeners ??= new Set();
  return join(known.propsListeners, listener);
}

/** Hears the changes that can concern the part, and holds it meanwhile. */
export function subscribe(part: PartView, listener: () => void, props?: Props) {
  const known = part as KernelPart;
  const { store, definition } = known;
  const { selects } = definition;
  const leaves = [lease(known), store.subscribeSkipping(selects ?? NOTHING_SKIPPED, listener)];
  if (selects) {
    for (const [key, values] of selectedValues(selects, viewOf(known, props))) {
      for (const value of values) leaves.push(select(store, key, value, listener));
    }
  }
  return joinReleases(leaves);
}

/** Changes when the part is to be subscribed anew; empty where its slot narrows nothing. */
export function selectedKeys(part: KernelPart, props?: Props) {
  const { selects } = part.definition;
  if (!selects) return '';
  const selected = selectedValues(selects, viewOf(part, props));
  return selected.length
    ? JSON.stringify(selected.map(([key, values]) => [key, values.map(String)]))
    : '';
}

/** The parts of a slot whose elements are in the page, in the order of the document. */
export function elements<State extends object>(
  context: { parts(): Iterable<Part<State>> },
  slot: string,
) {
  const found: { el: HTMLElement; key: string; props: Props }[] = [];
  for (const part of context.parts()) {
    if (part.slot !== slot || !part.el?.isConnected) continue;
    found.push({ el: part.el, key: part.key, props: part.props });
  }
  return inDocumentOrder(found);
}

/** The part as a slot's functions see it, with the props that are being rendered. */
export const viewOf = (part: KernelPart, props: Props = part.props): PartView<object, Props> =>
  props === part.props ? part : new RenderedPart(part, props);

class RenderedPart implements PartView<object, Props> {
  readonly part: KernelPart;
  readonly props: Props;

  constructor(part: KernelPart, props: Props) {
    this.part = part;
    this.props = props;
  }
  get id() {
    return this.part.id;
  }
  get key() {
    return this.part.key;
  }
  get api() {
    return this.part.api;
  }
}

function takePlace(part: KernelPart) {
  const { parts } = part.owner;
  if (!parts.has(part.place)) parts.set(part.place, part);
}

/** One sweep for all: a page that renders a list gives up hundreds of parts at once. */
function giveUp(part: KernelPart) {
  if (released.push(part) === 1) queueMicrotask(sweep);
}

function sweep() {
  const parts = released;
  released = [];
  for (const part of parts) {
    const { parts: all } = part.owner;
    if (!part.leases && all.get(part.place) === part) all.delete(part.place);
  }
}
