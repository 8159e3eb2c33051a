/** Which connectors a bot has where it is asked. */
import { type Link, linksOf } from '#backend/local/connectors/links.ts';
import { attachedTo, setupOf } from '#backend/local/environments/environments.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { worksIn } from '#backend/local/shared/bots.ts';
import { memberOf, placeOf } from '#backend/local/shared/rights.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

type Known = Pick<Backend, 'tables' | 'address'>;
type Place = { bot?: BotRow | undefined; placeId: string; askerId: string };

/**
 * Those of the bot or its project, and those that everybody in the server gets. The same service in
 * both is the one that is nearer.
 */
export function linksFor(backend: Known, { bot, placeId, askerId }: Place): Link[] {
  const { tables } = backend;
  const channel = placeOf(tables, placeId)?.channel;
  const serverId = channel?.server_id ?? bot?.room ?? '';
  // In a conversation, only who belongs to the bot's server has what is shared there.
  const isMember = memberOf(tables.servers.get(serverId), askerId) !== undefined;
  const own =
    (bot && attachedTo(tables, `user:${bot.id}`)) ??
    (channel?.bot_project ? setupOf(tables, channel._id) : undefined);
  const shared = isMember ? attachedTo(tables, `server:${serverId}`) : undefined;
  const links: Link[] = [];
  for (const environment of new Set([own, shared])) {
    if (!environment?.name) continue;
    const further = linksOf(backend, environment);
    links.push(...further.filter(({ url }) => !links.some((known) => isSame(known.url, url))));
  }
  return links;
}

export const isSame = (one: string, other: string): boolean =>
  one.replace(/\/+$/, '') === other.replace(/\/+$/, '');

/** All that can be called in a channel, whichever of its bots then answers. */
export function linksIn(backend: Known, placeId: string, askerId: string): Link[] {
  const { tables } = backend;
  const bots = tables.bots.filter((bot) => !bot.paused && worksIn(tables, bot, placeId));
  const links = bots.flatMap((bot) => linksFor(backend, { bot, placeId, askerId }));
  return [...new Map(links.map((link) => [link.command, link])).values()];
}
