/*
 * Reads, writes and moderates the messages of channels, threads and forums. What puts new words
 * into a place goes through requireWritable and the checks on its content, then to write,
 * writePost or change for storing. Removing marks a row and leaves it where it is, so list has to
 * skip such rows, restore can take the mark away, and a resent client key still finds its message.
 * Link previews wait until the message is saved.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { previewLinks } from '#backend/local/messages/link-previews.ts';
import { messageRecord, passOn } from '#backend/local/messages/message-records.ts';
import { change } from '#backend/local/messages/posting.ts';
import { unreadIn } from '#backend/local/messages/reads.ts';
import { requireWritable, write, writePost } from '#backend/local/messages/writing.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  moderates,
  type Place,
  requireMessage,
  requirePlace,
  sees,
  serverOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { messageFile } from '#backend/local/shared/uploads.ts';
import type { MessageRow, Upload } from '#backend/local/storage/rows.ts';
import { isBelow } from '#backend/permission-names/ranks.ts';

// As long as the notice that offers it stays, and some time to spare.
const RESTORE_MS = 30_000;

export const messages: Router<'messages'> = {
  list({ channelId, limit, since = Number.POSITIVE_INFINITY, newer = 0 }, { me, tables }) {
    if (!sees(tables, me._id, channelId)) return null;
    const all = tables.messages.in(channelId);
    const stands = (row: MessageRow | undefined) => row && !row.removed_at;
    // From there both ways, so that a long history costs no more than a short one.
    let start = all.findLastIndex((row) => row.created_at <= since) + 1;
    let end = start;
    // Only rows that stand use up the limit, so removed ones in between do not shorten a page. Of
    // ten messages, a limit of 3 moves start from 10 to 7, and end stays 10.
    for (let left = limit; left && start > 0; ) if (stands(all[--start])) left--;
    for (let left = newer; left && end < all.length; ) if (stands(all[end++])) left--;
    // In that example latest holds, as 9 is below 10, and done does not, as 0 is less than 7. If
    // nothing stands, both searches give -1: that makes latest true by itself, while done needs
    // its second test.
    return {
      messages: all
        .slice(start, end)
        .filter(stands)
        .map((row) => messageRecord(tables, row, me._id)),
      latest: all.findLastIndex(stands) < end,
      done: all.findIndex(stands) >= start || !all.some(stands),
      unreadFrom: unreadIn(tables, me._id, channelId)?.first.created_at ?? null,
    };
  },

  send({ channelId, text, key, replyTo, files = [], post: forumPost }, call) {
    const { me, tables } = call;
    // Looked up before any check, so that a client repeating a call whose answer got lost gets the
    // first id again, even if the place no longer takes messages.
    const sent = key && tables.messages.sentWith(me._id, key);
    if (sent) return sent;

    const place = requireWritable(call, channelId);
    requireWords(text, files);
    if (isForum(place) !== (forumPost !== undefined)) throw noPost();
    if (replyTo && tables.messages.get(replyTo)?.channel_id !== channelId) {
      throw notFound('message');
    }
    // Each file is checked here, so one foreign key refuses the message before anything is
    // written.
    const draft = {
      text,
      files: files.map(({ key, ...file }) => messageFile(requireUpload(call, key), file)),
      reply_to: replyTo ?? null,
      client_key: key ?? null,
    };
    const message = forumPost
      ? writePost(call, place, forumPost, draft)
      : write(call, place, draft);
    call.records.onceSaved(() => previewLinks(call, message));
    return message._id;
  },

  poll({ channelId, question, answers, multi }, call) {
    const place = requireWritable(call, channelId);
    if (isForum(place)) throw noPost();
    const poll = { answers, multi, closed: false, votes: {} };
    return write(call, place, { text: question, poll })._id;
  },

  vote({ id, answer }, call) {
    const message = requireMessage(call.tables, call.me, id);
    const { poll } = message;
    requireWritable(call, message.channel_id);
    if (!poll || answer >= poll.answers.length) throw notFound('answer');
    if (poll.closed) throw new Refusal(400, 'CLOSED', 'This poll has ended.');
    // Picking again takes a pick back. With [0, 1] in a multi poll, answer 1 leaves [0]; in a
    // single poll, [0] becomes [1] on answer 1 and empty on answer 0. Whoever has no pick left
    // loses their entry in votes.
    const { [call.me._id]: picked = [], ...votes } = poll.votes;
    const others = poll.multi ? picked.filter((one) => one !== answer) : [];
    const next = picked.includes(answer) ? others : [...others, answer];
    change(call, id, {
      poll: { ...poll, votes: next.length ? { ...votes, [call.me._id]: next } : votes },
    });
  },

  closePoll({ id }, call) {
    const { poll, author_id } = requireMessage(call.tables, call.me, id);
    if (!poll) throw notFound('poll');
    if (author_id !== call.me._id) throw forbidden();
    change(call, id, { poll: { ...poll, closed: true } });
  },

  forward({ id, to }, call) {
    const message = requireMessage(call.tables, call.me, id);
    if (message.kind !== 'text' && message.kind !== 'bot') throw notFound('message');
    const place = requireWritable(call, to);
    if (isForum(place)) throw noPost();
    write(call, place, { forwarded: passOn(message) });
  },

  edit({ id, text }, call) {
    const message = requireMessage(call.tables, call.me, id);
    if (message.author_id !== call.me._id || message.kind !== 'text') throw forbidden();
    requireWritable(call, message.channel_id);
    // The files stay as they were, so a message that has some may lose all its words.
    requireWords(text, message.files);
    change(call, id, { text, edited_at: call.now() });
    call.records.onceSaved(() => previewLinks(call, { ...message, text }, message.text));
  },

  remove({ id }, call) {
    const message = requireMessage(call.tables, call.me, id);
    requireSay(call, message);
    change(call, id, { removed_at: call.now() });
    if (message.author_id !== call.me._id) logRemoval(call, message);
  },

  restore({ id }, call) {
    const { me, tables, now } = call;
    const message = tables.messages.get(id);
    // Having nothing to bring back is an ordinary answer here, not a refusal; the id in the result
    // tells that it worked.
    if (!message?.removed_at || !sees(tables, me._id, message.channel_id)) return {};
    requireSay(call, message);
    // Exactly 30 seconds after the removal it still works, one millisecond later it does not.
    if (message.removed_at + RESTORE_MS < now()) return {};
    change(call, id, { removed_at: null });
    return { id };
  },

  react({ id, emoji }, call) {
    const { reactions } = requireMessage(call.tables, call.me, id);
    const me = call.me._id;
    const held = reactions.find((reaction) => reaction.emoji === emoji) ?? { emoji, people: [] };
    const people = held.people.includes(me)
      ? held.people.filter((person) => person !== me)
      : [...held.people, me];
    // held is a new object if nobody has used the emoji yet, so looking for it by identity tells
    // replacing from adding. The filter afterwards drops an emoji whose last person has taken it
    // back.
    const next = reactions.includes(held)
      ? reactions.map((reaction) => (reaction === held ? { emoji, people } : reaction))
      : [...reactions, { emoji, people }];
    change(call, id, { reactions: next.filter((reaction) => reaction.people.length) });
  },

  typing({ channelId }, call) {
    requireWritable(call, channelId);
    call.typing.start(channelId, call.me._id);
  },

  typers({ channelId }, { me, tables, typing }) {
    requirePlace(tables, me, channelId);
    return [...typing.in(channelId)]
      .filter(([id]) => id !== me._id)
      .map(([id, until]) => ({ id, name: authorName(tables, id), until }));
  },
};

/**
 * A thread below a forum takes plain messages, so only the forum itself counts.
 */
