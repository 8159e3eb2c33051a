/**
 * How a screen keeps the page agent out.
 *
 * Three attributes hold for an element and all it shows: `data-agent-hidden` puts it off limits,
 * `data-agent-secret` keeps its values private, and `data-agent-confirm` has a person approve each
 * change there, by the sentence it holds.
 */

import { collapseSpaces } from '#common/texts/spaces.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';
import type { AgentActResult, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';

type Elements = Iterable<Element>;

let hidden = '[data-agent-hidden]';
const SENTENCE_LENGTH = 200;

/** An agent's `act` to the form of it that asks once more right before each change. */
export const guardedActions = new WeakMap<
  object,
  (steps: readonly AgentStep[], guard: () => boolean) => Promise<AgentActResult>
>();

/** What agents neither read nor press now. */
export const offLimits = () => hidden;

/** Keeps agents out of more of the page while `run` runs, for others who mustn't know what the person may. */
export async function withOffLimits<Result>(selector: string, run: () => Promise<Result>) {
  const outer = hidden;
  hidden = `${outer}, ${selector}`;
  try {
    return await run();
  } finally {
    hidden = outer;
  }
}

export const isOffLimits = (elements: Elements) => isInside(elements, hidden);

export const isSecret = (elements: Elements) => isInside(elements, '[data-agent-secret]');

/** What a person must approve before something changes in these elements. */
export function confirmOf(elements: Elements): string | undefined {
  const sentences = new Set<string>();
  for (const element of elements) {
    const holder = composedClosest(element, '[data-agent-confirm]');
    if (!holder && leadsAway(element))
      sentences.add(`Opens ${element.href}`.slice(0, SENTENCE_LENGTH));
    if (!holder) continue;
    const sentence = holder.getAttribute('data-agent-confirm')?.trim().slice(0, SENTENCE_LENGTH);
    sentences.add(sentence || 'This needs a person.');
  }
  return sentences.size ? [...sentences].join('; ') : undefined;
}

/** Anybody may have written the link, and its address can carry off what a bot has read. */
const leadsAway = (element: Element): element is HTMLAnchorElement =>
  element instanceof HTMLAnchorElement && element.href !== '' && element.origin !== location.origin;

/** The text that an element shows to everybody, agents included. */
export function textOf(element: Element, skipped: Elements = []): string {
  const left = new Set(skipped);
  let text = '';
  const read = (parent: Element) => {
    for (const node of parent.childNodes) {
      if (node instanceof Text) text += node.data;
      if (!(node instanceof Element) || left.has(node) || node.ariaHidden === 'true') continue;
      if (node.matches(hidden) || !node.firstChild) continue;
      // Blocks read as words of their own; marked letters stay in theirs.
      const apart = getComputedStyle(node).display === 'inline' ? '' : ' ';
      text += apart;
      read(node);
      text += apart;
    }
  };
  read(element);
  return collapseSpaces(text);
}

function isInside(elements: Elements, selector: string) {
  for (const element of elements) if (composedClosest(element, selector)) return true;
  return false;
}
