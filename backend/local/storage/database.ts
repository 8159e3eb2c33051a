/**
 * The file that records are kept in: for each table its rows as JSON by id, in the order in which
 * they were made.
 */
import {
  chmodSync,
  closeSync,
  existsSync,
  openSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
} from 'node:fs';
import { dirname } from 'node:path';
import Database from 'libsql';
import { hasCopy, makeCopy } from '#backend/local/storage/copies.ts';
import { salvage } from '#backend/local/storage/salvage.ts';

/** A row that was changed; without one it is gone. */
type RowChange = { table: string; id: string; row: object | undefined };

/** Rows by table. */
export type KeptRows = Map<string, [id: string, row: object][]>;

/**
 * Rises only with what older programs can't read. Those from before there was one have 0, and read the
 * same.
 */
const VERSION = 1;

// Whoever ended just now may still be closing the file.
const WAIT_MS = 5_000;

type RecordsFile = Omit<ReturnType<typeof open>, 'rows'>;

/**
 * Opens the file, or makes it, and reads everything in it. Without a path it is all in memory.
 *
 * A damaged file is put aside, and what can still be read of it goes into a new one. Of vital tables that
 * is everything, unless several pages are damaged or the disk had no room for their copies.
 */
export function openDatabase(
  path: string | undefined,
  tables: string[],
  vital: string[] = [],
  freeBytes = freeBytesBeside,
): { file: RecordsFile; rows: KeptRows; wasDamaged: boolean } {
  const start = () => open(path, tables, path && hasRoom(path, freeBytes(path)) ? vital : []);
  try {
    const { rows, ...file } = start();
    return { file, rows, wasDamaged: false };
  } catch (failure) {
    if (!path || !isDamage(failure)) throw failure;
    const aside = replaceDamaged(path, tables);
    console.error(
      `The records were damaged. What could be read was kept; the rest is in ${aside}.`,
    );
    const { rows, ...file } = start();
    return { file, rows, wasDamaged: true };
  }
}

/** The old file stays in its place until the new one is whole: the disk may have no room for that yet. */
function replaceDamaged(path: string, tables: string[]): string {
  const fresh = `${path}.new`;
  for (const part of [fresh, `${fresh}-wal`]) rmSync(part, { force: true });
  const { write, close } = open(fresh, tables, []);
  try {
    write(changesOf(readDamaged(path, tables)));
  } finally {
    close();
  }
  const aside = putAside(path);
  renameSync(fresh, path);
  return aside;
}

export function* changesOf(rows: KeptRows): Iterable<RowChange> {
  for (const [table, held] of rows) for (const [id, row] of held) yield { table, id, row };
}

/** Moves a file that can't be read out of the way. Answers where it is now. */
export function putAside(path: string): string {
  const time = new Date().toISOString().replace(/\D/g, '');
  const aside = path.replace(/(?=\.\w+$)/, `-unreadable-${time}`);
  renameSync(path, aside);
  // The newest changes may be in there.
  if (existsSync(`${path}-wal`)) renameSync(`${path}-wal`, `${aside}-wal`);
  return aside;
}

function open(path: string | undefined, tables: string[], copied: string[]) {
  if (path) {
    // SQLite would open it to everybody; the files that it puts beside get the same rights.
    closeSync(openSync(path, 'a', 0o600));
    chmodSync(path, 0o600);
  }
  const database = new Database(path ?? ':memory:');
  try {
    // Rows are held in memory too: nobody else may change them.
    database.exec(`
      PRAGMA busy_timeout = ${WAIT_MS};
      PRAGMA locking_mode = EXCLUSIVE;
      PRAGMA synchronous = FULL;
    `);
    const version = requireOwn(database);
    startLog(database);
    for (const table of tables) {
      database.exec(
        `CREATE TABLE IF NOT EXISTS "${table}" (id TEXT PRIMARY KEY NOT NULL, row TEXT NOT NULL)`,
      );
    }
    if (path) {
      mendIndexes(database);
      for (const table of copied) keepCopy(database, table);
      copySchema(database);
    }
    // Saying it again would be a write, and the disk may be full.
    if (version !== VERSION) database.exec(`PRAGMA user_version = ${VERSION}`);
    const rows: KeptRows = new Map(
      tables.map((table) => [table, [...read(database, table, hasCopy(database, table))]]),
    );
    const put = statements(
      (table) =>
        `INSERT INTO "${table}" VALUES (?, ?) ON CONFLICT (id) DO UPDATE SET row = excluded.row`,
    );
    const remove = statements((table) => `DELETE FROM "${table}" WHERE id = ?`);
    let isFilled = false;
    return { rows, write, fill, close: () => close(database) };

    function statements(sql: (table: string) => string) {
      return new Map(tables.map((table) => [table, database.prepare(sql(table))]));
    }

    function write(changes: Iterable<RowChange>) {
      together(database, () => {
        // A small row might find room in what the file has already taken.
        if (isFilled) database.exec('CREATE TABLE too_much AS SELECT zeroblob(1000000)');
        for (const { table, id, row } of changes) {
          if (row) put.get(table)?.run(id, JSON.stringify(row));
          else remove.get(table)?.run(id);
        }
      });
    }

    /** As if the disk had no room for more, or had some again. */
    function fill(full: boolean) {
      isFilled = full;
      database.exec(`PRAGMA max_page_count = ${full ? 1 : 2 ** 31}`);
    }
  } catch (failure) {
    close(database);
    throw failure;
  }
}

/** Writes all of it down, or nothing. */
function together(database: Database.Database, change: () => void) {
  database.exec('BEGIN IMMEDIATE');
  try {
    change();
    database.exec('COMMIT');
  } catch (failure) {
    // A full disk has ended it already.
    if (database.inTransaction) database.exec('ROLLBACK');
    throw failure;
  }
}

