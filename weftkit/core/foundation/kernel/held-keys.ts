/**
 * A key presses once, however long it's held: neither its repeats nor its release press anything
 * else, wherever the focus has gone meanwhile.
 *
 * No component has to look after that. Repeats of Enter and Space that would press something come
 * with their default prevented, and those of a press that began elsewhere reach nobody at all. Only
 * in a text that was being written already do they go on writing.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';

const PRESSING_KEYS = ['Enter', ' '];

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
  const press = presses.get(key);
  if (!press || press.target !== target) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else if (!writes(target, key) && (press.event.defaultPrevented || isPressed(target))) {
    event.preventDefault();
  }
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
