/*
 * Provides the first-run screen, and an offer to find a server that opens the servers path.
 */
import { FirstRun } from '#src/join/first-run.tsx';
import { openPath } from '#src/workspace/open-place.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const join: Feature = {
  screens: { firstRun: FirstRun },
  offers: {
    findServer: () => openPath('/servers'),
  },
};
