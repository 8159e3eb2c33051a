/** Joins a part to the element that shows it: its events, its live attributes and its behaviour. */
import { followOwnId } from '#weftkit/core/foundation/kernel/author-ids.ts';
import { isComposing, on } from '#weftkit/core/foundation/kernel/events.ts';
import { trackInput } from '#weftkit/core/foundation/kernel/modality.ts';
import { inOwnLayer } from '#weftkit/core/foundation/kernel/own-layer.ts';
import {
  anchor,
  type KernelPart,
  lease,
  moveToEnd,
} from '#weftkit/core/foundation/kernel/parts.ts';
import type { AnySlot, BoundPart } from '#weftkit/core/foundation/kernel/slot.ts';
import { enforceHidden } from '#weftkit/core/foundation/kernel/styles.ts';
import { attachDirect, attachLive } from '#weftkit/core/foundation/kernel/write-attributes.ts';

/** Who renders the element, and which events it hears in its own way. */
export type Host =
  { readonly by: 'core' } | { readonly by: 'framework'; readonly attaches: ReadonlySet<string> };

type Bound = BoundPart<Record<string, unknown>, unknown, Record<string, unknown>>;

/**
 * Lets the slot hear an event of its own layer, unless it was dealt with before or writes an unfinished
 * word.
 */
export function hear(part: KernelPart, type: string, event: Event) {
  if (event.defaultPrevented || ('key' in event && isComposing(event as KeyboardEvent))) return;
  if (!part.el || !inOwnLayer(part.el, event)) return;
  part.owner.wake();
  const { on: handlers, press } = part.definition;
  const handler: ((event: never, part: Bound) => void) | undefined = handlers?.[type as 'click'];
  if (handler) handler(event as never, part as Bound);
  else if (type === 'click') press?.(part as Bound, event as PointerEvent);
}

const types = new WeakMap<AnySlot, readonly string[]>();

/** The types of the events that a slot hears. */
export function heardTypes(slot: AnySlot): readonly string[] {
  let heard = types.get(slot);
  if (!heard) {
    const own = Object.keys(slot.on ?? {});
    heard = slot.press && !own.includes('click') ? [...own, 'click'] : own;
    types.set(slot, heard);
  }
  return heard;
}

/** Binds an element. Gives the unbind. */
export function bind(part: KernelPart, element: HTMLElement, host: Host) {
  const { definition: slot, owner } = part;
  if (!part.el) moveToEnd(part);
  part.el = element;
  anchor(part);
  const bound = part as Bound;
  const cleanups: unknown[] = [lease(part)];
  part.binding = cleanups;
  enforceHidden(element.ownerDocument);
  trackInput();

  for (const type of heardTypes(slot)) {
    if (host.by === 'framework' && host.attaches.has(type)) continue;
    cleanups.push(on(element, type as 'click', (event) => hear(part, type, event)));
  }
  if (slot.live) cleanups.push(attachLive(part, element));
  if (slot.direct && host.by === 'framework') {
    cleanups.push(attachDirect(part, element, slot.direct));
  }
  if (slot.asleep) cleanups.push(slot.asleep(element, bound));
  if (slot.bind) {
    let cleanup: unknown;
    const callOff = owner.whenAwake(() => {
      cleanup = slot.bind?.(element, bound);
    });
    cleanups.push(callOff, () => run(cleanup));
  }
  if (slot.attrs) cleanups.push(followOwnId(part, element));

  return () => {
    for (const cleanup of cleanups.splice(0)) run(cleanup);
    if (part.binding === cleanups) part.el = undefined;
  };
}

/**
 * The part's one callback for an element that comes or goes. Frameworks often take an element away
 * only to give it back at once, so it stays bound until the task ends.
 */
export function ref(part: KernelPart, host: Host) {
  if (!part.ref) {
    let wanted: HTMLElement | null = null;
    part.ref = (element) => {
      wanted = element;
      if (element) settle(part, element, host);
      else if (part.unbind) queueMicrotask(() => settle(part, wanted, host));
    };
  }
  return part.ref;
}

/** Takes the element away at once. */
export function unbind(part: KernelPart) {
  part.unbind?.();
  part.unbind = undefined;
}

function settle(part: KernelPart, element: HTMLElement | null, host: Host) {
  if (part.unbind && part.el === element) return;
  unbind(part);
  if (element) part.unbind = bind(part, element, host);
}

function run(cleanup: unknown) {
  if (typeof cleanup === 'function') cleanup();
}
