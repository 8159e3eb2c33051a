/** What steps did to the page, told by comparing it before and after. */
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import type { AgentComponent, StepReport } from '#weftkit/core/page/agent/agent-types.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { stillThere } from '#weftkit/core/page/agent/lookup.ts';
import {
  entries,
  offPage,
  type RegistryEntry,
  redact,
  stateKeys,
} from '#weftkit/core/page/observe/registry.ts';

type State = Readonly<Record<string, unknown>>;

/**
 * Captures are matched by ref. `found` holds live instances, so whoever reads a state through it
 * gets the state of that moment; `states` and `shown` keep what was there when the capture was
 * taken.
 */
type Capture = {
  readonly found: readonly Found[];
  readonly shown: ReadonlyMap<string, Pick<RegistryEntry, 'component' | 'label' | 'row'>>;
  /** Also of what doesn't show. A state is replaced, never edited, so holding it is enough. */
  readonly states: ReadonlyMap<string, State>;
};

type Changes = Pick<StepReport, 'changes' | 'gone'>;

const VALUES_TOLD = 100;
const GONE_TOLD = 10;

export function capture(seen: readonly Found[]): Capture {
  const found = stillThere(seen);
  const states = new Map<string, State>();
  // States come from the whole registry, not only from what shows, so that a component that first
  // shows after the steps still has an earlier state to compare with. An instance that is gone is
  // passed over.
  for (const { ref, instance } of entries.values()) {
    const state = instance.deref()?.get();
    if (state) states.set(ref, state);
  }
  // Label and row are copied out because the comparison reads the row from the live entry. Holding
  // the entry itself would compare it with itself.
  const shown = new Map(
    found.map(({ entry: { ref, component, label, row } }) => [ref, { component, label, row }]),
  );
  return { found, shown, states };
}

export function changesBetween(before: Capture, after: Capture): Changes {
  const changes: { component: string; label?: string; key: string; value: unknown }[] = [];
  const add = (
    of: { component: string; label?: string | undefined },
    key: string,
    value: unknown,
  ) =>
    changes.push({
      component: of.component,
      ...(of.label !== undefined && { label: of.label }),
      key,
      value,
    });

  for (const { entry, instance } of after.found) {
    const state = instance.get();
    const earlier = before.states.get(entry.ref);
    // Without an earlier state there is nothing to compare, so a new component adds no changes.
    // The same state object means that nothing changed, which spares the comparison key by key.
    if (earlier && earlier !== state) {
      for (const key of stateKeys(entry, state)) {
        // A key that was emptied is told as null: a value that goes from "a" to undefined becomes
        // `value: null`, where undefined would be lost in JSON.
        if (!isSame(earlier[key], state[key])) add(entry, key, redact(entry, state[key] ?? null));
      }
    }
    const shown = before.shown.get(entry.ref);
    if (shown && shown.row !== entry.row) add(entry, 'row', entry.row ?? null);
  }

  // Gone means that it showed before and doesn't now; the component may still exist.
  const gone = [...before.shown].filter(([ref]) => !after.shown.has(ref));
  for (const [ref, shown] of gone) {
    const earlier = before.states.get(ref) ?? {};
    // The loop above reads only what still shows, so a popup that closed by vanishing has to be
    // told as closed here.
    if (earlier.open === true) add(shown, 'open', false);
    const last: AgentComponent | undefined = offPage.get(ref);
    for (const key of last ? Object.keys(earlier) : []) {
      // The record left off the page has fields of its own, so only keys that the earlier state
      // had too are compared. Without a record, no keys are gone through.
      if (last && Object.hasOwn(last, key) && key !== 'label' && !isSame(earlier[key], last[key])) {
        add(shown, key, last[key]);
      }
    }
  }
  const names = gone.map(([ref, { label, row }]) => {
    const name = [label, row].filter(Boolean).join(', ');
    // Up to ten gone components are told with label and row, like "ref Delete, Invoice 7"; from
    // eleven on, the refs alone.
    return gone.length <= GONE_TOLD && name ? `${ref} ${name}` : ref;
  });
  return {
    ...(changes.length > 0 && { changes }),
    ...(names.length > 0 && { gone: names }),
  };
}

/** Every field's value; of many, those that the steps touched or changed come first. */
export function valuesOf(
  before: Capture,
  after: Capture,
  touched: ReadonlySet<string>,
): Record<string, unknown> {
  const fields: { name: string; value: unknown; first: boolean }[] = [];
  for (const { entry, instance } of after.found) {
    const state = instance.get();
    const keys = stateKeys(entry, state);
    // The order matters: a component with both keys is told by `checked`, and its `value` is left
    // out.
    const key = ['checked', 'value'].find((name) => keys.includes(name));
    if (!key || state.open === true) continue;
    const earlier = before.states.get(entry.ref);
    fields.push({
      name: `${entry.ref} ${entry.label ?? entry.component}`,
      value: redact(entry, state[key] ?? null),
      first: touched.has(entry.ref) || !earlier || !isSame(earlier[key], state[key]),
    });
  }
  for (const component of offPage.values()) {
    const key = ['checked', 'value'].find((name) => Object.hasOwn(component, name));
    if (!key) continue;
    const { ref, label, component: kind } = component;
    const name = `${ref} ${label ?? kind}`;
    fields.push({ name, value: component[key], first: touched.has(ref) });
  }

  // Fields that come first don't use up room, as `||` stops before the count. With 200 fields, 30
  // of them first, room is 70, so 100 are kept and `more` is 100. With 120 first, room is
  // negative: all 120 stay and no others.
  let room = VALUES_TOLD - fields.filter(({ first }) => first).length;
  const kept = fields.filter(({ first }) => first || room-- > 0);
  const values = Object.fromEntries(kept.map(({ name, value }) => [name, value]));
  const more = fields.length - kept.length;
  return more ? { ...values, more } : values;
}

/** Private values are compared, too, but never told. */
function isSame(a: unknown, b: unknown) {
  // Null and undefined count as the same, so a key that goes from missing to null is no change.
  if (sameValue(a ?? null, b ?? null)) return true;
  if (typeof a !== 'object' || typeof b !== 'object') return false;
  try {
    // Objects that `sameValue` tells apart still count as the same when they're written alike;
    // here the order of their keys matters.
    return JSON.stringify(a) === JSON.stringify(b);
  } catch {
    // One of them holds itself.
    return false;
  }
}
