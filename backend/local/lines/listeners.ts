/** Who may hear what changed. */
import { knownEnvironment, meets } from '#backend/local/environments/rights.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { audiencesOf, isInRoom, permissionsOf, sees } from '#backend/local/shared/rights.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';

/**
 * Takes the tables without using them, to have the same shape as the other checks in `TOPICS`.
 */
const isOwn = (_tables: Tables, me: Account, id: string) => id === me._id;
const isMember = (tables: Tables, me: Account, id: string) => isInRoom(tables, me._id, id);
const isReader = (tables: Tables, me: Account, id: string) => sees(tables, me._id, id);
/**
 * Makes a check for one permission, so that a row of `TOPICS` can name it. A server that isn't in
 * the table gives false, whatever the permission.
 */
const holds =
  (permission: PermissionName) =>
  (tables: Tables, me: Account, id: string): boolean => {
    const server = tables.servers.get(id);
    return server !== undefined && permissionsOf(server, me._id).includes(permission);
  };
/**
 * The id is a bot's, not a person's. Once the bot is gone from the table, nobody hears its topics.
 */
const hearsBot = (tables: Tables, me: Account, id: string) => {
  const bot = tables.bots.get(id);
  return bot !== undefined && knowsBot(tables, me._id, bot);
};

/** Who may hear that a live topic fired. */
const TOPICS: [prefix: string, (tables: Tables, me: Account, id: string) => boolean][] = [
  ['users:', (_, me, id) => id === me.auth_id],
  ['members:user:', isOwn],
  ['members:server:', isMember],
  ['servers:', isOwn],
  ['channels:server:', isMember],
  ['grants:server:', isMember],
  ['grants:user:', hearsBot],
  ['invites:server:', isMember],
  ['audit:server:', holds('can_view_audit_log')],
  ['reports:server:', holds('can_timeout')],
  ['voice:server:', isMember],
  ['voice:dm:', isReader],
  ['messages:channel:', isReader],
  ['messages:author:', hearsBot],
  ['typing:channel:', isReader],
  ['pins:channel:', isReader],
  ['threads:parent:', isReader],
  ['threads:', isReader],
  ['dms:user:', isOwn],
  ['reads:user:', isOwn],
  ['prefs:user:', isOwn],
  ['mentions:user:', isOwn],
  ['keys:user:', isOwn],
  ['emoji:server:', isMember],
  ['presence:online', () => true],
  ['bots:room:', isMember],
  ['bots:user:', isOwn],
  ['bots:key:', hearsBot],
  ['memories:bot:', hearsBot],
  ['screen:user:', isOwn],
  ['project:channel:', isReader],
  ['cards:user:', isOwn],
  ['environments:target:', (tables, me, target) => meets({ tables, me }, target)],
  ['environments:server:', isMember],
  ['environments:user:', isOwn],
  ['environments:', (tables, me, id) => knownEnvironment({ tables, me }, id) !== undefined],
  ['attention:', (tables, me, audience) => audiencesOf(tables, me).includes(audience)],
];

/**
 * The first prefix that fits decides, so in `TOPICS` a longer prefix has to stand before a shorter
 * one that it begins with. Were "threads:" before "threads:parent:", the topic "threads:parent:c1"
 * would be checked as a place called "parent:c1". A topic that fits no prefix is refused.
 */
export function mayHear(tables: Tables, me: Account, topic: string): boolean {
  const found = TOPICS.find(([prefix]) => topic.startsWith(prefix));
  // The check gets what follows the prefix: "pins:channel:c1" is asked about as "c1".
  return found?.[1](tables, me, topic.slice(found[0].length)) ?? false;
}

/** Who may watch a group's records change. */
export function mayWatch(tables: Tables, me: Account, group: string): boolean {
  // "room:r1" gives the kind "room" and the id "r1". A group of another kind, or one with nothing
  // after its colon, leaves `kind` undefined, falls through both conditions and ends as false.
  const [, kind, id = ''] = /^(channel|user|room):(.+)$/.exec(group) ?? [];
  if (kind === 'channel') return sees(tables, me._id, id);
  if (kind === 'room') return isInRoom(tables, me._id, id);
  return kind === 'user' && id === me._id;
}
