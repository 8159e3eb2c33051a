/*
 * Clears the rows that hang on an id once that id is gone. Rows of workers and of attended go
 * whatever the id stood for. Work, schedules, memory, library entries and card texts go only where
 * the id was a project's.
 */
import type { Backend } from '#backend/local/shared/backend.ts';

/** What belongs to a place, bot or person that is gone goes with it. */
export function forgetWork({ tables }: Backend, goneId: string) {
  const { projects, work, workers, filed, projectMemory, schedules, cardTexts, attended } = tables;
  for (const { bot_id, thread_id } of workers.values()) {
    if (bot_id === goneId || thread_id === goneId) workers.delete(bot_id);
  }
  for (const key of attended.keys()) if (key.startsWith(`${goneId}/`)) attended.delete(key);
  // The delete itself tells whether there was such a project, so the id of a bot or thread ends
  // here.
  if (!projects.delete(goneId)) return;
  for (const { id, group_id } of work.values()) if (group_id === goneId) work.delete(id);
  for (const { id, group_id } of schedules.values()) {
    if (group_id === goneId) schedules.delete(id);
  }
  for (const { id, group_id } of projectMemory.values()) {
    if (group_id === goneId) projectMemory.delete(id);
  }
  for (const [id, { group_id }] of filed) if (group_id === goneId) filed.delete(id);
  for (const surface of cardTexts.keys()) {
    if (surface.startsWith(`card:${goneId}:`)) cardTexts.delete(surface);
  }
}
