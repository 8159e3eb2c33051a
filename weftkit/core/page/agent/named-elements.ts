/**
 * Whatever people can press, found by the name that it shows: a button in a toolbar, an item of an open
 * menu, a cell of a picker. Many of these are parts of a component, and have no ref of their own.
 */
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { findLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { isShown, ownButton, soleTrigger, textOrName } from '#weftkit/core/page/agent/buttons.ts';
import { describe, type Found } from '#weftkit/core/page/agent/describe.ts';
import { isOffLimits } from '#weftkit/core/page/agent/guard.ts';
import { severalNamed } from '#weftkit/core/page/agent/lookup.ts';
import type { Work } from '#weftkit/core/page/agent/slices.ts';
import { fold, hasWords, wordsOf } from '#weftkit/core/page/agent/words.ts';
import { nameOf, placesOf } from '#weftkit/core/page/observe/labels.ts';

export type Named = { readonly found: Found; readonly element: HTMLElement };

const PRESSED = [
  'a[href], button, summary, input:not([type=range], [type=file])',
  ...['button', 'checkbox', 'gridcell', 'link', 'option', 'radio', 'switch', 'tab', 'treeitem'].map(
    (role) => `[role=${role}]`,
  ),
  '[role^=menuitem]',
].join();

type Wanted = {
  readonly name: string;
  /** The name of something around it. */
  readonly place?: string | undefined;
  /** Whether a few words of its name will do. */
  readonly loosely?: boolean;
};

/** The one element of that name. Who names what lies on top and beneath it means what lies on top. */
export function* findNamed(page: readonly Found[], wanted: Wanted): Work<Named | undefined> {
  const all = yield* allNamed(page, wanted);
  const topmost = Math.max(...all.map(layerOf));
  const meant = all.filter((one) => layerOf(one) === topmost);
  if (meant.length < 2) return meant[0];
  const isPart = ({ found, element }: Named) => pressedByRef(found) !== element;
  throw severalNamed(
    wanted.name,
    meant.map((one) => ({ ...one, isPart: isPart(one) })),
  );
}

/** Those that the name fits best, alike. */
export function* allNamed(
  page: readonly Found[],
  { name, place, loosely = false }: Wanted,
): Work<Named[]> {
  const byRank: Named[][] = [];
  for (const element of document.querySelectorAll<HTMLElement>(PRESSED)) {
    yield;
    if (!isPressed(element)) continue;
    const rank = rankOf(element, name);
    if (rank < 0 || (rank === LOOSE && !loosely)) continue;
    if (place !== undefined && !isIn(element, place)) continue;
    const found = ownerOf(page, element);
    if (found) byRank[rank] = [...(byRank[rank] ?? []), { found, element }];
  }
  return byRank.find((named) => named !== undefined) ?? [];
}

const LOOSE = 3;

/** How well a name fits, the best being 0: just so, as its text, but for signs, by some words; -1 if not. */
function rankOf(element: Element, name: string) {
  const own = nameOf(element);
  if (fold(own) === fold(name.trim())) return 0;
  // What a list shows is its value, and no name of it.
  const text = element.role === 'combobox' ? '' : textOrName(element);
  if (text && fold(text) === fold(name.trim())) return 1;
  const words = wordsOf(name);
  if (!hasWords(own, words)) return -1;
  return wordsOf(own) === words ? 2 : LOOSE;
}

const layerOf = ({ element }: Named) => findLayer(element)?.order ?? 0;

const isIn = (element: Element, place: string) =>
  placesOf(element).some((around) => fold(around) === fold(place.trim()));

const pressedByRef = (found: Found) =>
  describe(found).actions.includes('press')
    ? (ownButton(found.parts) ?? soleTrigger(found.parts))
    : pressedPart(found);

/** What a press of a component means that offers no buttons, such as a switch. */
export function pressedPart({ parts }: Found): HTMLElement | undefined {
  const elements = new Set(parts.map(({ el }) => el).filter(isPressed));
  return elements.size === 1 ? [...elements][0] : undefined;
}

const isPressed = (element: HTMLElement) =>
  element.matches(PRESSED) &&
  !isTypingIn(element) &&
  isShown(element) &&
  !element.closest('[inert]') &&
  !isOffLimits([element]);

/** The component that the element is, else one that it's a part of, else the innermost around it. */
function ownerOf(page: readonly Found[], element: HTMLElement): Found | undefined {
  let owner: { found: Found; el: HTMLElement } | undefined;
  for (const found of page) {
    if (found.entry.component === 'tooltip') continue;
    if (ownButton(found.parts) === element) return found;
    for (const { el } of found.parts) {
      if (el.contains(element) && (!owner || (owner.el !== el && owner.el.contains(el)))) {
        owner = { found, el };
      }
    }
  }
  return owner?.found;
}
