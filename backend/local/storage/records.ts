import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Hub } from '#backend/local/lines/hub.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { changesOf, isFull, openDatabase, putAside } from '#backend/local/storage/database.ts';
import { readOldRecords } from '#backend/local/storage/old-records.ts';
import { type Table, VitalTable } from '#backend/local/storage/table.ts';

export type Records = ReturnType<typeof openRecords>;

/**
 * Keeps all tables in a file of the folder, or in memory alone.
 *
 * What is made `together` is saved together, or not at all. It happens within one turn, so that
 * nobody reads or hears of what isn't saved.
 */
export function openRecords(hub: Hub, tables: Record<string, Table<object>>, folder?: string) {
  const byName = new Map(Object.entries(tables));
  /** What stood there before, for each row that is changing. */
  let changing: Map<string, Map<string, object | undefined>> | undefined;
  let isUndoing = false;
  let afterwards: (() => void)[] = [];
  let atEnd: (() => void)[] = [];

  if (folder) mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = folder && join(folder, 'records.db');
  const names = [...byName.keys()];
  const vital = names.filter((name) => byName.get(name) instanceof VitalTable);
  const { file, rows, wasDamaged } = openDatabase(path, names, vital);
  if (folder) takeOver(join(folder, 'records.json'));
  fillTables();

  function takeOver(path: string) {
    if ([...rows.values()].some((held) => held.length)) return;
    const old = readOldRecords(path);
    if (!old) return;
    for (const [table, held] of old.rows) if (rows.has(table)) rows.set(table, held);
    file.write(changesOf(rows));
    if (old.isWhole) rmSync(path);
    else console.error(`Some of the old records can't be read. They are in ${putAside(path)}.`);
  }

  function fillTables() {
    for (const [name, table] of byName) {
      for (const [id, row] of rows.get(name) ?? []) table.set(id, row);
      rows.delete(name);
      table.changed = (id, before) => changed(name, id, before);
    }
  }

  function changed(name: string, id: string, before: object | undefined) {
    if (isUndoing) return;
    if (!changing) {
      together(() => changed(name, id, before));
      return;
    }
    const held = changing.get(name) ?? new Map();
    changing.set(name, held);
    if (!held.has(id)) held.set(id, before);
  }

  function together<Result>(make: () => Result): Result {
    if (changing) return make();
    const unsaid = hub.mark();
    const befores = new Map<string, Map<string, object | undefined>>();
    changing = befores;
    let result: Result;
    try {
      result = make();
      // Each may bring others along.
      for (let run = atEnd.shift(); run; run = atEnd.shift()) attempt(run);
      if (befores.size) save(befores);
    } catch (failure) {
      afterwards = [];
      atEnd = [];
      undo(befores);
      unsaid();
      throw failure;
    } finally {
      changing = undefined;
    }
    for (const run of afterwards.splice(0)) run();
    return result;
  }

  /** Runs what follows from a change once it is saved; never when it was taken back. */
  function onceSaved(follow: () => void) {
    if (changing) afterwards.push(() => attempt(follow));
    else attempt(follow);
  }

  /**
   * Runs what belongs to a change at its end, and saves it with that: no end of the process comes between
   * them.
   */
  function savedWith(follow: () => void) {
    if (changing) atEnd.push(follow);
    else together(() => attempt(follow));
  }

  function attempt(follow: () => void) {
    try {
      follow();
    } catch (failure) {
      // The change itself stands, and its answer is on the way.
      console.error('[backend]', failure);
    }
  }

  function save(befores: Map<string, Map<string, object | undefined>>) {
    const changes = [...befores].flatMap(([table, held]) =>
      [...held.keys()].map((id) => ({ table, id, row: byName.get(table)?.get(id) })),
    );
    try {
      file.write(changes);
    } catch (failure) {
      console.error("[backend] Couldn't save", failure);
      throw notSaved(failure);
    }
  }

  function undo(befores: Map<string, Map<string, object | undefined>>) {
    isUndoing = true;
    for (const [name, held] of befores) {
      for (const [id, row] of held) {
        if (row) byName.get(name)?.set(id, row);
        else byName.get(name)?.delete(id);
      }
    }
    isUndoing = false;
  }

  return { together, onceSaved, savedWith, wasDamaged, fill: file.fill, close: file.close };
}

export const notSaved = (failure: unknown) =>
  new Refusal(
    507,
    'NOT_SAVED',
    isFull(failure)
      ? "That couldn't be saved: the disk is full."
      : "That couldn't be saved on this computer.",
  );
