/*
 * Defines a gauge that is never without a value, since whatever isn't a finite number, such as
 * NaN, reads as min, and makes its root, track, indicator, label and value components.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { meterState } from '#weftkit/core/components/meter/meter.ts';
import { defineGauge, gaugeTags } from '#weftkit/core/foundation/gauge/define-gauge.ts';
import { isFiniteNumber } from '#weftkit/core/foundation/gauge/gauge.ts';

export const meter = defineGauge({
  name: 'meter',
  role: 'meter',
  // It always measures something.
  valueFrom: (value, min) => (isFiniteNumber(value) ? value : min),
  state: meterState,
});

export const {
  Root: Meter,
  Track: MeterTrack,
  Indicator: MeterIndicator,
  Label: MeterLabel,
  Value: MeterValue,
} = createParts(meter, gaugeTags);
