import { change, tellMessage } from '#backend/local/messages/posting.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { peopleIn, placeOf } from '#backend/local/shared/rights.ts';
import type { MessageRow, Thread } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

type NewThread = { title: string; tags?: string[]; at: number };

/** Gives a message a thread of its own. */
export function startThread(backend: Backend, starter: MessageRow, fields: NewThread): Thread {
  const thread = addThread(backend, starter.channel_id, starter._id, fields);
  change(backend, starter._id, { thread_id: thread._id });
  return thread;
}

/** A forum's post is a thread that begins with its own message, which is still to be written. */
export const startPost = (backend: Backend, forumId: string, fields: NewThread): Thread =>
  addThread(backend, forumId, crypto.randomUUID(), fields);

function addThread(
  backend: Backend,
  parent_id: string,
  starter_id: string,
  { title: name, tags = [], at: created_at }: NewThread,
): Thread {
  const { tables, hub } = backend;
  const _id = crypto.randomUUID();
  const mark = null;
  const thread = { _id, parent_id, starter_id, created_at, name, tags, archived: false, mark };
  tables.threads.set(_id, thread);
  // The bots of its channel work in it, too.
  hub.fire(`threads:parent:${parent_id}`, `bots:room:${placeOf(tables, parent_id)?.room}`);
  if (tables.projects.has(parent_id)) tellProject(backend, parent_id);
  return thread;
}

/** Posts used to stand in their forum, where nobody could read them whole. */
export function moveOldPosts({ channels, threads, messages }: Tables) {
  for (const { _id, parent_id, starter_id } of threads.values()) {
    const starter = messages.get(starter_id);
    if (starter?.channel_id !== parent_id || channels.get(parent_id)?.type !== 'forum') continue;
    messages.delete(starter_id);
    messages.set(starter_id, { ...starter, channel_id: _id, thread_id: null });
  }
}

/** What a channel tells: of a forum, the messages that its posts begin with. */
export function messagesOf({ channels, threads, messages }: Tables, id: string) {
  if (channels.get(id)?.type !== 'forum') return messages.in(id);
  return threads
    .filter(({ parent_id }) => parent_id === id)
    .flatMap(({ starter_id }) => messages.get(starter_id) ?? [])
    .sort((a, b) => a.created_at - b.created_at);
}

/** Hangs a thread under another channel, whose readers then read it. */
export function moveThread(backend: Backend, id: string, fields: Partial<Thread>) {
  const { tables, hub } = backend;
  const before = tables.threads.get(id);
  changeThread(backend, id, fields);
  if (!before) return;
  for (const parentId of [before.parent_id, fields.parent_id]) {
    hub.fire(`threads:parent:${parentId}`);
    if (parentId && tables.projects.has(parentId)) tellProject(backend, parentId);
  }
  const room = placeOf(tables, id)?.room;
  hub.change('threads', `room:${room}`, id);
  // Who had it open may not see it any more, others have it unread, and other bots work in it.
  hub.fire(
    `messages:channel:${id}`,
    `bots:room:${room}`,
    ...peopleIn(tables, room ?? '').map((one) => `reads:user:${one}`),
  );
}

export function changeThread(backend: Backend, id: string, fields: Partial<Thread>) {
  const { tables, hub } = backend;
  const { parent_id, starter_id } = tables.threads.patch(id, fields);
  hub.fire(`threads:${id}`, `threads:parent:${parent_id}`);
  if (tables.projects.has(parent_id)) tellProject(backend, parent_id);
  const starter = tables.messages.get(starter_id);
  if (starter) tellMessage(backend, starter);
}
