/** A ticket as one text: its title is the first heading. */
import { MAX_TICKET_DETAIL, MAX_TICKET_TITLE } from '#backend/records/project.ts';

type Written = { title: string; detail: string };

export const ticketSource = ({ title, detail }: Written): string =>
  detail ? `# ${title}\n\n${detail}` : `# ${title}`;

/**
 * Undoes `ticketSource`: "# Fix\n\nMore" gives the title "Fix" and the detail "More". A first line
 * without "#" becomes the title as well, and both parts are cut to their limits.
 */
export function ticketFromSource(source: string): Written {
  const [first = '', ...others] = source.trimStart().split('\n');
  return {
    title: first
      .replace(/^#+\s*/, '')
      .trim()
      .slice(0, MAX_TICKET_TITLE),
    detail: others.join('\n').trim().slice(0, MAX_TICKET_DETAIL),
  };
}
