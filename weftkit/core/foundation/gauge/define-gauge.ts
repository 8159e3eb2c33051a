/*
 * Turns a name, a role and a rule for the value into a component whose parts show one number.
 * Options pass through `read` both for the first state and on each sync, so the rule for the value
 * applies in the same way to both. The parts share one store: binding the root brings in the
 * page's locale and marks the gauge as bound, and binding a label registers its id. From these two
 * the root decides whether to refer to a label.
 */
import {
  formatGaugeValue,
  type GaugeState,
  gaugeAria,
  gaugeOptions,
  gaugeSettings,
  percentStyle,
} from '#weftkit/core/foundation/gauge/gauge.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import { flagWhileBound, keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { bindPageLocale } from '#weftkit/core/foundation/text/locale.ts';

/** Defines a component that shows a number within a range. */
export function defineGauge<PartState extends object>({
  name,
  role,
  valueFrom,
  state,
  shared = () => ({}),
}: {
  /**
   * Also part of a custom property on the root: "meter" gives `--meter-value`. Style sheets that
   * read the property depend on it.
   */
  readonly name: string;
  readonly role: string;
  /** The value that an option makes; null for none. */
  readonly valueFrom: (value: number | null | undefined, min: number) => number | null;
  /** What whoever renders a part gets to see. */
  readonly state: (state: GaugeState) => PartState;
  /** Attributes of all parts. */
  readonly shared?: (state: GaugeState) => Attributes;
}) {
  // The rule gets the option as given, but the minimum from the settings. Its result is spread
  // last and so replaces any value among them.
  const read = (options: Parameters<typeof gaugeSettings>[0] & { value?: number | null }) => {
    const settings = gaugeSettings(options);
    return { ...settings, value: valueFrom(options.value, settings.min) };
  };

  return definePrimitive({
    name,
    options: gaugeOptions,
    state: (options): GaugeState => ({
      ...read(options),
      pageLocale: null,
      labels: [],
      bound: false,
    }),
    sync: read,
    controlled: [],
    slots: (slot) => ({
      root: slot({
        role,
        state,
        // With the id "g1", the root refers to "g1-label" until it is bound. Afterwards the
        // reference stays if a label has registered and goes if none has.
        attrs: (state, { id }) => ({
          ...shared(state),
          ...gaugeAria(state),
          // The first render can't know yet whether there will be a label.
          'aria-labelledby': state.labels.length || !state.bound ? `${id}-label` : undefined,
          style: css({ [`--${name}-value`]: percentStyle(state) }) || undefined,
        }),
        bind(element, { store }) {
          bindPageLocale(element, (pageLocale) => store.set({ pageLocale }));
          return flagWhileBound(store, 'bound');
        },
      }),
      track: slot({ state, attrs: shared }),
      indicator: slot({
        state,
        attrs(state) {
          // Without a width there is no style at all. Otherwise the bar grows from the inline
          // start, which is the right side in right-to-left text.
          const width = percentStyle(state);
          return { ...shared(state), style: width && css({ 'inset-inline-start': 0, width }) };
        },
      }),
      label: slot({
        state,
        attrs: (state, { id }) => ({ ...shared(state), id: `${id}-label` }),
        // Must be the same id as in `attrs` and in the root's reference, or the root would point
        // to nothing.
        bind: (_element, { store, id }) => keyWhileBound(store, 'labels', `${id}-label`),
      }),
      value: slot({
        // `text` comes last, so it wins over a `text` from the caller's own `state`.
        state: (gauge) => ({ ...state(gauge), text: formatGaugeValue(gauge) }),
        // The root says it already.
        attrs: (state) => ({ ...shared(state), 'aria-hidden': 'true' }),
      }),
    }),
  });
}

/** The elements of a gauge's parts. */
export const gaugeTags = {
  root: 'div',
  track: 'div',
  indicator: 'div',
  label: 'span',
  value: 'span',
} as const;
