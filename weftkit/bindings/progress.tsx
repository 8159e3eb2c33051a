/*
 * Builds the React parts of a progress bar from one gauge definition, whose `valueFrom` settles
 * what a missing or unusable value means.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { progressState, statusAttrs } from '#weftkit/core/components/progress/progress.ts';
import { defineGauge, gaugeTags } from '#weftkit/core/foundation/gauge/define-gauge.ts';
import { isFiniteNumber } from '#weftkit/core/foundation/gauge/gauge.ts';

export const progress = defineGauge({
  name: 'progress',
  role: 'progressbar',
  valueFrom(value) {
    // The task is under way, and nobody knows how far.
    if (value === undefined || value === null) return null;
    // What fails the check counts as 0, so a bad value isn't mistaken for a task of unknown
    // extent.
    return isFiniteNumber(value) ? value : 0;
  },
  state: progressState,
  shared: statusAttrs,
});

export const {
  Root: Progress,
  Track: ProgressTrack,
  Indicator: ProgressIndicator,
  Label: ProgressLabel,
  Value: ProgressValue,
} = createParts(progress, gaugeTags);
