import type { Tables } from '#backend/local/tables.ts';

/** What a bot is asked for by a ticket, with everything that was answered so far. */
export function orderOf({ work }: Tables, ticketId: string): string {
  const { key = '', title = '', detail = '' } = work.get(ticketId) ?? {};
  const answers = work
    .filter(({ goalId }) => goalId === ticketId)
    .flatMap(({ title: asked, responses }) => responses.map(({ text }) => `- ${asked} ${text}`));
  return [
    `Work on the ticket "${title}" (${key}), and set it to done once it is.`,
    detail,
    answers.length && `What was answered:\n${answers.join('\n')}`,
  ]
    .filter(Boolean)
    .join('\n\n');
}
