/**
 * What was changed on the page, by people and by agents, and the way back.
 *
 * Values go back through an agent, as any other change does. Whoever changes something while it's
 * being put back has the last word on it.
 */

import { createTurns } from '#common/turns.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import type { Agent } from '#weftkit/core/page/agent/agent-types.ts';
import { guardedActions } from '#weftkit/core/page/agent/guard.ts';
import type {
  FailedStep,
  HistoryEntry,
  HistoryOptions,
  PageHistory,
} from '#weftkit/core/page/history/history-types.ts';
import { observe } from '#weftkit/core/page/observe/observe.ts';
import {
  type AgentChange,
  entries as components,
  setterOf,
} from '#weftkit/core/page/observe/registry.ts';

/**
 * Keeps an ordered list of changes and a position in it, and moves the page between them. record
 * adds what it observes at the position; seek and undoSource work out what each control should
 * hold and hand it to restore, which writes through the agent's guarded act. The restoring set
 * links both sides: while a control is in it, record ignores the agent's changes to it, and a
 * change from another source takes it out and so cancels the write. seek and undoSource share
 * inTurn because that set serves one run at a time.
 */
type Control = { readonly ref: string; readonly key: string };

const KEYS = ['value', 'checked', 'pressed'];

/** Each of them is a choice of its own, however quickly they follow each other. */
const SINGLE = new Set(['item-press', 'imperative']);

/**
 * The key belongs to it because one component can have several recorded states, such as value and
 * checked.
 */
const idOf = ({ ref, key }: Control) => `${ref}:${key}`;

