/*
 * Turns a message into what a card shows. Bot messages get their text from `botText`, others from
 * their own field; a forwarded message's text and file names follow, and an empty text leaves no
 * blank line.
 */
import { botText } from '#backend/records/bot-reply.ts';
import type { MessageRecord } from '#backend/records/message.ts';
import type { AuthorLook } from '#src/chat/lines/people.ts';
import type { MessageCardContent } from '#storybook/src/components/app/panels/message-card.tsx';

/** What a card shows of a message, wherever it stands. */
export function cardProps(message: MessageRecord, authorOf: AuthorLook) {
  const { created_at: at, attachments, forwarded } = message;
  const text = message.kind === 'bot' ? botText(message.data) : message.text;
  return {
    author: authorOf(message),
    at,
    text: [text, forwarded?.text].filter(Boolean).join('\n'),
    files: [...attachments.map(({ name }) => name), ...(forwarded?.files ?? [])],
  } satisfies MessageCardContent;
}
