/** Decisions and learnings of a project, one file for each subject, which its bots keep between threads. */
import { authorName } from '#backend/local/people/people.ts';
import { requireProject } from '#backend/local/projects/rights.ts';
import type { MemoryRow } from '#backend/local/projects/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { MemoryFile } from '#backend/records/project.ts';

const MOST_FILES = 200;

type Words = Pick<MemoryRow, 'name' | 'description' | 'text'>;

/**
 * The order goes by character codes, so "Zebra" comes before "apple".
 */
export const memoryOf = ({ projectMemory }: Tables, groupId: string): MemoryRow[] =>
  projectMemory
    .filter(({ group_id }) => group_id === groupId)
    .sort((a, b) => (a.name < b.name ? -1 : 1));

export const readMemory = (tables: Tables, groupId: string): MemoryFile[] =>
  memoryOf(tables, groupId).map(({ name, description, text, by_id, at }) => ({
    ...{ name, description, text, at },
    by: authorName(tables, by_id),
  }));

/** Names that differ in their capitals alone would be mixed up. */
export const memoryCalled = (tables: Tables, groupId: string, name: string) =>
  memoryOf(tables, groupId).find((file) => file.name.toLowerCase() === name.toLowerCase());

/** Writes a new file, or over the one that is given. */
export function writeMemory(
  backend: Backend,
  groupId: string,
  words: Words,
  { byId, over }: { byId: string; over?: MemoryRow | undefined },
) {
  const { tables, now } = backend;
  const taken = memoryCalled(tables, groupId, words.name);
  // Renaming "a" to "B" while there is a "b" finds that other file and is refused. Renaming "a" to
  // "A" finds the file itself and goes through.
  if (taken && taken.id !== over?.id) {
    throw new Refusal(409, 'NAME_TAKEN', `There is a file called ${taken.name} already.`);
  }
  // Only new files count against the limit; in a full project, those that are there can still be
  // changed.
  if (!over && memoryOf(tables, groupId).length >= MOST_FILES) {
    throw new Refusal(409, 'FULL', `A project keeps at most ${MOST_FILES} memory files.`);
  }
  // Keeping the id through a change or a new name replaces the row instead of adding one.
  const id = over?.id ?? crypto.randomUUID();
  // People's changes name the time of what they saw: each has one of its own.
  const at = Math.max(now(), (over?.at ?? 0) + 1);
  // Where the old file has 1000 and the clock says 1000 too, the new one gets 1001, so a change
  // that still names 1000 is refused.
  tables.projectMemory.set(id, { id, group_id: groupId, by_id: byId, at, ...words });
  tellProject(backend, groupId);
}

export const memoryProcedures: Router<'projects'> = {
  memory(change, call) {
    const { groupId, name } = change;
    requireProject(call, groupId);
    const { tables, me } = call;
    if (change.operation === 'delete') {
      const file = memoryCalled(tables, groupId, name);
      // The first try worked, and only its answer was lost.
      if (!file) return;
      requireUnchanged(file, change.at);
      tables.projectMemory.delete(file.id);
      tellProject(call, groupId);
      return;
    }
    // from is the name the file had so far. Left out, it is the name itself, and the file is
    // changed without a new name.
    const { description, text, create, from = name, at } = change;
    const words = { name, description, text };
    const there = memoryCalled(tables, groupId, name);
    // A request sent twice finds its own words in place and ends well. This has to come before the
    // check of the time, since the first try has moved that on.
    if (there?.by_id === me._id && saysSame(there, words)) return;
    // With create there is nothing to write over, so a file that has the name already makes
    // writeMemory refuse with NAME_TAKEN.
    const over = create ? undefined : memoryCalled(tables, groupId, from);
    if (!create) requireUnchanged(over, at);
    writeMemory(call, groupId, words, { byId: me._id, over });
  },
};

const saysSame = (file: Words, { name, description, text }: Words) =>
  file.name === name && file.description === description && file.text === text;

/**
 * A file that is gone is refused just like a changed one, and so is a change that names no time.
 */
function requireUnchanged(file: MemoryRow | undefined, at: number | undefined) {
  if (file && file.at === at) return;
  throw new Refusal(
    409,
    'MEMORY_CHANGED',
    'Somebody has changed this file meanwhile. Do it again to go ahead all the same.',
  );
}
