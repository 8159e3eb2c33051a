/*
 * Makes a channel in a server, but only after the server was found for the caller and their right
 * to manage channels was checked.
 */
import { newChannel } from '#backend/local/shared/membership.ts';
import { requirePermission, requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const channels: Router<'channels'> = {
  create({ serverId, name, type }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    requirePermission(server, call.me, 'can_manage_channels');
    return newChannel(call, server, { name, type })._id;
  },
};
