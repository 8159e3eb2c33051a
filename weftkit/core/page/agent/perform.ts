/** One step: finding the component, asking for leave, and the change itself. */
import { isTabbable } from '#weftkit/core/foundation/focus/tab-order.ts';
import { isDisabledElement } from '#weftkit/core/foundation/forms/disabled.ts';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { AgentStep, PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';
import {
  type Approvals,
  cancelled,
  createApprovals,
  type Turn,
} from '#weftkit/core/page/agent/approval.ts';
import {
  heldKeys,
  itemNamed,
  nameOf,
  type Prepared,
  prepareArguments,
  written,
} from '#weftkit/core/page/agent/arguments.ts';
import { isComponentDisabled, rootOf, textOrName } from '#weftkit/core/page/agent/buttons.ts';
import { describe, type Found, messageOf } from '#weftkit/core/page/agent/describe.ts';
import { frameTurn, wait } from '#weftkit/core/page/agent/frames.ts';
import { isOffLimits, isSecret } from '#weftkit/core/page/agent/guard.ts';
import { dataOf, disabledItems, itemElement } from '#weftkit/core/page/agent/items.ts';
import { itemsOf, listItems, type Seen } from '#weftkit/core/page/agent/list-items.ts';
import { find, NothingNamed, StepError } from '#weftkit/core/page/agent/lookup.ts';
import { findNamed, pressedPart } from '#weftkit/core/page/agent/named-elements.ts';
import { can, opens, operationOf, takes } from '#weftkit/core/page/agent/operations.ts';
import { settle, watchOutcome } from '#weftkit/core/page/agent/outcome.ts';
import { close, findButton } from '#weftkit/core/page/agent/press.ts';
import { watchTarget } from '#weftkit/core/page/agent/same-target.ts';
import { inPieces } from '#weftkit/core/page/agent/slices.ts';
import { bound, entries, REDACTED, setterOf } from '#weftkit/core/page/observe/registry.ts';

/**
 * `result` holds the sentence that a press ends with, or what the component's own operation gave;
 * it is undefined where that operation returned nothing.
 */
type Performed = { readonly found: Found; readonly result?: unknown };

/**
 * Holds for the ref and for the action alike; a name of exactly 500 characters still passes.
 */
const LONGEST_NAME = 500;
const PENDING_POLL_MS = 50;
const PENDING_MS = 15_000;
/**
 * In `change`, these ask without naming any elements when the component is a choice: `setOpen` on
 * something that also takes `setValue` passes an empty list, while `setValue` on it passes its
 * targets.
 */
const OPENING = new Set(['setOpen', 'open', 'close', 'show', 'hide']);
// Who keeps changing what is asked about never gets a yes for it.
const APPROVALS = 3;

/** With `goesOn`, the next step changes the same thing further, and only the last one lets go of it. */
export async function perform(
  step: AgentStep,
  turn: Turn,
  page: readonly Found[],
  goesOn = false,
): Promise<Performed> {
  // A model wrote it, whatever the types say.
  const { ref, action, args = [] }: AgentStep = { ...step };
  // A ref of nothing but spaces is refused here too, before it can be compared with the names on
  // the page.
  if (typeof ref !== 'string' || !ref.trim()) {
    throw new StepError("A step needs a ref: a component's ref from snapshot, or its label.");
  }
  if (typeof action !== 'string' || !action) {
    throw new StepError(`A step on "${ref}" needs an action, like "press".`);
  }
  // Comes after the type checks, since `length` needs strings, and before any search of the page.
  // Unlike the messages around it, this one doesn't repeat the ref, which may be very long.
  if (ref.length > LONGEST_NAME || action.length > LONGEST_NAME) {
    throw new StepError("That's no name of a component or an action. Use a ref, or a few words.");
  }
  // The default above only stands in for undefined, so `args: null` gets as far as this and is
  // refused.
  if (!Array.isArray(args)) {
    throw new StepError(`A step on "${ref}" takes its args as a list, like ["Save"].`);
  }
  // Undefined for any other action, and also for a press with no text, null or an empty string,
  // which then means the thing that `ref` itself names.
  const text = action === 'press' ? buttonText(ref, args[0]) : undefined;
  // One for the whole step: the question about opening something to look inside and the one about
  // the change itself go through the same object.
  const approvals = createApprovals(turn);
  const { found, element } = await seek(page, ref, action, text);
  // An element that was found by its name is pressed as it is; whether it stands for choosing an
  // item is no longer looked into.
  if (element) return { found, result: await press({ found, element }, args, approvals, turn) };
  // A press may turn into a choice: with "Billing" as the ref and no text, a component that has an
  // item of that name gets `setValue` with ["Billing"]. Undefined means that it stays a press.
  const choice =
    action === 'press' ? choiceOf(found, text ?? ref) : { action: ownAction(found, action), args };
  const result = choice
    ? await change(found, choice.action, choice.args, approvals, turn, goesOn)
    : await press({ found, text }, args, approvals, turn);
  return { found, result };
}

/** What a step means: of what is pressed, the very element that people know by that name. */
async function seek(
  page: readonly Found[],
  ref: string,
  action: string,
  text: string | undefined,
): Promise<{ readonly found: Found; readonly element?: HTMLElement }> {
  // An exact ref goes before any name that happens to read the same, and actions other than a
  // press never look for single elements.
  if (action !== 'press' || page.some(({ entry }) => entry.ref === ref)) {
    return { found: find(page, ref, action, text) };
  }
  // With a text, the ref says where to look: "Billing" with ["Save"] seeks "Save" within something
  // named "Billing". Without one, the ref is the name sought.
  const wanted = text === undefined ? { name: ref } : { name: text, place: ref };
  // Stays outside the `try`, so that the error about several elements of one name reaches the
  // caller and doesn't start a looser search.
  const named = await inPieces(findNamed(page, wanted));
  if (named) return named;
  try {
    return { found: find(page, ref, action, text) };
  } catch (error) {
    // A few words of a name count only after both the exact search and `find` came up empty. Any
    // other error from `find` is thrown on as it was.
    const loosely =
      error instanceof NothingNamed &&
      (await inPieces(findNamed(page, { ...wanted, loosely: true })));
    if (loosely) return loosely;
    throw error;
  }
}

/** Whether something is on is told of a switch in other words than of a button. */
const ownAction = ({ entry }: Found, action: string) =>
  action === 'setChecked' && !takes(entry, action) && takes(entry, 'setPressed')
    ? 'setPressed'
    : action;

/** Looking at what a list or a menu offers changes nothing: a person is asked about the choice, once. */
const isChoice = ({ entry, instance }: Found) =>
  entry.component === 'menu' || (opens(entry, instance) && can(entry, instance, 'setValue'));

/** Pressing one of several things to choose from, such as a tab, is choosing it. */
function choiceOf(found: Found, name: string) {
  const { actions } = describe(found);
  // `toggle` is tried first, so a component that offers both toggles the item and doesn't have its
  // value set.
  const action = ['toggle', 'setValue'].find((one) => actions.includes(one));
  const isItem = itemNamed(found, itemsOf(found), name) !== undefined;
  // A component that offers `press` keeps its buttons: there the name is taken for a button's
  // text, even if an item is called the same.
  if (!action || actions.includes('press') || !isItem) return undefined;
  return { action, args: [name] };
}

type Pressed = {
  readonly found: Found;
  /** The button's, where it isn't the component itself that is pressed. */
  readonly text?: string | undefined;
  readonly element?: HTMLElement | undefined;
};

/**
 * Finds the button, asks, checks again that it can still be pressed, clicks it, and then waits to
 * tell what came of it. Whatever could change during the question is looked at again after it.
 */
async function press(
  { found, text, element }: Pressed,
  args: readonly unknown[],
  approvals: Approvals,
  turn: Turn,
) {
  const { entry, instance, parts } = found;
  const offers = describe(found).actions.includes('press');
  // Without an element, a text, or an offer to press, the component's single pressable part is
  // taken. Where it stays undefined, `findButton` does the search.
  const named = element ?? (offers || text !== undefined ? undefined : pressedPart(found));
  // An element must be enabled; without one, the component has to offer `press` itself, or there
  // is nothing to search in.
  if (named ? isDisabledElement(named) : !offers) {
    throw new StepError(
      `${entry.component} ${entry.ref} has nothing to press now. ${whatTakes(found)}`,
    );
  }
  const planned = plan(found, 'press', args);
  const own = parts.filter(({ key }) => !key).map(({ el }) => el);
  // `findButton` gets a callback to ask with, and `opened` tells whether it had to open the
  // component. The later steps need that, to close it again on failure and to word the result.
  const button = named
    ? { element: named, text: textOrName(named), opened: false }
    : await findButton(found, text, () =>
        approvals.ask(
          text === undefined ? planned : { ...planned, target: text },
          isChoice(found) ? [] : own,
          `press "${text}"`,
        ),
      );
  const target = button.element;
  // Starts before the question, so that it covers the whole wait for an answer; `check` below is
  // read after it, and `end` runs however the step goes.
  const witness = watchTarget(found, target, true);
  try {
    const step = { ...planned, target: button.text };
    await untilSame(found, () => approvals.ask(step, [target], `press "${button.text}"`));
    check(found, turn, [target], 'press');
    // An answer can take a while, and by then the button may have been disabled or taken out of
    // the document.
    if (isDisabledElement(target) || !target.isConnected) {
      throw new StepError(`"${button.text}" in ${entry.ref} is disabled now.`);
    }
    if (target.closest('[inert]')) {
      throw new StepError(
        `"${button.text}" in ${entry.ref} lies behind what has opened meanwhile.`,
      );
    }
    witness.check();
  } catch (error) {
    // What was opened just to find the button is closed again if the press doesn't happen; what
    // was open before is left alone.
    if (button.opened) await close(found);
    throw error;
  } finally {
    witness.end();
  }

  // Read before the click along with `open` and the flip, since the click may remove the button or
  // change the very state that is compared later.
  const isPrivate = entry.secret || isSecret([target]);
  const wasOpen = instance.get().open;
  const told = isPrivate ? REDACTED : button.text;
  const outcome = watchFlip(found, target);
  try {
    withSource('agent', () => target.click());
  } catch (error) {
    throw failed(found, 'press', error, isPrivate);
  }
  await frameTurn();

  const pressed = `Pressed "${told}"${button.opened ? `, after opening ${entry.ref}` : ''}`;
  // Undefined where the target is no part of a button component; then nothing counts as pending
  // and no error is read.
  const owner = instanceOf(target);
  if (await staysPending(owner, turn)) return `${pressed}. Its action is still running.`;
  const error = owner?.get().error;
  if (error) {
    const message = isPrivate ? REDACTED : messageOf(error);
    throw new StepError(`${pressed}, and its action failed: ${message}`);
  }
  const other = await outcome?.(undefined, turn.signal);
  if (other) return other;
  await frameTurn();
  // Tells of closing only if it was open before the click or was opened for it. A component
  // without an `open` state has undefined there, which isn't `false`.
  const closed = instance.get().open === false && (wasOpen === true || button.opened);
  return closed ? `${pressed}. ${entry.ref} is closed now.` : `${pressed}.`;
}

/** What is on or off is the other way round once it was pressed. */
function watchFlip(found: Found, element: Element) {
  const state = found.instance.get();
  const key = ['checked', 'pressed'].find((one) => typeof state[one] === 'boolean');
  // A press on something that is no bound part, such as a button within it, needn't flip the
  // component, so no flip is expected.
  if (!key || !found.parts.some(({ el }) => el === element)) return undefined;
  return watchOutcome(found, setterOf(key), !state[key]);
}

async function change(
  found: Found,
  action: string,
  given: readonly unknown[],
  approvals: Approvals,
  turn: Turn,
  goesOn: boolean,
) {
  const { entry, instance } = found;
  // Both must hold: the component takes the action by its declaration or its verb, and its own api
  // has a function of that name.
  const operation = takes(entry, action) ? operationOf(instance, action) : undefined;
  if (!operation || isComponentDisabled(instance.get(), found.parts)) throw takesNo(found, action);

  let seen: Seen | undefined;
  let prepared: Prepared = { args: given, chosen: [] };
  // A function and no list, because `prepared`, `seen` and the bound parts change between the
  // question and the last check. Keyed parts count if their key was chosen, or all of them for an
  // action that ends in "All".
  const targets = () => {
    const named = (key: string) => prepared.chosen.includes(key) || action.endsWith('All');
    const parts = [...bound(instance), ...(seen?.parts ?? [])];
    const items = prepared.chosen.flatMap((key) => itemElement(instance, parts, key) ?? []);
    // What an item shows may carry a sentence, too.
    const inside = items.flatMap((item) => [...item.querySelectorAll('[data-agent-confirm]')]);
    const own = parts.filter(({ key }) => !key || named(key)).map(({ el }) => el);
    // The first is shown to people, who know a control as a whole, not by the knob in it.
    return [...items, ...inside, ...own.filter(isTabbable), ...own];
  };
  const ask = () => {
    const labels = [...itemsOf(found), ...(seen?.items ?? [])]
      .filter(({ value }) => prepared.chosen.includes(value))
      .map(({ label }) => label);
    const step = plan(found, action, prepared.args);
    const target = [...new Set(labels)].join(', ');
    const touched = OPENING.has(action) && isChoice(found) ? [] : targets();
    return approvals.ask(target ? { ...step, target } : step, touched, 'make this change');
  };
  const open = () => approvals.ask(plan(found, 'setOpen', [true]), [], 'open it');

  const root = rootOf(found.parts) ?? found.parts[0];
  const witness = watchTarget(found, root?.el, false);
  try {
    // Each round prepares the arguments anew, as the items may have changed while somebody was
    // deciding, and refuses disabled items before it asks.
    await untilSame(found, async () => {
      prepared = await prepareArguments(found, action, given, {
        seen: () => seen,
        items: async (chosen) =>
          seen && !chosen.length
            ? (dataOf(entry, instance) ?? seen.items)
            : listItems(found, {
                chosen,
                approve: open,
                saw: (shown) => {
                  seen = shown;
                },
              }),
      });
      checkBlocked(found, prepared.chosen, seen);
      return ask();
    });
    witness.check();
  } finally {
    witness.end();
  }
  // Uses the targets as they are now, which may differ from those that were asked about.
  check(found, turn, targets(), action);
  if (isComponentDisabled(instance.get(), bound(instance))) {
    throw new StepError(`${entry.component} ${entry.ref} is disabled now.`);
  }
  checkBlocked(found, prepared.chosen, seen);

  // Has to come before the operation, since it notes the value held until then; the first argument
  // is what it expects to find afterwards.
  const outcome = watchOutcome(found, action, prepared.args[0]);
  let failure: { readonly error: unknown } | undefined;
  let result: unknown;
  try {
    // Hands over a copy of the list, so that the message below still shows the arguments as they
    // were prepared.
    result = withSource('agent', () => operation.apply(instance.api, [...prepared.args]));
    // Left out when the next step goes on with the same gesture; the outcome isn't judged then
    // either, as the value is still on its way.
    if (!goesOn) settle(found);
  } catch (error) {
    // It met something that it can't be made for.
    if (error instanceof TypeError && !entry.secret) {
      throw new StepError(`${action} on ${nameOf(found)} takes no ${written(prepared.args)}.`);
    }
    throw failed(found, action, error, entry.secret);
  }
  // The promise isn't awaited, which could take forever. Its rejection is kept in `failure`, and
  // the wait below follows the component's `pending` state instead.
  if (result instanceof Promise) {
    result.catch((error: unknown) => {
      failure = { error };
    });
    result = 'pending';
  }
  await frameTurn();
  const isPending = await staysPending(instance, turn);
  const error = failure ? failure.error : instance.get().error;
  if (error) throw failed(found, action, error, entry.secret);
  if (isPending) return `${action} is still running.`;
  const other = goesOn ? undefined : await outcome(result, turn.signal);
  if (other) return other;
  // Of a secret component only a boolean or undefined is told as it is; even the word "pending" is
  // replaced.
  return entry.secret && typeof result !== 'boolean' && result !== undefined ? REDACTED : result;
}

/** Asks until nothing about the step has changed since the last yes. */
async function untilSame({ entry }: Found, ask: () => Promise<boolean>) {
  // A true answer means ask again. After the third true in a row the step fails, so two changes
  // are put up with.
  for (let times = 0; await ask(); times++) {
    if (times + 1 === APPROVALS) {
      throw new StepError(`${entry.ref} kept changing while it was being approved.`);
    }
  }
}

/** What may have come between the yes and the change. */
function check(
  { entry }: Found,
  { signal, guard }: Turn,
  targets: readonly Element[],
  action: string,
) {
  if (signal?.aborted) throw cancelled({ action, ref: entry.ref });
  if (isOffLimits(targets)) throw new StepError(`${entry.ref} isn't available to agents now.`);
  if (guard && !guard()) {
    throw new StepError(`The restoration of ${entry.ref} was superseded by a newer change.`);
  }
}

function checkBlocked(found: Found, chosen: readonly string[], seen: Seen | undefined) {
  const { entry, instance } = found;
  const held = heldKeys(found);
  const parts = bound(instance);
  const disabled = disabledItems(entry, instance, parts);
  for (const key of chosen) {
    const element = itemElement(instance, parts, key);
    const isBlocked =
      disabled.has(key) || seen?.disabled.has(key) || (element && isDisabledElement(element));
    // An item that is already held may stay in the new value though it's disabled; one that would
    // be newly chosen may not.
    if (!isBlocked || held.includes(key)) continue;
    const items = [...itemsOf(found), ...(seen?.items ?? [])];
    const label = items.find(({ value }) => value === key)?.label || key;
    throw new StepError(`"${label}" in ${nameOf(found)} is disabled now.`);
  }
}

function plan({ entry }: Found, action: string, args: readonly unknown[]): PlannedStep {
  const { ref, component, label } = entry;
  return { ref, component, ...(label !== undefined && { label }), action, args };
}

function buttonText(ref: string, given: unknown) {
  // Compares strictly, so the number 0 isn't taken for a missing text: it becomes "0".
  if (given === undefined || given === null || given === '') return undefined;
  if (typeof given === 'string' || typeof given === 'number') return String(given);
  throw new StepError(`press on "${ref}" takes a button's text.`);
}

function takesNo(found: Found, action: string) {
  const { component, ref } = found.entry;
  return new StepError(`${component} ${ref} takes no ${action} now. ${whatTakes(found)}`);
}

function whatTakes(found: Found) {
  const { entry, instance } = found;
  const { actions, buttons = [] } = describe(found);
  const hint = buttons.length
    ? ` press takes a button's text: ${buttons.join(', ')}.`
    : opens(entry, instance)
      ? ' press takes the text of a button inside it, and opens it first to find the button.'
      : '';
  return `It takes: ${actions.join(', ') || 'nothing'}.${actions.includes('press') ? hint : ''}`;
}

function failed(found: Found, action: string, error: unknown, isPrivate: boolean) {
  const message = isPrivate ? REDACTED : messageOf(error);
  return new StepError(`${action} on ${nameOf(found)} failed: ${message}`);
}

/** Waits for what a component does, for as long as a person would. */
async function staysPending(instance: Found['instance'] | undefined, { signal }: Turn) {
  // Gives true only when time runs out. A missing instance, one that isn't pending, or a cancelled
  // turn gives false.
  const until = performance.now() + PENDING_MS;
  while (instance?.get().pending === true && !signal?.aborted) {
    if (performance.now() > until) return true;
    await wait(PENDING_POLL_MS);
  }
  return false;
}

/** The button component that an element is the root of. */
function instanceOf(element: Element) {
  for (const { component, instance: held } of entries.values()) {
    // The registry holds instances weakly, so one that is gone gives undefined and is passed over.
    const instance = component === 'button' ? held.deref() : undefined;
    if (instance && bound(instance).some(({ el }) => el === element)) return instance;
  }
  return undefined;
}
