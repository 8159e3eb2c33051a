import type { Feature } from '#backend/local/shared/feature.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';

export const connectors: Feature = {
  start: ({ tables }) => ({
    procedures: {
      connectors: {
        /** Nothing outside is connected to this backend. */
        commands({ channelId }, { me }) {
          requirePlace(tables, me, channelId);
          return [];
        },
      },
    },
  }),
};
