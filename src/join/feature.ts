import { go } from '#src/address.ts';
import { FirstRun } from '#src/join/first-run.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const join: Feature = {
  screens: { firstRun: FirstRun },
  offers: { findServer: () => go('/servers') },
};
