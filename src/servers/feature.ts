/*
 * Registers the header for servers in the navigation, and offers two actions that other features
 * look up by name without importing them.
 */
import { addServer } from '#src/servers/add-server.tsx';
import { invitePeople } from '#src/servers/invite-people.tsx';
import { ServerHeader } from '#src/servers/server-header.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const servers: Feature = {
  navigationHeader: { server: ServerHeader },
  offers: { addServer, invitePeople },
};
