/*
 * Serves threads under a channel, project or conversation: starting, listing, changing and moving
 * them. `parent_id` says where a thread stands now and `from_id` where it stood before it was
 * moved, if it was. Reads check that the person sees the place and then build records for that
 * reader, with their own unread state. Changes to the thread itself go through `requireManaged`
 * first, which finds the thread, checks rights and refuses where writing isn't possible.
 */
import { messageRecord, passOn } from '#backend/local/messages/message-records.ts';
import { counts } from '#backend/local/messages/read-marks.ts';
import { setRead, unreadIn } from '#backend/local/messages/reads.ts';
import {
  changeThread,
  messagesOf,
  moveThread,
  startThread,
} from '#backend/local/messages/threads.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { mayEdit, requireProject } from '#backend/local/projects/rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  isPermitted,
  placeOf,
  requireMessage,
  requirePlace,
  sees,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Thread } from '#backend/local/storage/rows.ts';
import { markOf } from '#backend/records/mark.ts';
import type { MessageRecord } from '#backend/records/message.ts';
import type { ThreadRecord } from '#backend/records/thread.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

const TITLE_LENGTH = 60;

export const threads: Router<'threads'> = {
  create({ messageId }, call) {
    const message = requireMessage(call.tables, call.me, messageId);
    // A message has one thread at most. Asking again gives the same id, even to somebody who may
    // read here but not write.
    if (message.thread_id) return message.thread_id;
    if (requireWritable(call, message.channel_id).thread) {
      throw new Refusal(400, 'IN_THREAD', "A thread can't start inside another one.");
    }
    const title = titleOf(passOn(message).text);
    return startThread(call, message, { title, at: call.now() })._id;
  },

  list({ channelId }, call) {
    requirePlace(call.tables, call.me, channelId);
    // Open threads come before archived ones, and within each group the latest activity comes
    // first.
    return threadsBelow(call, channelId).sort(
      (a, b) => Number(a.archived) - Number(b.archived) || lastAt(b) - lastAt(a),
    );
  },

  forum({ channelId, tags, limit }, call) {
    requirePlace(call.tables, call.me, channelId);
    // A post whose starter is removed or hidden from the reader is left out. Any one of the tags
    // is enough, and no tags means no filter. Order goes by creation, so replies don't lift a
    // post.
    const posts = threadsBelow(call, channelId)
      .filter((post) => post.starter && (!tags.length || post.tags.some((t) => tags.includes(t))))
      .sort((a, b) => b.created_at - a.created_at);
    // With a limit of 20, 20 posts are done and 21 are not.
    return { posts: posts.slice(0, limit), done: posts.length <= limit };
  },

  get({ threadId }, call) {
    const { me, tables } = call;
    const thread = tables.threads.get(threadId);
    if (!thread || !sees(tables, me._id, threadId)) return null;
    const { name, mark, archived } = thread;
    return {
      name,
      mark,
      archived,
      manage: manages(call, thread),
      project: tables.projects.has(thread.parent_id),
      moved: thread.from_id !== undefined,
      starter: starterOf(call, thread),
    };
  },

  archive({ threadId, archived }, call) {
    requireManaged(call, threadId);
    changeThread(call, threadId, { archived });
  },

  setMark({ threadId, icon, color }, call) {
    requireManaged(call, threadId);
    changeThread(call, threadId, { mark: markOf({ icon, color }) });
  },

  rename({ threadId, name }, call) {
    requireManaged(call, threadId);
    changeThread(call, threadId, { name });
  },

  pin({ threadId, pinned }, call) {
    requireManaged(call, threadId);
    changeThread(call, threadId, { pinned });
  },

  markUnread({ threadId }, call) {
    const { me, tables } = call;
    requirePlace(tables, me, threadId);
    // The mark goes one millisecond before the last message that counts for this person: for one
    // made at 1,000 it is 999. If none counts, nothing changes.
    const last = messagesOf(tables, threadId).findLast((row) => counts(row, me._id));
    if (last) setRead(call, me._id, threadId, last.created_at - 1);
  },

  move({ threadId, groupId }, call) {
    const { _id, parent_id, from_id } = requireManaged(call, threadId);
    if (groupId === null) {
      // Covers a thread that was never moved as well as one whose channel has since been deleted.
      if (!from_id || !call.tables.channels.has(from_id)) {
        throw new Refusal(409, 'NO_CHANNEL', 'The channel that it came from is gone.');
      }
      moveThread(call, _id, { parent_id: from_id, from_id: undefined, card: undefined });
      return;
    }
    requireProject(call, groupId);
    // A thread stays in its room, since other people would read it elsewhere. The refusal doesn't
    // admit that the project exists.
    if (placeOf(call.tables, groupId)?.room !== placeOf(call.tables, _id)?.room) {
      throw notFound('project');
    }
    if (groupId === parent_id) return;
    // `from_id` keeps the first place through several moves: from general to project A it becomes
    // general, and on to B it stays so. Back at that first place it is cleared, and the thread no
    // longer counts as moved.
    const goesHome = groupId === from_id;
    moveThread(call, _id, {
      parent_id: groupId,
      from_id: goesHome ? undefined : (from_id ?? parent_id),
      card: undefined,
    });
  },
};

