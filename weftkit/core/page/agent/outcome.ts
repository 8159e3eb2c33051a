/**
 * What came of a change. An agent lets go of nothing, so the gesture is ended for it; and its owner may
 * have refused what was asked, or made something else of it.
 */
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { layerCount, openedSince } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { nameOf, written } from '#weftkit/core/page/agent/arguments.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { wait } from '#weftkit/core/page/agent/frames.ts';
import { keyOf } from '#weftkit/core/page/agent/items.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';
import { bound } from '#weftkit/core/page/observe/registry.ts';

const POLL_MS = 50;
// An owner who asks elsewhere first may take a moment.
const ANSWER_MS = 2_000;

/** Lets go of the component, as a finger or a key does: what tells only then, tells now. */
export function settle({ instance }: Found) {
  const { internal } = instance.api as { readonly internal?: { settle?(): void } };
  withSource('agent', () => internal?.settle?.());
}

/** Called before a change. What it gives resolves with a sentence where something else came of it. */
export function watchOutcome(found: Found, action: string, given: unknown) {
  const { entry, instance } = found;
  const key = /^set[A-Z]/.test(action) ? action.charAt(3).toLowerCase() + action.slice(4) : '';
  const held = () => instance.get()[key];
  const before = held();
  const popups = layerCount();

  return async (result: unknown, signal: AbortSignal | undefined): Promise<string | undefined> => {
    if (before === undefined || !Object.hasOwn(instance.get(), key)) return undefined;
    const isAsked = () => isSame(found, held(), given);
    // Who refuses at once has answered.
    const until = result === false ? 0 : performance.now() + ANSWER_MS;
    while (!isAsked() && isSame(found, held(), before) && performance.now() < until) {
      if (signal?.aborted || openedSince(popups)) break;
      await wait(POLL_MS);
    }
    // It may have left with what it was given.
    if (isAsked() || !bound(instance).length) return undefined;
    const now = entry.secret ? 'something else' : written(held());
    if (!isSame(found, held(), before)) return `${nameOf(found)} made ${now} of it.`;
    if (openedSince(popups)) return `${nameOf(found)} holds ${now} until what opened is answered.`;
    throw new StepError(`${nameOf(found)} didn't take it, and still holds ${now}.`);
  };
}

/** One value and a list of it are the same to a component that holds either. */
function isSame({ instance }: Found, a: unknown, b: unknown) {
  if (sameWithin(a ?? null, b ?? null)) return true;
  const toKey = keyOf(instance);
  const keys = [a, b].map((value) => (Array.isArray(value) ? value : [value]).map(toKey));
  return sameWithin(keys[0], keys[1]);
}
