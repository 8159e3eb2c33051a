/** Spreads a bot's steps out so that a person can follow them: a slider moves, a list opens first. */
import type { AgentComponent, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';

export type PacedSteps = {
  readonly steps: readonly AgentStep[];
  /** For each, the bot's own step that it belongs to. */
  readonly origin: readonly number[];
  /** Whether the bot hears how it went. */
  readonly last: readonly boolean[];
  /** The lists that were opened only to be seen. */
  readonly opened: readonly string[];
};

const VALUE_FRAMES = 8;

export function pace(steps: readonly AgentStep[], page: readonly AgentComponent[]): PacedSteps {
  const paced = steps.map((step) => pacedStep(step, page));
  return {
    steps: paced.flatMap((one) => one.steps),
    origin: paced.flatMap((one, index) => one.steps.map(() => index)),
    last: paced.flatMap((one) => one.steps.map((_, index) => index === one.steps.length - 1)),
    opened: paced.flatMap(({ opened }) => opened ?? []),
  };
}

/** One for one, where nobody watches. */
export const unpaced = (steps: readonly AgentStep[]): PacedSteps => ({
  steps,
  origin: steps.map((_, index) => index),
  last: steps.map(() => true),
  opened: [],
});

function pacedStep(
  step: AgentStep,
  page: readonly AgentComponent[],
): { readonly steps: readonly AgentStep[]; readonly opened?: string } {
  const component = step?.action === 'setValue' ? componentOf(step, page) : undefined;
  if (!component || !Array.isArray(step.args)) return { steps: [step] };
  const { ref } = component;
  const target: unknown = step.args[0];
  const own = { ...step, ref };

  if (component.component === 'slider') {
    const from = oneNumber(component.value);
    const to = oneNumber(target);
    // Each value on the way would ask the person anew.
    if (from === undefined || to === undefined || component.confirm) return { steps: [step] };
    const between = valuesBetween(from, to).map((value) => ({
      ...own,
      args: [Array.isArray(target) ? [value] : value],
    }));
    return { steps: [...between, own] };
  }

  const isItem = component.items?.some(({ value, label }) => value === target || label === target);
  if (!isItem || component.open === true || !component.actions.includes('setOpen')) {
    return { steps: [step] };
  }
  return { steps: [{ ref, action: 'setOpen', args: [true] }, own], opened: ref };
}

function componentOf({ ref }: AgentStep, page: readonly AgentComponent[]) {
  const exact = page.filter((component) => component.ref === ref);
  const found = exact.length ? exact : page.filter(({ label }) => label === ref);
  return found.length === 1 ? found[0] : undefined;
}

function oneNumber(value: unknown): number | undefined {
  const one: unknown = Array.isArray(value) && value.length === 1 ? value[0] : value;
  return typeof one === 'number' ? one : undefined;
}

/** Quick at first, and slower towards the end. */
function valuesBetween(from: number, to: number): number[] {
  const digits = Number.isInteger(from) && Number.isInteger(to) ? 1 : 100;
  const values: number[] = [];
  for (let frame = 1; frame < VALUE_FRAMES; frame++) {
    const part = 1 - (1 - frame / VALUE_FRAMES) ** 3;
    const value = Math.round((from + (to - from) * part) * digits) / digits;
    if (value !== (values.at(-1) ?? from) && value !== to) values.push(value);
  }
  return values;
}
