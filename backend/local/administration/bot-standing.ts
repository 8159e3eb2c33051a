import type { Backend } from '#backend/local/shared/backend.ts';

/** Takes away what a bot was given by name in servers that it isn't in any more. */
export function forgetBot({ tables, hub }: Backend, botId: string) {
  const subject = `user:${botId}`;
  const room = tables.bots.get(botId)?.room;
  for (const { _id, grants, bot_roles = {} } of tables.servers.values()) {
    if (_id === room) continue;
    const kept = grants.filter((grant) => grant.subject !== subject);
    if (kept.length === grants.length && !(botId in bot_roles)) continue;
    const { [botId]: _, ...others } = bot_roles;
    tables.servers.patch(_id, { grants: kept, bot_roles: others });
    hub.fire(`grants:server:${_id}`);
  }
}
