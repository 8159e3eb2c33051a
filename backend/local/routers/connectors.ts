import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const connectors: Router<'connectors'> = {
  /** Nothing outside is connected to this backend. */
  commands({ channelId }, { me, tables }) {
    requirePlace(tables, me, channelId);
    return [];
  },
};