const isForum = ({ channel, thread }: Place) => channel?.type === 'forum' && !thread;

const noPost = () =>
  new Refusal(400, 'NO_POST', 'Forums take posts with a title, other channels messages.');

function requireWords(text: string, files: unknown[]) {
  if (!text.trim() && !files.length) {
    throw new Refusal(400, 'EMPTY', 'There is nothing in that message.');
  }
}

/** Whether a message stands is up to its author and the moderators. */
function requireSay({ me, tables }: Call, { author_id, channel_id }: MessageRow) {
  if (author_id === me._id) return;
  const server = serverOf(tables, channel_id);
  const [mine, theirs] = [me._id, author_id].map((id) => memberOf(server, id));
  // An author without a member row ranks below any member. Rank is not enough, though: the caller
  // must also moderate this channel.
  const isAbove = mine && (!theirs || isBelow(theirs, mine));
  if (!isAbove || !moderates(tables, me, channel_id)) throw forbidden();
}

function logRemoval(call: Call, { channel_id, author_id }: MessageRow) {
  const server = serverOf(call.tables, channel_id);
  const target = authorName(call.tables, author_id);
  const mod = { action: 'deleted', target };
  // The log belongs to a server, so a removal in a place without one is not logged.
  if (!server) return;
  logAct(call, server._id, { kind: 'moderation', targetId: author_id, targetName: target, mod });
}

/** Only one's own files can be sent. */
function requireUpload({ me, tables }: Call, key: string): Upload {
  const upload = tables.uploads.get(key);
  // An unknown key and somebody else's file get the same answer, which does not tell whether the
  // key exists.
  if (upload?.owner_id !== me._id) throw notFound('file');
  return upload;
}
