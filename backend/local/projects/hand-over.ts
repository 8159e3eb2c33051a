/** A chat that somebody hands over to a project. Its coordinator reads it with their rights. */
import { z } from 'zod';
import { mayTell } from '#backend/local/bot-things/audience.ts';
import { textOf } from '#backend/local/messages/message-records.ts';
import { messagesOf } from '#backend/local/messages/threads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { shorten } from '#backend/local/replies/shorten.ts';
import { botTool } from '#backend/local/replies/tool.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { requirePlace, sees } from '#backend/local/shared/rights.ts';
import type { Account, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

const MOST_MESSAGES = 200;
const MAX_TEXT = 2_000;

/**
 * Goes in front of the messages wherever mayTell says no for the place that the answer is read in.
 */
const KEPT =
  'Not everybody who reads what you write can read this chat. Repeat nothing of it, and name nobody: take from it only what is to be done.';

/**
 * The whole match is the link without the words around it, and its one group is the id of the
 * place. Without the g flag, exec keeps no position between calls, so the pattern can be shared.
 */
const LINK = /\bplenora:\/\/channels\/[\w-]+\/([\w-]+)/;

/** The link in words that hand a chat over. */
export const handedOver = (text: string): string | undefined =>
  /\bpick up from\b/i.test(text) ? LINK.exec(text)?.[0] : undefined;

const chatIn = (link: string): string => LINK.exec(link)?.[1] ?? '';

export function chatAt(tables: Tables, asker: Account, link: string): MessageRow[] {
  const { id } = requirePlace(tables, asker, chatIn(link));
  // Removed messages are dropped before the cut, so they take up none of the 200 places. The
  // negative slice keeps the end of the list.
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
    // Returning nothing means that no consent is needed. Where the link is missing from the text
    // or the asker can't see the chat, run refuses by itself.
    asks({ link }, { backend: { tables }, asker, text, placeId }) {
      const chat = chatIn(link);
      // Whoever can't show it is told so, and nobody has to be asked for that.
      const isShown = text.includes(link) && sees(tables, asker._id, chat);
      if (!isShown || mayTell(tables, placeId, chat)) return;
      return {
        what: 'Take what is to be done from that chat. Not everybody here can read it, but all will see what I note down',
      };
    },
    run({ link }, { backend: { tables }, asker, by = asker, text, placeId }) {
      // They have shown this one, and no other that they can read.
      if (!text.includes(link)) throw forbidden('Nobody has given you that chat.');
      // Two people are checked: the asker in chatAt, then whoever agreed. Where no one else did,
      // by is the asker.
      const messages = chatAt(tables, asker, link);
      if (!sees(tables, by._id, chatIn(link))) {
        throw forbidden('Only somebody who reads that chat can agree to that.');
      }
      // JSON escapes line breaks, so each message stays on one line of the answer, however many
      // its text has.
      const rows = messages.map((row) =>
        JSON.stringify({
          from: authorName(tables, row.author_id),
          text: shorten(textOf(row), MAX_TEXT),
        }),
      );
      return [...(mayTell(tables, placeId, chatIn(link)) ? [] : [KEPT]), ...rows].join('\n');
    },
  }),
};