export function createHistory(
  agent: Pick<Agent, 'act'>,
  { keys = KEYS, within, coalesce = true }: HistoryOptions = {},
): PageHistory {
  // Looked up by the act function itself, so a wrapped or replaced act fails here and not at the
  // first put-back.
  const guardedAct = guardedActions.get(agent.act);
  if (!guardedAct) {
    throw new Error(
      'createHistory requires an agent with the original act method returned by createAgent.',
    );
  }
  const area = within === undefined ? {} : { within };
  let entries: readonly HistoryEntry[] = [];
  // Entries before this index are applied and those from it on lie ahead; it stays between 0 and
  // entries.length.
  let position = 0;
  // clear doesn't reset it, so no id comes twice, and undoSource can find its entries by id after
  // waiting.
  let count = 0;
  const inTurn = createTurns();
  /** What is being put back now. */
  const restoring = new Set<string>();
  const listeners = new Set<() => void>();

  const notify = () => {
    // Goes through a copy, so listeners that join or leave during the round don't alter it.
    for (const listener of [...listeners]) listener();
  };
  const stop = observe(record, { ...area, live: !coalesce });

  function record(change: AgentChange) {
    const { ref, key, value, previous, source, reason } = change;
    if (!keys.includes(key)) return;
    // This is the put-back itself, which must not become an entry. Any other source gets its
    // entry, and the delete below makes isWanted false.
    if (restoring.has(idOf(change)) && source === 'agent') return;
    restoring.delete(idOf(change));

    const id = `e${++count}`;
    const applied = entries.slice(0, position);
    const last = applied.at(-1);
    const goesOn =
      coalesce &&
      last !== undefined &&
      !last.reverted &&
      idOf(last) === idOf(change) &&
      last.source === source &&
      last.reason === reason &&
      !SINGLE.has(reason);
    // A run keeps its first id and previous and takes the new value: '' to 'M' to 'Me' stays one
    // entry from '' to 'Me'. Either way the entries ahead of the position are dropped.
    entries = goesOn
      ? [...applied.slice(0, -1), { ...last, value }]
      : [
          ...applied,
          {
            id,
            ref,
            label: change.label ?? change.component,
            key,
            value,
            previous,
            source,
            reason,
            redacted: components.get(ref)?.secret ?? false,
            reverted: false,
          },
        ];
    position = entries.length;
    notify();
  }

  async function restore(steps: readonly FailedStep[]): Promise<FailedStep[]> {
    // All are marked before the first write, so a person can also cancel a later one while an
    // earlier one waits.
    for (const step of steps) restoring.add(idOf(step));
    // This observer is live even when record's is not, so that a person's change cancels the write
    // without delay.
    const unwatch = observe(
      (change) => {
        if (change.source !== 'agent') restoring.delete(idOf(change));
      },
      { ...area, live: true },
    );
    const failed: FailedStep[] = [];
    try {
      // One after the other, and a failure doesn't keep the rest from being tried.
      for (const step of steps) if (!(await putBack(step))) failed.push(step);
    } finally {
      unwatch();
      for (const step of steps) restoring.delete(idOf(step));
    }
    return failed;
  }

  async function putBack(step: FailedStep) {
    const { ref, key, value } = step;
    const isWanted = () => restoring.has(idOf(step));
    // A single redacted entry bars its control from being put back, whichever entry the value
    // comes from.
    const isPrivate = entries.some((entry) => entry.redacted && idOf(entry) === idOf(step));
    if (value === undefined || isPrivate || !isWanted()) return false;
    // isWanted goes along because approval can take time, and the person may change the control
    // meanwhile.
    const result = await guardedAct?.([{ ref, action: setterOf(key), args: [value] }], isWanted);
    // An ok alone doesn't settle it: if the component is gone or holds something else, the step
    // has failed.
    const held = components.get(ref)?.instance.deref()?.get()[key];
    return result?.ok === true && isSame(held, value);
  }

  /** What a control held after that many entries. */
  function valueAt(control: Control, after: number) {
    const own = entries.filter((entry) => idOf(entry) === idOf(control));
    const applied = entries.slice(0, after).filter((entry) => own.includes(entry));
    // The last entry in force decides, or else what the control held before its first one. With
    // 'a' to 'b' and 'b' to 'c', after 1 gives 'b' and after 0 gives 'a'.
    return (applied.findLast(({ reverted }) => !reverted) ?? { value: own[0]?.previous }).value;
  }

  return {
    entries: () => entries,
    position: () => position,

    subscribe: (listener) => join(listeners, listener),

    seek: (wanted) =>
      inTurn(async () => {
        const from = position;
        // With three entries, 9 becomes 3, -2 becomes 0 and 1.7 becomes 1.
        const target = Math.min(Math.max(Math.trunc(wanted), 0), entries.length);
        if (target === from) return [];
        const seen = entries;
        // Only controls with an entry between the two positions are written. From 3 to 1 those are
        // the second and third entries.
        const crossed = entries.slice(Math.min(from, target), Math.max(from, target));
        const steps = distinct(crossed).map(({ ref, key }) => ({
          ref,
          key,
          value: valueAt({ ref, key }, target),
        }));
        // Moved before the writing, so a person's change meanwhile is recorded after the target
        // and not after the old position.
        position = target;
        notify();
        const failed = await restore(steps);
        // Goes back only if every step failed and the list is still the same array. record and
        // clear replace it, and the position they set must stand.
        if (failed.length === steps.length && entries === seen) {
          position = from;
          notify();
        }
        return failed;
      }),

    undoSource: (source) =>
      inTurn(async () => {
        // Ends up as what each control would hold without this source. If the source made 'a' into
        // 'b' and somebody else then 'c', it's 'c'; without the second change it's 'a'.
        const values = new Map<string, unknown>();
        const marked: HistoryEntry[] = [];
        for (const entry of entries.slice(0, position)) {
          const id = idOf(entry);
          if (!values.has(id)) values.set(id, entry.previous);
          if (entry.reverted) continue;
          if (entry.source === source) marked.push(entry);
          else values.set(id, entry.value);
        }
        if (!marked.length) return [];
        const steps = distinct(marked).map(({ ref, key }) => ({
          ref,
          key,
          value: values.get(idOf({ ref, key })),
        }));
        const failed = await restore(steps);
        const stays = new Set(failed.map(idOf));
        // Entries of controls that failed stay unmarked, so another undoSource tries them again.
        const ids = new Set(marked.filter((entry) => !stays.has(idOf(entry))).map(({ id }) => id));
        // Starts from the present list, which may have gained entries while the values were put
        // back.
        entries = entries.map((entry) =>
          ids.has(entry.id) ? { ...entry, reverted: true } : entry,
        );
        notify();
        return failed;
      }),

    clear() {
      entries = [];
      position = 0;
      notify();
    },

    destroy() {
      // Ends recording and notices; the entries so far can still be read.
      stop();
      listeners.clear();
    },
  };
}

/** One of each control. */
const distinct = (controls: readonly HistoryEntry[]) => [
  ...new Map(controls.map((entry) => [idOf(entry), entry])).values(),
];

/**
 * The JSON texts let separately built values with the same content pass, such as two arrays
 * holding 'a'.
 */
const isSame = (a: unknown, b: unknown) =>
  sameValue(a, b) || JSON.stringify(a) === JSON.stringify(b);
