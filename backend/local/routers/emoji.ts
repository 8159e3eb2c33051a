import { requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const emoji: Router<'emoji'> = {
  list({ serverId }, { me, tables }) {
    requireServer(tables, me, serverId);
    return tables.emoji
      .filter((emoji) => emoji.server_id === serverId)
      .map(({ id, name, url }) => ({ id, name, url }));
  },
};
