/*
 * Tries `openDatabase` by itself, without a backend, on files whose pages are overwritten one at a
 * time. `fill` writes a known set of rows and returns it as `written`; each test changes that set
 * along with the file, so it stays the measure of what must be found. `kindsOfPages` picks the
 * pages to harm, `spoil` overwrites them, and `expectNearlyAll` compares what is read afterwards.
 * Tables named as vital must lose nothing, the others no more than one page holds.
 */
import { closeSync, cpSync, mkdtempSync, openSync, rmSync, statSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { expect, onTestFinished, test, vi } from 'vitest';
import { changesOf, type KeptRows, openDatabase } from '#backend/local/storage/database.ts';

const TABLES = ['people', 'messages', 'marks'];
const VITAL = ['people'];
/**
 * `spoil` reckons its offsets with this, so it has to be the page size of the files.
 */
const PAGE = 4096;
/** The most rows on one page. */
const ON_PAGE = 4;

function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-salvage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/**
 * "é" takes two bytes in UTF-8, so a text of 450 characters is about 900 bytes long, and four such
 * rows fill a page.
 */
const newRows = (name: string, count: number, length: number) =>
  Array.from({ length: count }, (_, index): [string, object] => {
    // Some go on over several pages.
    const text = `${index} `.padEnd(index % 100 === 50 ? 3 * PAGE : length, 'é');
    return [`${name}/${index}`, { text }];
  });

/** A file in which the tree of the messages has three levels, and pages that hold only deleted rows. */
function fill(path: string) {
  const written: KeptRows = new Map([
    ['people', newRows('people', 60, 200)],
    ['messages', newRows('messages', 2_600, 450)],
    ['marks', newRows('marks', 2, 20)],
  ]);
  const { file } = openDatabase(path, TABLES, VITAL);
  file.write(changesOf(written));
  const messages = written.get('messages') ?? [];
  // `splice` takes the 200 rows out of `written` as well, leaving 2,400. Their deletion in the
  // file is what frees pages that still hold old rows.
  const gone = messages.splice(1_000, 200);
  file.write(gone.map(([id]) => ({ table: 'messages', id, row: undefined })));
  return { file, written };
}

/**
 * Page 1 begins at byte 0 and holds the header of the file too, so spoiling it harms more than a
 * table.
 */
function spoil(path: string, page: number, byte = 0) {
  const file = openSync(path, 'r+');
  writeSync(file, Buffer.alloc(PAGE, byte), 0, PAGE, (page - 1) * PAGE);
  closeSync(file);
}

/** One page of each kind, by what it belongs to, and the list of those that are free. */
function kindsOfPages(path: string): { name: string; page: number }[] {
  const database = new Database(path);
  // Groups the pages by owner, type and whether they are the root of their tree, and takes the
  // highest number of each group.
  const kinds = database
    .prepare(
      `SELECT name || ' ' || pagetype || iif(path = '/', ' root', '') AS name, max(pageno) AS page
       FROM dbstat GROUP BY 1`,
    )
    .all() as { name: string; page: number }[];
  // `dbstat` knows only pages in use, so the numbers up to `page_count` that it leaves out are the
  // free ones.
  const free = database.prepare('SELECT pageno FROM dbstat').raw().all() as [number][];
  const [count] = database.prepare('PRAGMA page_count').raw().get() as [number];
  database.close();
  const used = new Set(free.map(([page]) => page));
  const unused = Array.from({ length: count }, (_, index) => index + 1).filter(
    (page) => !used.has(page),
  );
  // Makes sure that there is something to try: 200 deleted rows at about four a page should free
  // some 50 pages.
  expect(unused.length).toBeGreaterThan(20);
  return [...kinds, { name: 'free', page: unused[0] ?? 0 }];
}

/** What is there is what was written, in its order, but for the rows of one page. */
function expectNearlyAll(rows: KeptRows, written: KeptRows, name: string) {
  let lost = 0;
  for (const [table, before] of written) {
    const found = rows.get(table) ?? [];
    const ids = new Set(found.map(([id]) => id));
    // Rows may be missing, but nothing else may differ. A changed row, a wrong order, one found
    // twice or a deleted one come back to life would all fail here.
    expect(found, name).toEqual(before.filter(([id]) => ids.has(id)));
    lost += before.length - found.length;
  }
  expect(lost, name).toBeLessThanOrEqual(ON_PAGE);
}

test.each([0, 0xff])('a page full of %i costs no more than its rows, and no vital ones', (byte) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = newFolder();
  const path = join(folder, 'records.db');
  const { file: first, written } = fill(path);
  first.close();
  const people = written.get('people') ?? [];
  const [[gone] = ['']] = people.splice(7, 1);
  const changed: KeptRows = new Map([['people', newRows('people', 1, 30)]]);
  people.splice(0, 1, ...(changed.get('people') ?? []));
  // Older programs know of no copies.
  const { file: older } = openDatabase(path, TABLES);
  // Written without naming vital tables, so a copy made by `fill` still has the deleted row and
  // the old first one. The opening below must bring back neither.
  older.write([{ table: 'people', id: gone, row: undefined }, ...changesOf(changed)]);
  older.close();

  const kinds = kindsOfPages(path);
  // A page that is internal but no root exists only in a tree of three levels, so this guards the
  // shape that `fill` promises.
  expect(kinds.map(({ name }) => name)).toContain('messages internal');
  for (const { name, page } of kinds) {
    // Each kind of page is spoiled in a fresh copy, so that damages don't add up.
    const spoilt = join(newFolder(), 'records.db');
    cpSync(path, spoilt);
    spoil(spoilt, page, byte);
    const { file, rows } = openDatabase(spoilt, TABLES, VITAL);
    expectNearlyAll(rows, written, name);
    expect(rows.get('people'), name).toEqual(people);
    file.write([{ table: 'messages', id: 'new', row: { text: 'Life goes on' } }]);
    file.close();
  }
});

