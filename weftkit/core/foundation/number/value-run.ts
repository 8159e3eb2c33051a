/**
 * Values that change in runs: one drag, one held key or one turn of the wheel makes many changes, and
 * its end reports once more where they led.
 */
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { createChange, createCommit } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { type GivenDetails, resolveSource } from '#weftkit/core/foundation/kernel/details.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';

type Details = GivenDetails & { readonly [field: string]: unknown };

type Run<Value> = {
  readonly start: Value;
  /** What an owner who holds the value was asked for, until they answer. */
  asked: { readonly value: Value } | undefined;
  readonly details: Details;
};

/** `formInput` tells the form that the value changed, as native controls do. */
export function createValueRun<Value>(
  context: PrimitiveContext<{ readonly value?: Value | undefined }, { value: Value }>,
  formInput: () => Element | undefined,
) {
  const { store, options } = context;
  const change = createChange(context);
  const commit = createCommit(context);
  let run: Run<Value> | undefined;
  context.onOptions(() => {
    if (run) run.asked = undefined;
  });

  /** Asks for a change and lets the run go on, or begin. */
  function step(value: Value, details: Details) {
    const outer = run;
    const start = outer ? outer.start : store.get().value;
    run = { start, asked: options().value === undefined ? undefined : { value }, details };
    const accepted = change('value', value, details);
    if (!accepted) run = outer;
    return accepted;
  }

  return {
    /** Asks for a change that is no part of a run, but for an agent's: `end` tells where that led. */
    change(value: Value, details: Details) {
      const isAgents = details.reason === 'imperative' && resolveSource('imperative') === 'agent';
      if (!isAgents) return change('value', value, details);
      const accepted = step(value, details);
      if (accepted) dispatchChange(formInput(), ['input']);
      return accepted;
    },

    step,

    /** Reports the value, unless it came back to where it was. */
    end(event?: Event, { tellsForm = true } = {}) {
      if (!run) return;
      const { start, asked, details } = run;
      run = undefined;
      const value = asked ? asked.value : store.get().value;
      if (sameValue(value, start)) return;
      // A release says more than the last move, but a lost focus less than the last key.
      const isAlike = event?.constructor === details.event?.constructor;
      commit('value', value, { ...details, event: isAlike ? event : details.event });
      if (tellsForm) dispatchChange(formInput(), ['change']);
    },

    /** The reason of its last change, while a run goes on. */
    reason: () => run?.details.reason,

    /** Ends the run without a word. */
    drop() {
      run = undefined;
    },
  };
}
