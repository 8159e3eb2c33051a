/**
 * A key presses once, however long it's held: neither its repeats nor its release press anything
 * else, wherever the focus has gone meanwhile.
 *
 * So nobody has to look after that: of the repeats of Enter and Space, pages hear only those that go on
 * writing a text, or scrolling. They hear none of Escape, which would close one thing after the other.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';

const PRESSING_KEYS = ['Enter', ' ', 'Escape'];

/** What the browser itself clicks for a key, or for Enter in a field of a form. */
const PRESSED_BY_KEY = 'button, a[href], summary, input';

/** The first event of each key that may still be down. */
const presses = new Map<string, { readonly event: KeyboardEvent; readonly target: unknown }>();

export function watchHeldKeys(doc: Document) {
  on(doc, 'keydown', hearDown, true);
  on(doc, 'keyup', hearUp, true);
}

function hearDown(event: KeyboardEvent) {
  const { key, repeat } = event;
  if (!PRESSING_KEYS.includes(key)) return;
  const target = event.composedPath()[0];
  if (!repeat) {
    presses.set(key, { event, target });
    return;
  }
  if (goesOn(target, key)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Whether a key that stays down does nothing but what it did at first, and may do that again. */
function goesOn(target: EventTarget | undefined, key: string) {
  const press = presses.get(key);
  if (key === 'Escape' || !press || press.target !== target) return false;
  // Editors write by themselves. Elsewhere somebody made something else of the key.
  if (press.event.defaultPrevented)
    return target instanceof HTMLElement && target.isContentEditable;
  return writes(target, key) || !isPressed(target);
}

function hearUp(event: KeyboardEvent) {
  if (!PRESSING_KEYS.includes(event.key)) return;
  if (presses.get(event.key)?.target !== event.composedPath()[0]) event.preventDefault();
  presses.delete(event.key);
}

/** In a field of one line, Enter writes nothing. */
const writes = (target: EventTarget | undefined, key: string) =>
  isTypingIn(target) && !(key === 'Enter' && target instanceof HTMLInputElement);

const isPressed = (target: EventTarget | undefined) =>
  target instanceof Element && target.matches(PRESSED_BY_KEY);
