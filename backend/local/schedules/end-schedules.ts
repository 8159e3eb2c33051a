import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';

/** Ends what was scheduled before somebody changed how a project's bots work, and says so at once. */
export function endSchedules({ tables, me }: Call, groupId: string) {
  const reason = `The project’s instructions have changed since, by ${authorName(tables, me._id)}.`;
  for (const { id, group_id, state } of [...tables.schedules.values()]) {
    if (group_id !== groupId || state !== 'pending') continue;
    tables.schedules.patch(id, { state: 'invalidated', reason });
  }
}
