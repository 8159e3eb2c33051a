/** Making servers and channels, and coming into them. */

import { type Draft, post } from '#backend/local/messages/posting.ts';
import { forgetReads } from '#backend/local/messages/reads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { channelsOf, tellChannels } from '#backend/local/servers/channels.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { memberOf, placeOf } from '#backend/local/shared/rights.ts';
import type { Account, ChannelRow, Grant, ServerRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { MessageKind } from '#backend/records/message.ts';

const MEMBERS_CAN: PermissionName[] = [
  'can_invite',
  'can_ask_bots',
  'can_create_bots',
  'can_create_projects',
  'can_preview_apps',
  'can_spend_server_credits',
];
const MODERATORS_CAN: PermissionName[] = [
  'can_kick',
  'can_timeout',
  'can_manage_messages',
  'can_moderate_voice',
  'can_stop_bots',
];

/**
 * Stores a server with its owner as the only member and tells that person's lists. `more` is
 * spread last and so replaces any default, even members or grants.
 */
export function newServer(
  backend: Backend,
  { name, ownerId, ...more }: { name: string; ownerId: string } & Partial<Omit<ServerRow, '_id'>>,
): ServerRow {
  const _id = crypto.randomUUID();
  // Rights are given to a role, not to people: can_kick goes to the subject
  // `server:<id>#moderator`, so whoever gets or loses the role needs no change of grants.
  const grant = (permissions: PermissionName[], role: string): Grant[] =>
    permissions.map((permission) => ({ permission, subject: `server:${_id}#${role}` }));
  const server: ServerRow = {
    _id,
    name,
    owner_id: ownerId,
    kind: 'community',
    kind_ends_at: null,
    visibility: 'private',
    transfer: null,
    icon: null,
    banner: null,
    mark: null,
    closed: false,
    rules: '',
    for_everybody: false,
    members: [
      { person_id: ownerId, role: 'owner', roles: [], timeout: null, joined: backend.now() },
    ],
    grants: [...grant(MEMBERS_CAN, 'member'), ...grant(MODERATORS_CAN, 'moderator')],
    ...more,
  };
  backend.tables.servers.set(_id, server);
  tellMembership(backend, server, ownerId);
  return server;
}

/**
 * Puts the channel after the last one: positions 0, 1 and 4 give 5, and an empty server gives 0. A
 * position in `fields` wins over this, as does any other field.
 */
export function newChannel(
  backend: Backend,
  server: ServerRow,
  fields: Pick<ChannelRow, 'name' | 'type'> & Partial<ChannelRow>,
): ChannelRow {
  const { tables } = backend;
  const channel: ChannelRow = {
    _id: crypto.randomUUID(),
    server_id: server._id,
    topic: '',
    category: '',
    private: false,
    viewers: [],
    mark: null,
    slow_seconds: 0,
    tags: [],
    position: (channelsOf(tables, server._id).at(-1)?.position ?? -1) + 1,
    ...fields,
  };
  // Stored before anybody is told, so that whoever reads again on hearing of it finds the channel.
  tables.channels.set(channel._id, channel);
  tellChannels(backend, server._id);
  return channel;
}

/**
 * Checks neither bans nor whether the person is in already, which is up to the caller. The new
 * list is built from the row passed in, so that has to be the current one, or members added since
 * would be lost.
 */
export function addMember(backend: Backend, server: ServerRow, account: Account) {
  const { tables, now } = backend;
  const members: ServerRow['members'] = [
    ...server.members,
    { person_id: account._id, role: 'member', roles: [], timeout: null, joined: now() },
  ];
  tellMembership(backend, tables.servers.patch(server._id, { members }), account._id);
  // Comes after the patch, so the person is a member by the time their greeting is posted.
  notice(backend, server._id, {
    author_id: account._id,
    text: `${authorName(tables, account._id)} joined the server.`,
    kind: 'joined',
    data: null,
  });
}

/** Takes somebody out, with all that was given to them by name. */
export function removeMember(backend: Backend, serverId: string, personId: string) {
  const { tables } = backend;
  const server = tables.servers.get(serverId);
  // Taking out somebody who isn't in does nothing, and nobody is told.
  if (!server || !memberOf(server, personId)) return;
  const subject = `user:${personId}`;
  // Grants to a role stay, as they belong to the server; only those to this person go. An offer to
  // hand the server over to them lapses, while one to somebody else stands.
  const left = tables.servers.patch(serverId, {
    members: server.members.filter((member) => member.person_id !== personId),
    grants: server.grants.filter((grant) => grant.subject !== subject),
    transfer: server.transfer?.to === personId ? null : server.transfer,
  });
  // Private channels let people in by name, so without this they would see them again on coming
  // back.
  for (const { _id, viewers } of channelsOf(tables, serverId)) {
    if (!viewers.includes(subject)) continue;
    tables.channels.patch(_id, { viewers: viewers.filter((viewer) => viewer !== subject) });
  }
  // Should they come back, what was said meanwhile is as read as for any newcomer.
  forgetReads(
    tables,
    (reader, placeId) => reader === personId && placeOf(tables, placeId)?.room === serverId,
  );
  tellMembership(backend, left, personId);
  // As it was: whoever left hears it, too.
  tellRights(backend, server);
  // Sent last, when the rows no longer know the person as a member.
  backend.events.left.emit({ serverId, personId });
}

/** A line of the house, where newcomers are greeted too. */
export function notice(
  backend: Backend,
  serverId: string,
  line: Omit<Draft, 'channel_id'> & MessageKind,
) {
  // channelsOf sorts by position, so this is the topmost text channel that is open to all. If
  // there is none, the line is dropped without an error.
  const first = channelsOf(backend.tables, serverId).find(
    (channel) => channel.type === 'text' && !channel.private,
  );
  if (first) post(backend, { ...line, channel_id: first._id });
}

/**
 * Reaches both sides: those who look at the server's members, and the person whose own lists of
 * servers and unread messages change.
 */
function tellMembership({ hub }: Backend, server: ServerRow, personId: string) {
  hub.fire(`members:server:${server._id}`, `members:user:${personId}`, `servers:${personId}`);
  // Moderators can't time out who has left, and can once they are back.
  hub.fire(`reports:server:${server._id}`);
  hub.fire('presence:online', `reads:user:${personId}`);
}
