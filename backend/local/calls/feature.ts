import type { Feature } from '#backend/local/shared/feature.ts';
import { requireServer } from '#backend/local/shared/rights.ts';

export const calls: Feature = {
  start: ({ tables }) => ({
    procedures: {
      voice: {
        /** Nobody can join a call here yet. */
        roster({ serverId }, { me }) {
          requireServer(tables, me, serverId);
          return {};
        },
      },
    },
  }),
};
