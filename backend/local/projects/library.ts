/** The files that were shared in a project. They belong to their messages; names are the library's own. */
import { authorName } from '#backend/local/people/people.ts';
import { requireGroup, requireProject } from '#backend/local/projects/rights.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { MessageFile } from '#backend/records/message.ts';
import type { LibraryFile } from '#backend/records/project.ts';
import { plainLetters } from '#common/search/plain-letters.ts';

/** `place` is that among the files of its message, where one may stand twice. */
type Shared = { row: MessageRow; file: MessageFile; place: number };

/**
 * The second file of message m1 is "m1:1". This is also the key in the filed table, so a file's
 * place in its message must not shift.
 */
const idOf = ({ row, place }: Shared) => `${row._id}:${place}`;

/**
 * Goes place by place, the group itself before its threads, so the result is not in order of time.
 * Callers that need an order have to sort.
 */
function sharedIn({ threads, messages }: Tables, groupId: string): Shared[] {
  const places = [groupId, ...threads.filter(inGroup(groupId)).map(({ _id }) => _id)];
  return places
    .flatMap((id) => messages.in(id).filter((row) => row.files.length && !row.removed_at))
    .flatMap((row) => row.files.map((file, place) => ({ row, file, place })));
}

const inGroup =
  (groupId: string) =>
  ({ parent_id }: { parent_id: string }) =>
    parent_id === groupId;

/**
 * A name given in the library wins over the one in the message, which stays untouched. threadId
 * and threadName are left out for a file shared in the group itself.
 */
function libraryFile(tables: Tables, groupId: string, shared: Shared): LibraryFile {
  const { row, file } = shared;
  const fileId = idOf(shared);
  const thread = tables.threads.get(row.channel_id);
  return {
    fileId,
    name: tables.filed.get(fileId)?.name ?? file.name,
    type: file.type,
    ...(thread && { threadId: thread._id, threadName: thread.name }),
    authorName: authorName(tables, row.author_id),
    sharedAt: row.created_at,
    groupId,
    channelId: row.channel_id,
    messageId: row._id,
  };
}

/** Removed ones can be brought back for as long as their message is there. */
function requireFile({ tables }: Call, groupId: string, fileId: string): Shared {
  const [messageId = '', place = ''] = fileId.split(':');
  const row = tables.messages.get(messageId);
  const file = row?.files[Number(place)];
  // A thread's messages belong to the group above it, others to the channel they stand in. A file
  // from another group is refused just like one that doesn't exist.
  const home = tables.threads.get(row?.channel_id ?? '')?.parent_id ?? row?.channel_id;
  if (!row || row.removed_at || !file || home !== groupId) throw notFound('file');
  return { row, file, place: Number(place) };
}

export const library: Router<'projects'> = {
  files({ groupId, sort = 'newest', limit, offset = 0, search = '', source }, call) {
    requireGroup(call, groupId);
    const { tables } = call;
    const words = plainLetters(search.trim());
    // With source "bot", rows by authors in the bots table pass; with another source, the rest;
    // without one, both. The search comes after libraryFile, so it looks at the names as renamed.
    // Empty words are part of any name and let everything through.
    const found = sharedIn(tables, groupId)
      .filter(({ row }) => !source || (source === 'bot') === tables.bots.has(row.author_id))
      .filter((shared) => !tables.filed.get(idOf(shared))?.removed)
      .map((shared) => ({ size: shared.file.size, file: libraryFile(tables, groupId, shared) }))
      .filter(({ file }) => plainLetters(file.name).includes(words));
    // "newest" finds all files equal here and leaves the decision to sharedAt in the sort below,
    // which also breaks ties of name and size.
    const order = {
      newest: () => 0,
      name: (a: Found, b: Found) => a.file.name.localeCompare(b.file.name),
      size: (a: Found, b: Found) => b.size - a.size,
    }[sort];
    const files = found
      .sort((a, b) => order(a, b) || b.file.sharedAt - a.file.sharedAt)
      .map(({ file }) => file);
    // With 45 files found, limit 20 and offset 20, this gives those at 20 to 39, and more is true
    // because 45 is over 40.
    return { files: files.slice(offset, offset + limit), more: files.length > offset + limit };
  },

  file({ groupId, fileId }, call) {
    requireGroup(call, groupId);
    const { tables } = call;
    const shared = sharedIn(tables, groupId).find((one) => idOf(one) === fileId);
    // A removed file reads as null and not as a refusal, the same as one whose message is gone.
    if (!shared || tables.filed.get(fileId)?.removed) return null;
    const { url, size, width, height } = shared.file;
    return {
      ...libraryFile(tables, groupId, shared),
      ...{ url, size },
      ...(width !== undefined && { width, height }),
    };
  },

  fileRename: ({ name, ...file }, call) => changeFile(call, file, { name }),
  fileRemove: (file, call) => changeFile(call, file, { removed: true }),
  fileRestore: (file, call) => changeFile(call, file, { removed: false }),
};

/**
 * Carries the size for sorting only, as a LibraryFile is handed out without it.
 */
type Found = { size: number; file: LibraryFile };

function changeFile(
  call: Call,
  { groupId, fileId }: { groupId: string; fileId: string },
  fields: { name?: string; removed?: boolean },
) {
  requireProject(call, groupId);
  requireFile(call, groupId, fileId);
  const { filed } = call.tables;
  // Earlier fields are kept, so a new name outlasts removing and restoring. group_id is what
  // forgetWork goes by when the project is deleted.
  filed.set(fileId, { ...filed.get(fileId), group_id: groupId, ...fields });
  tellProject(call, groupId);
}
