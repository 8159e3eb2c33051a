import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { worksIn } from '#backend/local/shared/bots.ts';
import type { Conversation } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/**
 * What one of its people calls it: a group by its own name, others by who else is in it. Whoever is
 * alone there with bots is in company, too.
 */
export function conversationName(
  tables: Tables,
  { _id, people, group, bot_id }: Conversation,
  readerId: string,
): string {
  if (group?.name) return group.name;
  if (bot_id) return authorName(tables, bot_id);
  const others = people.filter((id) => id !== readerId).map((id) => authorName(tables, id));
  if (others.length) return others.join(', ');
  const bots = tables.bots.filter((bot) => worksIn(tables, bot, _id));
  return bots.map(({ name }) => name).join(', ') || 'Just you';
}

/** Tells its people, and those who have just left it, that it changed. */
export function tellConversation({ hub }: Backend, people: string[]) {
  hub.fire('presence:online', ...people.flatMap((id) => [`dms:user:${id}`, `reads:user:${id}`]));
}
