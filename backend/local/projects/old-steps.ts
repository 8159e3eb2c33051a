import { stepsOf } from '#backend/local/projects/steps.ts';
import { openQuestion } from '#backend/local/projects/ticket-work.ts';
import type { Tables } from '#backend/local/tables.ts';

/** Older records hold how many of a ticket's lines are done, with the one that its bot asks about. */
export function nameOldSteps(tables: Tables) {
  for (const { bot_id, group_id, ticket_id, done } of [...tables.workers.values()]) {
    if (typeof done !== 'number') continue;
    const ticket = tables.work.get(ticket_id);
    const question = openQuestion(tables, bot_id, group_id);
    const passed = (ticket ? stepsOf(ticket) : []).slice(0, done);
    const asked = passed.find(({ text }) => text === question?.title);
    if (question && asked) tables.work.patch(question.id, { step: asked.id });
    const over = passed.filter((step) => step !== asked);
    tables.workers.patch(bot_id, { done: over.map(({ id }) => id) });
  }
}
