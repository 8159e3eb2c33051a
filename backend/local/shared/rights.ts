/** Who may see what, and who may do what in a server. Every route and socket asks here. */
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type {
  Account,
  BotRow,
  ChannelRow,
  Conversation,
  Member,
  MessageRow,
  ServerRow,
  Thread,
} from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { PERMISSIONS, type PermissionName } from '#backend/permission-names/index.ts';
import { SEATED } from '#backend/permission-names/seated.ts';

/** Where messages are written. */
export type Place = {
  id: string;
  /** A server's id, or "dm:" and a conversation's. */
  room: string;
  /** For a thread, the channel or conversation that it belongs to. */
  thread?: Thread;
  channel?: ChannelRow;
  conversation?: Conversation;
};

export function placeOf(tables: Tables, id: string): Place | undefined {
  const thread = tables.threads.get(id);
  const above = thread?.parent_id ?? id;
  const channel = tables.channels.get(above);
  if (channel) return { id, room: channel.server_id, channel, thread };
  const conversation = tables.conversations.get(above);
  if (conversation) return { id, room: `dm:${above}`, conversation, thread };
}

export function memberOf(server: ServerRow | undefined, personId: string): Member | undefined {
  return server?.members.find((member) => member.person_id === personId);
}

type Timed = { tables: Tables; now: () => number };

export const isTimedOut = ({ tables, now }: Timed, serverId: string, personId: string): boolean =>
  (memberOf(tables.servers.get(serverId), personId)?.timeout ?? 0) > now();

/** For all that others read or hear: whoever is timed out has no word in a server, in no way. */
export function requireVoice(call: Timed & { me: Account }, serverId: string) {
  if (isTimedOut(call, serverId, call.me._id)) {
    throw new Refusal(403, 'TIMED_OUT', "You're timed out.");
  }
}

/** The servers somebody is in, as they joined them. */
export function serversOf({ servers }: Tables, personId: string): ServerRow[] {
  return [...servers.values()]
    .flatMap((server) => {
      const joined = memberOf(server, personId)?.joined;
      return joined === undefined ? [] : [{ server, joined }];
    })
    .sort((a, b) => a.joined - b.joined)
    .map(({ server }) => server);
}

/** Somebody as a server's rules see them. */
export type Standing = Pick<Member, 'person_id' | 'role' | 'roles' | 'seat'>;

/** Bots are no members, but have what members have, and the roles that they were given. */
export function standingOf(tables: Tables, server: ServerRow, id: string): Standing | undefined {
  const member = memberOf(server, id);
  if (member || tables.bots.get(id)?.room !== server._id) return member;
  const given = server.bot_roles?.[id] ?? [];
  return {
    person_id: id,
    role: given.includes('admin') ? 'admin' : 'member',
    roles: given.includes('moderator') ? ['moderator'] : [],
    seat: true,
  };
}

/** What grants can name them by. */
function subjectsOf(server: ServerRow, { person_id, roles }: Standing): string[] {
  return [
    `user:${person_id}`,
    ...['member', ...roles].map((role) => `server:${server._id}#${role}`),
  ];
}

export function permissionsOf(server: ServerRow, personId: string): PermissionName[] {
  const member = memberOf(server, personId);
  return member ? permissionsWith(server, member) : [];
}

function permissionsWith(server: ServerRow, standing: Standing): PermissionName[] {
  const subjects = new Set(subjectsOf(server, standing));
  const given = new Set(
    server.grants.filter((grant) => subjects.has(grant.subject)).map((grant) => grant.permission),
  );
  const seated = isSeated(server, standing);
  return PERMISSIONS.filter(
    (permission) =>
      (standing.role !== 'member' || given.has(permission)) &&
      (seated || !SEATED.includes(permission)),
  );
}

/** In a business server, whoever has no seat only talks. Nobody has one once they have ended. */
const isSeated = ({ kind, kind_ends_at }: ServerRow, { seat }: Standing) =>
  kind !== 'business' || (seat === true && kind_ends_at === null);

/** Whether a bot may do that in its server. Whoever it does it for needs the same permission. */
export function botMay(tables: Tables, { id, room }: BotRow, permission: PermissionName): boolean {
  const server = tables.servers.get(room);
  const standing = server && standingOf(tables, server, id);
  return !!standing && permissionsWith(server, standing).includes(permission);
}