/** Leaves the records of a newer program as they are. Gives the version of these. */
function requireOwn(database: Database.Database): number {
  const [version] = database.prepare('PRAGMA user_version').raw().get() as [number];
  if (version > VERSION) {
    throw new Error('a newer Plenora wrote them. Start that one; they stay as they are.');
  }
  return version;
}

/** A damaged index lets everything be read, and then refuses each change. */
function mendIndexes(database: Database.Database) {
  const isWhole = () => {
    const [word] = database.prepare('PRAGMA integrity_check(1)').raw().get() as [string];
    return word === 'ok';
  };
  if (isWhole()) return;
  together(database, () => {
    database.exec('REINDEX');
    // Where more than an index is damaged, all stays as it is until it has been read.
    if (!isWhole()) throw new DamageError('The records are damaged');
  });
}

/**
 * Whether there is room for copies. They may be as large as all the rest, and stand in the log as well
 * while they are made: what little is left on a disk is for what people write.
 */
function hasRoom(path: string, free: number): boolean {
  return free > 2 * (statSync(path, { throwIfNoEntry: false })?.size ?? 0);
}

function freeBytesBeside(path: string): number {
  const { blocks, bavail, bsize } = statfsSync(dirname(path));
  // What has no bounds, as a folder in memory may, tells of no blocks at all.
  return blocks ? bavail * bsize : Number.POSITIVE_INFINITY;
}

function keepCopy(database: Database.Database, table: string) {
  if (hasCopy(database, table)) return;
  try {
    together(database, () => makeCopy(database, table));
  } catch (failure) {
    // The next start tries again.
    if (!cantWrite(failure)) throw failure;
  }
}

/** Tells which pages are whose, should the list itself be damaged. */
function copySchema(database: Database.Database) {
  try {
    database.exec(`
      CREATE TABLE IF NOT EXISTS schema_copy (type, name, tbl_name, rootpage, sql);
      INSERT INTO schema_copy SELECT * FROM sqlite_master EXCEPT SELECT * FROM schema_copy;
    `);
  } catch (failure) {
    if (!cantWrite(failure)) throw failure;
  }
}

/** Makes changes quick. A full disk has no room for the log: then they are slower until the next start. */
function startLog(database: Database.Database) {
  try {
    database.exec('PRAGMA journal_mode = WAL');
  } catch (failure) {
    if (!cantWrite(failure)) throw failure;
  }
}

// Each value that comes as bytes costs more than to read it; but some rows are long.
const PIECE = 32;

/**
 * Rows come as bytes, several at once and a line for each id and text: as text, one that is no longer
 * UTF-8 would end the whole process.
 */
function* read(
  database: Database.Database,
  table: string,
  isCopied: boolean,
): Iterable<[string, object]> {
  const piece = database
    .prepare(
      `SELECT max(place), count(*), CAST(group_concat(id || char(10) || row, char(10)) AS BLOB)
       FROM (SELECT rowid AS place, id, row FROM "${table}" WHERE rowid > ? ORDER BY rowid LIMIT ?)`,
    )
    .raw();
  let from = 0;
  /** Rows up to here come one by one. */
  let unclear = 0;
  for (;;) {
    const size = from < unclear ? 1 : PIECE;
    const [last, count, bytes] = piece.get(from, size) as [number | null, number, Buffer];
    if (last === null) return;
    const text = bytes.toString();
    const lines = size === 1 ? cutLast(text) : text.split('\n');
    if (lines.length !== 2 * count) {
      // JSON has no line ends of its own: an id has, or something is damaged.
      unclear = last;
      continue;
    }
    for (let index = 0; index < lines.length; index += 2) {
      const id = lines[index] ?? '';
      const row = parse(lines[index + 1] ?? '');
      if (row) yield [id, row];
      // Its copy may be whole.
      else if (isCopied) throw new DamageError(`The record "${id}" of "${table}" is damaged`);
      // It stays in the file.
      else console.error(`The record "${id}" of "${table}" can't be read.`);
    }
    from = last;
  }
}

function cutLast(text: string): [id: string, row: string] {
  const end = text.lastIndexOf('\n');
  return [text.slice(0, end), text.slice(end + 1)];
}

function parse(text: string): object | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function readDamaged(path: string, tables: string[]): KeptRows {
  const rows: KeptRows = new Map();
  for (const [table, found] of salvage(path, tables)) {
    const held = found.flatMap(([id, text]): [string, object][] => {
      const row = parse(text);
      return row ? [[id, row]] : [];
    });
    rows.set(table, [...new Map(held)]);
  }
  return rows;
}

class DamageError extends Error {
  readonly code = 'SQLITE_CORRUPT';
}

const codeOf = (failure: unknown) =>
  failure instanceof Error && 'code' in failure ? String(failure.code) : '';

const isDamage = (failure: unknown) => /^SQLITE_(CORRUPT|NOTADB)/.test(codeOf(failure));

export const isFull = (failure: unknown) => /^(SQLITE_FULL|ENOSPC)/.test(codeOf(failure));

/** The disk is full, or this user has had their share of it. */
const cantWrite = (failure: unknown) =>
  isFull(failure) || /^SQLITE_IOERR_WRITE/.test(codeOf(failure));

/** Closing alone lets go of the file only once its statements are collected. */
function close(database: Database.Database) {
  try {
    database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL');
    database.prepare('SELECT count(*) FROM sqlite_master').get();
  } catch {
    // What was answered is on disk already.
  }
  database.close();
}
