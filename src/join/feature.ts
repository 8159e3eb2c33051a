import { go } from '#src/address.ts';
import { FirstRun } from '#src/join/first-run.tsx';
import { closeSettings } from '#src/settings-state.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const join: Feature = {
  screens: { firstRun: FirstRun },
  offers: {
    findServer() {
      // What is public stands in place of the workspace, and gives way to open settings.
      closeSettings();
      go('/servers');
    },
  },
};
