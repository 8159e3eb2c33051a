/*
 * Turns a gauge's state into its value and percentage.
 */
import { type GaugeState, percentOf } from '#weftkit/core/foundation/gauge/gauge.ts';

export const meterState = (state: GaugeState) => ({
  value: state.value,
  percent: percentOf(state),
});
