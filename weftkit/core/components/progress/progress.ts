/** How far a task has come, as styles and readers are told it. */
import { type GaugeState, percentOf } from '#weftkit/core/foundation/gauge/gauge.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

type ProgressStatus = 'indeterminate' | 'progressing' | 'complete';

export function statusOf({ value, max }: GaugeState): ProgressStatus {
  if (value === null) return 'indeterminate';
  return value >= max ? 'complete' : 'progressing';
}

export const statusAttrs = (state: GaugeState): Attributes => ({
  [`data-${statusOf(state)}`]: '',
});

export const progressState = (state: GaugeState) => ({
  value: state.value,
  percent: percentOf(state),
  status: statusOf(state),
});
