import { procedure } from '#backend/procedures/declare.ts';
import { nothing } from '#backend/procedures/inputs.ts';
import type { TelemetryConfig } from '#backend/records/telemetry.ts';

export const telemetry = {
  /** Also answers people who aren't signed in. */
  config: procedure(nothing).answers<TelemetryConfig>(),
};
