/** Pressing a component's buttons, as one does by their texts. */
import { isDisabledElement } from '#weftkit/core/foundation/forms/disabled.ts';
import {
  buttonsOf,
  ownButton,
  soleTrigger,
  textOrName,
  triggersOf,
} from '#weftkit/core/page/agent/buttons.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { frameTurn } from '#weftkit/core/page/agent/frames.ts';
import { setOpen } from '#weftkit/core/page/agent/list-items.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';
import { opens } from '#weftkit/core/page/agent/operations.ts';
import { fold, hasWords, wordsOf } from '#weftkit/core/page/agent/words.ts';
import { bound } from '#weftkit/core/page/observe/registry.ts';

/**
 * Finds the button that a step names by its text, opening a closed component when the button isn't
 * among what is bound now. findButton first looks without touching anything, then asks for
 * approval, opens, and looks again turn by turn. If nothing turns up or a match throws, it closes
 * the component before the error leaves; on success the component stays open, which the result
 * tells. The helpers read only the parts they are given, so each look after opening needs a fresh
 * list from bound.
 */
export type Pressable = {
  readonly element: HTMLElement;
  readonly text: string;
  /** The component was opened to find it. */
  readonly opened: boolean;
};

/**
 * Bounds both waits, for a button after opening and for the new elements to go after closing, at
 * 60 turns each.
 */
const FRAMES = 60;

/** Opens a closed component to look inside, once `approveOpening` has resolved. */
export async function findButton(
  found: Found,
  text: string | undefined,
  approveOpening: () => Promise<unknown>,
): Promise<Pressable> {
  const { entry, instance } = found;
  const isClosed = () => instance.get().open === false;
  const asPressable = (element: HTMLElement, opened = false): Pressable => {
    if (!isDisabledElement(element)) return { element, text: textOrName(element), opened };
    throw new StepError(`"${textOrName(element)}" in ${entry.ref} is disabled now.`);
  };

  const now = matching(found, text);
  if (now) return asPressable(now);

  // Without a text nothing is opened, as there would be no name to look for inside.
  if (text !== undefined && opens(entry, instance) && isClosed()) {
    await approveOpening();
    setOpen(found, true);
    try {
      for (let frame = 0; frame < FRAMES; frame++) {
        await frameTurn();
        const inside = matching({ ...found, parts: bound(instance) }, text);
        if (inside) return asPressable(inside, true);
      }
    } catch (error) {
      // An ambiguous text or a disabled match throws in the loop, and the component mustn't stay
      // open after it.
      await close(found);
      throw error;
    }
    // Read before closing, because the error lists the buttons inside, which may go with the
    // closing.
    const offered = buttonsIn({ ...found, parts: bound(instance) });
    await close(found);
    throw noButton(found, text, offered);
  }
  throw noButton(found, text, buttonsIn(found));
}

/** Closes what was opened for a press that never came, and waits until it's gone. */
export async function close(found: Found) {
  // findButton passes the parts from before the opening, so whatever is bound beyond them came
  // with it. After 60 turns the wait ends without an error.
  const before = new Set(found.parts.map(({ el }) => el));
  setOpen(found, false);
  for (let frame = 0; frame < FRAMES; frame++) {
    await frameTurn();
    if (bound(found.instance).every(({ el }) => before.has(el))) return;
  }
}

function buttonsIn({ instance, parts }: Found): HTMLElement[] {
  const own = ownButton(parts);
  const triggers = instance.get().open === true ? [] : triggersOf(parts);
  // The Set keeps an element that comes from two of the lists from counting twice, which matching
  // would take for an ambiguous text.
  return [...new Set([...(own ? [own] : []), ...buttonsOf(parts), ...triggers])];
}

function matching(found: Found, text: string | undefined): HTMLElement | undefined {
  const { entry, instance, parts } = found;
  if (text === undefined) {
    return ownButton(parts) ?? (opens(entry, instance) ? soleTrigger(parts) : undefined);
  }
  const needle = fold(text.trim());
  const words = wordsOf(text);
  const buttons = buttonsIn(found).map((element) => ({ element, text: textOrName(element) }));
  // An exact text wins: with buttons "Delete" and "Delete all", "Delete" picks the first, though
  // hasWords accepts both.
  const exact = buttons.filter((button) => fold(button.text) === needle);
  const named = exact.length ? exact : buttons.filter((button) => hasWords(button.text, words));
  if (named.length < 2) return named[0]?.element;
  throw new StepError(
    `"${text}" names ${named.length} buttons in ${entry.ref}. Use the whole text of one.`,
  );
}

function noButton({ entry }: Found, text: string | undefined, buttons: readonly HTMLElement[]) {
  const offered = buttons.map(textOrName).join(', ') || 'none';
  return new StepError(`No button "${text ?? ''}" in ${entry.ref}. Buttons: ${offered}.`);
}
