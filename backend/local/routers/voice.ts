import { requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const voice: Router<'voice'> = {
  /** Nobody can join a call here yet. */
  roster({ serverId }, { me, tables }) {
    requireServer(tables, me, serverId);
    return {};
  },
};