function memberSees(server: ServerRow, channel: ChannelRow, member: Member): boolean {
  if (!channel.private || member.role !== 'member') return true;
  const subjects = subjectsOf(server, member);
  return channel.viewers.some((viewer) => subjects.includes(viewer));
}

export function seesChannel(tables: Tables, channel: ChannelRow, personId: string): boolean {
  const server = tables.servers.get(channel.server_id);
  const member = memberOf(server, personId);
  return server !== undefined && member !== undefined && memberSees(server, channel, member);
}

/** Whether somebody may read a channel, thread or conversation. */
export function sees(tables: Tables, personId: string, id: string): boolean {
  const place = placeOf(tables, id);
  if (place?.channel) return seesChannel(tables, place.channel, personId);
  return place?.conversation?.people.includes(personId) ?? false;
}

export function isInRoom(tables: Tables, personId: string, room: string): boolean {
  return peopleIn(tables, room).includes(personId);
}

/** Everybody who belongs to a server or conversation. */
export function peopleIn(tables: Tables, room: string): string[] {
  if (room.startsWith('dm:')) return tables.conversations.get(room.slice(3))?.people ?? [];
  return tables.servers.get(room)?.members.map((member) => member.person_id) ?? [];
}

/** Everybody who can read there. */
export function readersOf(tables: Tables, { channel, conversation }: Place): string[] {
  if (conversation) return conversation.people;
  const server = tables.servers.get(channel?.server_id ?? '');
  if (!server || !channel) return [];
  return server.members
    .filter((member) => memberSees(server, channel, member))
    .map((member) => member.person_id);
}

/** All channels, threads and conversations that somebody may read, where those stand in lists. */
export function placesOf(tables: Tables, personId: string): Place[] {
  return [tables.channels, tables.threads, tables.conversations]
    .flatMap((table) => [...table.keys()])
    .flatMap((id) => (sees(tables, personId, id) ? (placeOf(tables, id) ?? []) : []))
    .filter(({ conversation }) => !conversation?.setup);
}

/** A message that is there and that the person can read. */
export function requireMessage(tables: Tables, me: Account, id: string): MessageRow {
  const message = tables.messages.get(id);
  if (!message || message.removed_at || !sees(tables, me._id, message.channel_id)) {
    throw notFound('message');
  }
  return message;
}

/** The server that a channel or thread belongs to. Conversations have none. */
export const serverOf = (tables: Tables, placeId: string): ServerRow | undefined =>
  tables.servers.get(placeOf(tables, placeId)?.room ?? '');

/** Whether the server of that channel or thread gives the person a permission. */
export function isPermitted(
  tables: Tables,
  me: Account,
  placeId: string,
  permission: PermissionName,
): boolean {
  const server = serverOf(tables, placeId);
  return server !== undefined && permissionsOf(server, me._id).includes(permission);
}

/** Whether the person may act on what others wrote there. */
export const moderates = (tables: Tables, me: Account, placeId: string): boolean =>
  isPermitted(tables, me, placeId, 'can_manage_messages');

/** Whether the person may pin there: in a conversation everybody may. */
export const mayPin = (tables: Tables, me: Account, placeId: string): boolean =>
  placeOf(tables, placeId)?.conversation !== undefined || moderates(tables, me, placeId);

export function requirePlace(tables: Tables, me: Account, id: string): Place {
  const place = placeOf(tables, id);
  if (!place || !sees(tables, me._id, id)) throw notFound('channel');
  return place;
}

export function requireServer(tables: Tables, me: Account, id: string): ServerRow {
  const server = tables.servers.get(id);
  if (!server || !memberOf(server, me._id)) throw notFound('server');
  return server;
}

export function requirePermission(server: ServerRow, me: Account, permission: PermissionName) {
  if (!permissionsOf(server, me._id).includes(permission)) throw forbidden();
}

/** Everything the person is addressed as. */
export function audiencesOf(tables: Tables, me: Account): string[] {
  const subjects = [...tables.servers.values()].flatMap((server) => {
    const member = memberOf(server, me._id);
    return member ? subjectsOf(server, member) : [];
  });
  return [...new Set([`user:${me._id}`, ...subjects])];
}
