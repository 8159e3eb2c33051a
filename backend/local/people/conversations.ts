import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Conversation } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What one of its people calls it: a group by its own name, others by who else is in it. */
export function conversationName(
  tables: Tables,
  { people, group, bot_id }: Conversation,
  readerId: string,
): string {
  if (group?.name) return group.name;
  if (bot_id) return authorName(tables, bot_id);
  const others = people.filter((id) => id !== readerId);
  return others.map((id) => authorName(tables, id)).join(', ') || 'Just you';
}

/** Tells its people, and those who have just left it, that it changed. */
export function tellConversation({ hub }: Backend, people: string[]) {
  hub.fire('presence:online', ...people.flatMap((id) => [`dms:user:${id}`, `reads:user:${id}`]));
}
