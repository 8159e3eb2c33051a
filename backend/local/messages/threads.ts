import { change, tellMessage } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { MessageRow, Thread } from '#backend/local/storage/rows.ts';

/** Gives a message a thread of its own. */
export function startThread(
  backend: Backend,
  starter: MessageRow,
  { title, tags = [], at = starter.created_at }: { title: string; tags?: string[]; at?: number },
): Thread {
  const thread: Thread = {
    _id: crypto.randomUUID(),
    parent_id: starter.channel_id,
    starter_id: starter._id,
    created_at: at,
    name: title,
    tags,
    archived: false,
    mark: null,
  };
  backend.tables.threads.set(thread._id, thread);
  backend.hub.fire(`threads:parent:${thread.parent_id}`);
  change(backend, starter._id, { thread_id: thread._id });
  return thread;
}

export function changeThread(backend: Backend, id: string, fields: Partial<Thread>) {
  const { tables, hub } = backend;
  const { parent_id, starter_id } = tables.threads.patch(id, fields);
  hub.fire(`threads:${id}`, `threads:parent:${parent_id}`);
  const starter = tables.messages.get(starter_id);
  if (starter) tellMessage(backend, starter);
}
