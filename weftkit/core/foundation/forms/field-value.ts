/**
 * The text of a native field, whoever writes it.
 *
 * Scripts that assign `value` fire no event, so the property itself has to tell.
 */
import { onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;
type Cause = 'write' | 'input' | 'reset';
type Watched = { readonly listeners: Set<(cause: Cause) => void>; release: () => void };

const watched = new WeakMap<Field, Watched>();
/** Fields that a script is assigning to just now. */
const writing = new Set<Field>();

export function watchValue(field: Field, listener: (cause: Cause) => void) {
  const known = watched.get(field);
  const listeners = known?.listeners ?? new Set();
  // Others may have taken the property back meanwhile.
  if (!known || !Object.hasOwn(field, 'value')) {
    known?.release();
    watched.set(field, { listeners, release: intercept(field, listeners) });
  }
  const leave = join(listeners, listener);
  return () => {
    leave();
    if (listeners.size) return;
    watched.get(field)?.release();
    watched.delete(field);
  };
}

/** Writes a field; `asUser` so that the page takes it for typing. */
export function writeValue(field: Field, value: string, { asUser = false } = {}) {
  if (asUser && !writing.has(field)) {
    accessorOf(Object.getPrototypeOf(field))?.set?.call(field, value);
    field.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  } else if (field.value !== value) {
    field.value = value;
  }
}

function intercept(field: Field, listeners: ReadonlySet<(cause: Cause) => void>) {
  const own = Object.getOwnPropertyDescriptor(field, 'value');
  const wrapped = own ?? accessorOf(field);
  const tell = (cause: Cause) => {
    for (const listener of listeners) listener(cause);
  };
  const set = (value: string) => {
    const outermost = !writing.has(field);
    writing.add(field);
    try {
      wrapped?.set?.call(field, value);
      tell('write');
    } finally {
      if (outermost) writing.delete(field);
    }
  };
  Object.defineProperty(field, 'value', {
    configurable: true,
    enumerable: wrapped?.enumerable,
    get: () => wrapped?.get?.call(field),
    set,
  });
  const releases = [on(field, 'input', () => tell('input')), onReset(field, () => tell('reset'))];

  return () => {
    for (const release of releases) release();
    // Whoever wrapped the property later still needs what they wrapped.
    if (Object.getOwnPropertyDescriptor(field, 'value')?.set !== set) return;
    if (own) Object.defineProperty(field, 'value', own);
    else Reflect.deleteProperty(field, 'value');
  };
}

/** The property as the element's class defines it. */
function accessorOf(element: object): PropertyDescriptor | undefined {
  for (let holder = element; holder; holder = Object.getPrototypeOf(holder)) {
    const accessor = Object.getOwnPropertyDescriptor(holder, 'value');
    if (accessor) return accessor;
  }
  return undefined;
}
