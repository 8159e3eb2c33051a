/*
 * Turns stored message rows into what one reader is given. messageRecord is the way in, and has
 * the parts that depend on other rows or on the reader, such as quotes, polls and threads, made by
 * the helpers below. They look up names and rights at the time of the call, so the same row can
 * give two readers different records. Nothing here writes to the tables.
 */
import { unreadIn } from '#backend/local/messages/reads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { placeOf, sees } from '#backend/local/shared/rights.ts';
import type { Forward, MessageRow, Poll } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { type BotReply, botText, type ReplyPart } from '#backend/records/bot-reply.ts';
import type {
  ForwardedMessage,
  MessageQuote,
  MessageRecord,
  MessageThread,
  PollRecord,
  Reaction,
} from '#backend/records/message.ts';

/** A message as one reader sees it. */
export function messageRecord(tables: Tables, row: MessageRow, readerId: string): MessageRecord {
  // What is named here stays out of `fields`: some of it is rewritten below, and the rest, such as
  // client_key, isn't told to readers. A new field of the row goes out to everybody unless it is
  // named here too.
  const {
    _id,
    files,
    reply_to,
    reactions,
    thread_id,
    client_key,
    removed_at,
    written_by,
    request_id,
    earlier_ids,
    steps_taken,
    order,
    poll,
    forwarded,
    ...fields
  } = row;
  const record = {
    ...fields,
    id: _id,
    author_name: authorName(tables, row.author_id),
    attachments: files,
    reply_to: reply_to ? quote(tables, reply_to) : null,
    reactions: reactions.map((reaction) => reactionRecord(tables, reaction, readerId)),
    thread: thread_id ? threadSummary(tables, thread_id, readerId) : null,
    forwarded: forwarded ? forwardRecord(tables, forwarded, readerId) : null,
    poll: poll ? pollRecord(poll, readerId) : null,
  };
  return record.kind === 'bot' ? { ...record, data: replyFor(record.data, readerId) } : record;
}

/** Warns everybody but who asked that a step which waits for a yes isn't theirs. */
function replyFor(reply: BotReply, readerId: string): BotReply {
  const waits = (part: ReplyPart) => part.type === 'approval' && part.status === 'pending';
  // The person it was made for, and a reply with nothing pending, get the reply unchanged.
  if (reply.for_id === readerId || !reply.parts.some(waits)) return reply;
  // Makes new parts, because the stored reply is shared by all readers.
  const parts = reply.parts.map((part) => (waits(part) ? { ...part, unasked: true } : part));
  return { ...reply, parts };
}

/** What a message says in words: a bot's reply is made of parts. */
export const textOf = (row: MessageRow): string =>
  row.kind === 'bot' ? botText(row.data) : row.text;

/** A message as another one passes it on; without a word of its own it still comes from its source. */
export function passOn(row: MessageRow): Forward {
  const { author_id, created_at: at, channel_id, files, forwarded } = row;
  const text = textOf(row);
  // A chain of forwards without words leads back to the first source, so its author and channel
  // are kept, not those of whoever passed it on.
  if (forwarded && !text) return forwarded;
  return { author_id, at, channel_id, text, files: files.map(({ name }) => name) };
}

function quote(tables: Tables, id: string): MessageQuote {
  const row = tables.messages.get(id);
  if (!row || row.removed_at) return { id, gone: true };
  // Through passOn, a quoted forward without words shows the words of its source, while time and
  // author below stay those of the quoted message.
  const { text, files } = passOn(row);
  return {
    id,
    at: row.created_at,
    author_id: row.author_id,
    author_name: authorName(tables, row.author_id),
    text,
    files: files.length,
    bot: row.kind === 'bot',
  };
}

/** Where it came from is told to those who can see that place. */
function forwardRecord(
  tables: Tables,
  { author_id, channel_id, ...said }: Forward,
  readerId: string,
): ForwardedMessage {
  // A thread's name goes before that of its channel. The channel's id is taken out of what is
  // said, and `from` is left out for those who can't see the place.
  const { thread, channel } = placeOf(tables, channel_id) ?? {};
  const from = thread?.name ?? (channel && `#${channel.name}`);
  return {
    ...said,
    author_name: authorName(tables, author_id),
    ...(from && sees(tables, readerId, channel_id) && { from }),
  };
}

function pollRecord({ answers, votes, multi, closed }: Poll, readerId: string): PollRecord {
  // Votes hold the indexes picked by each person. With ann on [0, 1] and ben on [1], the answers
  // count 1 and 2, but there are 2 voters.
  const picks = Object.values(votes);
  return {
    answers: answers.map((text, index) => ({
      text,
      count: picks.filter((picked) => picked.includes(index)).length,
      mine: votes[readerId]?.includes(index) ?? false,
    })),
    multi,
    voters: picks.length,
    closed,
  };
}

function reactionRecord(
  tables: Tables,
  { emoji, people }: MessageRow['reactions'][number],
  readerId: string,
): Reaction {
  const names = people.map((id) => authorName(tables, id));
  return { emoji, count: people.length, mine: people.includes(readerId), names };
}

function threadSummary(tables: Tables, id: string, readerId: string): MessageThread | null {
  const thread = tables.threads.get(id);
  // It may have been moved to where others read.
  if (!thread || !sees(tables, readerId, id)) return null;
  const replies = tables.messages.in(id).filter((row) => !row.removed_at);
  // Messages lie in the order of their times, so the last that isn't removed is the newest.
  // Without one, `last_at` falls back to the time of the message that the thread started from,
  // then to 0.
  const latest = replies.at(-1);
  return {
    id,
    name: thread.name,
    count: replies.length,
    archived: thread.archived,
    unread: unreadIn(tables, readerId, id) !== undefined,
    last_at: latest?.created_at ?? tables.messages.get(thread.starter_id)?.created_at ?? 0,
    latest: latest
      ? {
          author_id: latest.author_id,
          author: authorName(tables, latest.author_id),
          bot: latest.kind === 'bot',
          text: passOn(latest).text,
          at: latest.created_at,
        }
      : null,
  };
}
