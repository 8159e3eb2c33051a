import type { Router } from '#backend/local/shared/router.ts';

export const telemetry: Router<'telemetry'> = {
  /** What happens on this machine stays on it. */
  config: () => ({}),
};
