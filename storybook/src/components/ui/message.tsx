/**
 * The blocks that a message is laid out with: a face in the margin, and everything else along the one
 * edge where text starts.
 */
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Message = styledElement(
  'div',
  'message',
  'relative grid grid-cols-[var(--face)_minmax(0,1fr)] gap-x-gap px-margin py-0.75',
);

export const MessageAvatar = styledElement('div', 'message-avatar', 'mt-0.5 flex justify-center');

export const MessageContent = styledElement(
  'div',
  'message-content',
  'col-start-2 flex min-w-0 flex-col text-read',
);

export const MessageHeader = styledElement(
  'div',
  'message-header',
  'flex min-h-5.5 min-w-0 items-baseline gap-1.75 text-read',
);
