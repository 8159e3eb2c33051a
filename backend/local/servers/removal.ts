/** Removing places for good, with everything that was in them. */
import { forgetReads } from '#backend/local/messages/reads.ts';
import { moveThread } from '#backend/local/messages/threads.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { dropPictures, dropUploads } from '#backend/local/shared/uploads.ts';
import type { Thread } from '#backend/local/storage/rows.ts';

/** Channels or conversations, with their threads and messages. */
export function removePlaces(backend: Backend, ids: string[]) {
  const { tables, hub } = backend;
  const below = tables.threads.filter(({ parent_id }) => ids.includes(parent_id));
  // What was moved in from elsewhere goes back there.
  const isGuest = ({ from_id = '' }: Thread) =>
    tables.channels.has(from_id) && !ids.includes(from_id);
  // Has to come before anything is deleted. A thread from a channel that stays goes back there
  // with its messages; one whose old channel is gone, or is being removed in the same call, is
  // deleted with the rest.
  for (const { _id, from_id: parent_id } of below.filter(isGuest)) {
    moveThread(backend, _id, { parent_id, from_id: undefined, card: undefined });
  }
  const threads = below.filter((thread) => !isGuest(thread));
  const places = new Set([...ids, ...threads.map(({ _id }) => _id)]);
  // Gathered first and kept to the end, since the keys of the files are read from these messages
  // after their rows are gone.
  const messages = [...places].flatMap((id) => tables.messages.in(id));
  for (const { _id } of messages) tables.messages.delete(_id);
  forgetReads(tables, (_, placeId) => places.has(placeId));
  for (const id of places) {
    // An id may be that of a thread, a channel or a conversation, so it is simply deleted from all
    // three tables.
    tables.threads.delete(id);
    tables.channels.delete(id);
    tables.conversations.delete(id);
    // Whoever has it open is told that it can't be heard any more.
    hub.fire(`messages:channel:${id}`);
    backend.events.removed.emit(id);
  }
  dropUploads(
    backend,
    messages.flatMap(({ files }) => files.map(({ key }) => key)),
  );
}

/**
 * Takes the server apart from the inside out: its places, then emoji, invites and bans, and at
 * last its own row. An unknown id does nothing.
 */
export function removeServer(backend: Backend, serverId: string) {
  const { tables, hub } = backend;
  const server = tables.servers.get(serverId);
  if (!server) return;
  const channels = tables.channels.filter((channel) => channel.server_id === serverId);
  removePlaces(
    backend,
    channels.map(({ _id }) => _id),
  );
  // Collected before they are deleted, as their pictures are dropped further down.
  const emoji = tables.emoji.filter((one) => one.server_id === serverId);
  for (const { id } of emoji) tables.emoji.delete(id);
  for (const [code, { server_id }] of tables.invites) {
    if (server_id === serverId) tables.invites.delete(code);
  }
  for (const [key, { server_id }] of tables.bans) {
    if (server_id === serverId) tables.bans.delete(key);
  }
  tables.servers.delete(serverId);
  backend.events.removed.emit(serverId);
  dropPictures(backend, [server.icon, server.banner, ...emoji.map(({ url }) => url)]);
  hub.fire(`members:server:${serverId}`, 'presence:online');
  // The members come from the row read at the start, as the table no longer has them.
  for (const { person_id } of server.members) {
    hub.fire(`members:user:${person_id}`, `servers:${person_id}`, `reads:user:${person_id}`);
    hub.fire(`mentions:user:${person_id}`);
  }
}
