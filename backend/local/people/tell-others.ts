/*
 * Fires the feeds in which a person shows: who is online, the members of each server they are in,
 * and the direct messages of everybody in their conversations, themselves included.
 */
import type { Hub } from '#backend/local/lines/hub.ts';
import { memberOf } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';

/** Tells all those among whom the person is listed. */
export function tellOthers(tables: Tables, hub: Hub, personId: string) {
  hub.fire('presence:online');
  for (const server of tables.servers.values()) {
    if (memberOf(server, personId)) hub.fire(`members:server:${server._id}`);
  }
  for (const { people } of tables.conversations.values()) {
    if (people.includes(personId)) hub.fire(...people.map((id) => `dms:user:${id}`));
  }
}
