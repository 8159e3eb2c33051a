import { channelsOf } from '#backend/local/servers/channels.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf } from '#backend/local/shared/rights.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';

/**
 * Tells the people of a server that some of them see or may do more or less there than before. Most of
 * what they read also says what they can do about it.
 */
export function tellRights(
  { tables, hub, events }: Pick<Backend, 'tables' | 'hub' | 'events'>,
  { _id, members }: Pick<ServerRow, '_id' | 'members'>,
) {
  hub.fire(
    `members:server:${_id}`,
    `grants:server:${_id}`,
    `bots:room:${_id}`,
    `reports:server:${_id}`,
  );
  for (const { person_id } of members) {
    hub.fire(`bots:user:${person_id}`, `cards:user:${person_id}`, `attention:user:${person_id}`);
  }
  for (const channel of channelsOf(tables, _id)) {
    hub.fire(`pins:channel:${channel._id}`, `project:channel:${channel._id}`);
  }
  for (const id of tables.threads.keys()) {
    if (placeOf(tables, id)?.room === _id) hub.fire(`threads:${id}`);
  }
  events.rights.emit();
}
