/** A chat that somebody hands over to a project. Its coordinator reads it with their rights. */
import { z } from 'zod';
import { audienceOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { textOf } from '#backend/local/messages/message-records.ts';
import { messagesOf } from '#backend/local/messages/threads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { shorten } from '#backend/local/replies/shorten.ts';
import { botTool } from '#backend/local/replies/tool.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Account, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

const MOST_MESSAGES = 200;
const MAX_TEXT = 2_000;

const KEPT =
  'Not everybody who reads what you write can read this chat. Repeat nothing of it, and name nobody: take from it only what is to be done.';

const LINK = /\bplenora:\/\/channels\/[\w-]+\/([\w-]+)/;

/** The link in words that hand a chat over. */
export const handedOver = (text: string): string | undefined =>
  /\bpick up from\b/i.test(text) ? LINK.exec(text)?.[0] : undefined;

const chatIn = (link: string): string => LINK.exec(link)?.[1] ?? '';

export function chatAt(tables: Tables, asker: Account, link: string): MessageRow[] {
  const { id } = requirePlace(tables, asker, chatIn(link));
  return messagesOf(tables, id)
    .filter((row) => !row.removed_at)
    .slice(-MOST_MESSAGES);
}

export const handOverTools = {
  group_read: botTool({
    text: 'Reads a chat that you were given by its link, oldest message first.',
    input: z.object({ link: z.string().max(500) }),
    heard: 40_000,
    isConfidential: true,
    run({ link }, { backend: { tables }, asker, text, placeId }) {
      // They have shown this one, and no other that they can read.
      if (!text.includes(link)) throw forbidden('Nobody has given you that chat.');
      const rows = chatAt(tables, asker, link).map((row) =>
        JSON.stringify({
          from: authorName(tables, row.author_id),
          text: shorten(textOf(row), MAX_TEXT),
        }),
      );
      const { isKnown } = knownTo(tables, audienceOf(tables, placeId))(chatIn(link));
      return [...(isKnown ? [] : [KEPT]), ...rows].join('\n');
    },
  }),
};