test('copies take no room that people need, and are made once there is more', () => {
  const path = join(newFolder(), 'records.db');
  // Makes the file without naming vital tables, so there is no copy yet and `statSync` finds
  // something to measure.
  openDatabase(path, TABLES).file.close();
  const hasCopy = () => {
    const database = new Database(path);
    const found = database.prepare("SELECT 1 FROM sqlite_master WHERE name = 'people_copy'").get();
    database.close();
    return !!found;
  };

  openDatabase(path, TABLES, VITAL, () => statSync(path).size).file.close();
  expect(hasCopy()).toBe(false);
  openDatabase(path, TABLES, VITAL).file.close();
  expect(hasCopy()).toBe(true);
});

test('what was written last is found, though its program was killed and the file is damaged', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = newFolder();
  const path = join(folder, 'records.db');
  const { file: first, written } = fill(path);
  first.close();
  // It stands in the log alone, and so small a change takes no other page along.
  const newest = { text: 'Newest' };
  written.get('people')?.splice(1, 1, ['people/1', newest]);
  const { file } = openDatabase(path, TABLES);
  file.write([{ table: 'people', id: 'people/1', row: newest }]);
  const left = join(newFolder(), 'left');
  // Copied before `close`, because SQLite moves the log into the main file when the last
  // connection closes in good order.
  cpSync(folder, left, { recursive: true });
  file.close();

  // Without the first page the file has neither its header nor the list of its tables.
  spoil(join(left, 'records.db'), 1);
  const { file: mended, rows } = openDatabase(join(left, 'records.db'), TABLES);
  mended.close();
  expectNearlyAll(rows, written, 'killed');
});

test('a row that is no text any more is left out, and an odd id stops nothing', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const path = join(newFolder(), 'records.db');
  const { file } = openDatabase(path, TABLES);
  const people = [...newRows('people', 40, 20), ['two\nlines', { text: 'Odd' }]] as const;
  file.write(people.map(([id, row]) => ({ table: 'people', id, row })));
  file.close();
  const database = new Database(path);
  // The byte ff occurs nowhere in UTF-8, so this row can't be read as text. It is written past
  // `openDatabase`, which takes rows as objects.
  database.exec(`UPDATE people SET row = CAST(x'7b22ff' AS TEXT) WHERE id = 'people/7'`);
  database.close();

  const { file: again, rows } = openDatabase(path, TABLES);
  again.close();
  // Of 41 rows 40 are left, and the one whose id has a line break still stands last.
  expect(rows.get('people')).toEqual(people.filter(([id]) => id !== 'people/7'));
});
