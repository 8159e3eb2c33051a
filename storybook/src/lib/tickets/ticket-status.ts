import { TICKET_STATUSES, type TicketStatus } from '#backend/records/project.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';

/** Any other status stays as it is, and so does its ticket. */
export const isTicketStatus = (status: string): status is TicketStatus =>
  (TICKET_STATUSES as readonly string[]).includes(status);

export const ticketStatusLabel = (status: string): string =>
  isTicketStatus(status) ? projectStatus(status) : `Other status: ${status} (read only)`;
