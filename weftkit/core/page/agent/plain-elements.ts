/**
 * What people press and write in that is no component of the kit: the rows of a long list have plain
 * buttons, since each component takes its time. Once somebody looks at the page, they count as components.
 */
import {
  syncText,
  textFieldApi,
  textOptions,
  textState,
} from '#weftkit/core/foundation/forms/text-field.ts';
import { bind } from '#weftkit/core/foundation/kernel/bind.ts';
import type { PrimitiveInstance } from '#weftkit/core/foundation/kernel/definition.ts';
import type { KernelPart } from '#weftkit/core/foundation/kernel/parts.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';
import { isShown } from '#weftkit/core/page/agent/buttons.ts';
import { isOffLimits } from '#weftkit/core/page/agent/guard.ts';
import type { Work } from '#weftkit/core/page/agent/slices.ts';
import { bound, entries } from '#weftkit/core/page/observe/registry.ts';

const button = definePrimitive({ name: 'button', slots: (slot) => ({ root: slot({}) }) });

const field = definePrimitive({
  name: 'input',
  options: textOptions,
  state: textState,
  sync: syncText,
  live: ['value'],
  api: textFieldApi,
  agent: { actions: ['setValue', 'clear'] },
  slots: (slot) => ({
    root: slot({ bind: (element: TextField, { api }) => api.internal.bind(element) }),
  }),
});

const PLAIN = 'a[href], button, [role=button], input, textarea';
/** What lies there belongs to a whole that has a name, and may be a thousand. */
const IN_A_WHOLE = '[role=grid], [role=listbox], [role=menu]';
const HOST = { by: 'framework', attaches: new Set<string>() } as const;

type Adopted = { readonly instance: PrimitiveInstance; readonly leave: () => void };

const adopted = new Map<Element, Adopted>();
const plain = new WeakSet<object>();
let count = 0;

/** Whether it's only there for want of a component. */
export const isPlain = (instance: object) => plain.has(instance);

/** Enters what shows by now, and lets go of what has left. */
export function* adoptPlain(): Work<void> {
  for (const [element, { leave }] of adopted) {
    if (element.isConnected) continue;
    adopted.delete(element);
    leave();
  }
  const known = new Set<Element>();
  for (const { instance } of [...entries.values()]) {
    const held = instance.deref();
    for (const { el } of held ? bound(held) : []) known.add(el);
    yield;
  }
  for (const element of document.querySelectorAll<HTMLElement>(PLAIN)) {
    const isField = element.matches('input, textarea');
    if (known.has(element) || (isField && !isTypingIn(element))) continue;
    if (element.closest(IN_A_WHOLE) || !isShown(element) || isOffLimits([element])) continue;
    adopt(element, isField);
    yield;
  }
}

function adopt(element: HTMLElement, isField: boolean) {
  const id = `weftkit-plain-${++count}`;
  const instance = (isField ? field({ id }) : button({ id })) as unknown as PrimitiveInstance;
  const unbind = bind(instance.part('root') as unknown as KernelPart, element, HOST);
  plain.add(instance);
  adopted.set(element, {
    instance,
    leave() {
      unbind();
      instance.destroy();
    },
  });
}