/** The first line of a message, or as many of its words as a title holds. */
function titleOf(text: string): string {
  const [line = ''] = snippet(text, { lines: true }).split('\n');
  // Spreading splits by code points, so the cut can't halve an emoji that takes two UTF-16 units.
  const letters = [...line];
  if (letters.length <= TITLE_LENGTH) return line || 'Thread';
  // The cut may fall inside a word, so the last blank and what follows it are dropped. Exactly 60
  // letters stay whole.
  const cut = letters.slice(0, TITLE_LENGTH).join('');
  // Where words have no blanks between them, there is none to cut at.
  return `${cut.replace(/\s+\S*$/, '')}…`;
}

/**
 * A thread without replies is ranked by its own start.
 */
const lastAt = ({ last_at, created_at }: ThreadRecord) => last_at ?? created_at;

/**
 * Doesn't check whether the reader sees the parent; callers do that with `requirePlace`
 * beforehand.
 */
function threadsBelow(call: Call, parentId: string): ThreadRecord[] {
  const { me, tables } = call;
  return tables.threads
    .filter(({ parent_id }) => parent_id === parentId)
    .map((thread) => {
      const { _id: id, name, tags, mark, created_at, archived, starter_id } = thread;
      // The starter isn't a reply, even where it lies in the thread itself. `at(-1)` below takes
      // the last row for the newest, so the table must give rows oldest first.
      const replies = tables.messages
        .in(id)
        .filter((row) => !row.removed_at && row._id !== starter_id);
      return {
        id,
        name,
        tags,
        mark,
        count: replies.length,
        created_at,
        last_at: replies.at(-1)?.created_at ?? null,
        archived,
        unread: unreadIn(tables, me._id, id) !== undefined,
        starter: starterOf(call, thread),
      };
    });
}

/** A thread that was moved has other readers than the message that it started from. */
function starterOf({ me, tables }: Call, { starter_id }: Thread): MessageRecord | null {
  // Rights are checked where the message lies, not where the thread stands now.
  const row = tables.messages.get(starter_id);
  return row && !row.removed_at && sees(tables, me._id, row.channel_id)
    ? messageRecord(tables, row, me._id)
    : null;
}

/** Whoever started it, those who run its channel or work on its project, and everybody in a conversation. */
function manages({ me, tables }: Call, { _id, parent_id, starter_id }: Thread): boolean {
  // Any one of these is enough.
  return (
    mayEdit(tables, me._id, parent_id) ||
    tables.messages.get(starter_id)?.author_id === me._id ||
    placeOf(tables, _id)?.conversation !== undefined ||
    isPermitted(tables, me, _id, 'can_manage_messages') ||
    isPermitted(tables, me, _id, 'can_manage_channels')
  );
}

function requireManaged(call: Call, id: string): Thread {
  const thread = call.tables.threads.get(id);
  // This comes before the check of rights, so that somebody who can't see a thread isn't told that
  // it exists.
  if (!thread || !sees(call.tables, call.me._id, id)) throw notFound('thread');
  if (!manages(call, thread)) throw forbidden();
  requireWritable(call, id);
  return thread;
}
