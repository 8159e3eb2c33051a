/** Jumping to an item by typing how it begins. */

import { collapseSpaces } from '#common/texts/spaces.ts';
import { foldText } from '#weftkit/core/foundation/text/fold.ts';

export function isTypeaheadKey(event: KeyboardEvent): boolean {
  return event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
}

/** What an element shows. Its own `hidden` doesn't count: closed lists have labels, too. */
export function textOf(element: Element): string {
  const texts: string[] = [];
  const walk = (node: Node) => {
    if (node instanceof Text) texts.push(node.data);
    else if (!(node instanceof Element) || !isSilent(node)) node.childNodes.forEach(walk);
  };
  if (element.ariaHidden !== 'true') element.childNodes.forEach(walk);
  return texts.join('');
}

/** What typing is compared with: the text of an item, else its `aria-label`. */
export function labelOf(element: Element): string {
  const text = collapseSpaces(textOf(element));
  return text || (element.getAttribute('aria-label') ?? '');
}

/**
 * Finds the item that the keys typed so far lead to. `current` is the index of the current item, -1
 * for none; so is the answer.
 *
 * One letter leads on to the next item with it, again and again; a longer text stays where it fits.
 */
export function createTypeahead(timeout = 500) {
  let query = '';
  let lastLetter = '';
  let stepping = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function reset() {
    clearTimeout(timer);
    query = '';
    lastLetter = '';
    stepping = false;
  }

  function search(key: string, labels: readonly string[], current: number): number {
    if (key.length !== 1 || (key === ' ' && !query)) return -1;
    clearTimeout(timer);
    timer = setTimeout(reset, timeout);

    const letter = foldText(key);
    const repeated = letter === lastLetter;
    stepping = repeated && (stepping || query === letter);
    query += letter;
    lastLetter = letter;

    const folded = labels.map((label) => foldText(label.trim()));
    if (!stepping) return findFrom(folded, query, query.length === 1 ? current + 1 : current);
    const whole = findFrom(folded, query, current);
    return whole < 0 ? findFrom(folded, letter, current + 1) : whole;
  }

  return Object.assign(search, { reset, active: () => query !== '' });
}

/** The first label that begins so, looking through all of them once. */
function findFrom(labels: readonly string[], query: string, from: number) {
  const start = Math.max(from, 0);
  for (let passed = 0; passed < labels.length; passed++) {
    const index = (start + passed) % labels.length;
    if (labels[index]?.startsWith(query)) return index;
  }
  return -1;
}

const isSilent = (element: Element) =>
  element.hasAttribute('hidden') || element.ariaHidden === 'true';
