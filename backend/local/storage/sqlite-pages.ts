/**
 * The pages of an SQLite file, read without SQLite, which refuses a file whose first pages are damaged.
 *
 * Only as much of the format as it takes to find the rows of tables.
 */
import { readFileSync } from 'node:fs';

type Value = string | number | null;

export type StoredRow = { readonly place: number; readonly values: readonly Value[] };

/** A page of a table: one that leads to others, or one that holds rows. */
export type TablePage = { readonly children: readonly number[] } | { readonly rows: StoredRow[] };

const BRANCH = 5;
const LEAF = 13;
const FILE_HEADER = 100;
const USUAL_SIZE = 4096;
/** How many bytes a number takes, by its type. */
const NUMBER_SIZES = [0, 1, 2, 3, 4, 6, 8, 8];

/** Numbers are given from 1 on, as the pages themselves name one another. */
export function openPages(path: string) {
  const file = readFileSync(path);
  const isHeaded =
    file.length > FILE_HEADER && file.toString('latin1', 0, 15) === 'SQLite format 3';
  const size = (isHeaded && file.readUInt16BE(16)) || USUAL_SIZE;
  const usable = size - (isHeaded ? file.readUInt8(20) : 0);
  const count = Math.floor(file.length / size);

  function bytesOf(page: number): Buffer {
    if (page < 1 || page > count) throw new RangeError(`There is no page ${page}`);
    return file.subarray((page - 1) * size, page * size);
  }

  /** Nothing for a page that is damaged or holds something else. */
  function read(number: number): TablePage | undefined {
    try {
      const page = bytesOf(number);
      const start = number === 1 ? FILE_HEADER : 0;
      const kind = page.readUInt8(start);
      if (kind !== LEAF && kind !== BRANCH) return;
      const cells = Array.from({ length: page.readUInt16BE(start + 3) }, (_, index) =>
        page.readUInt16BE(start + (kind === LEAF ? 8 : 12) + 2 * index),
      );
      if (kind === LEAF) return { rows: cells.flatMap((at) => readRow(page, at) ?? []) };
      const children = cells.map((at) => page.readUInt32BE(at));
      return { children: [...children, page.readUInt32BE(start + 8)] };
    } catch {
      return;
    }
  }

  function readRow(page: Buffer, at: number): StoredRow | undefined {
    try {
      const [length, afterLength] = readNumber(page, at);
      const [place, start] = readNumber(page, afterLength);
      return { place, values: readValues(readContent(page, start, length)) };
    } catch {
      // The others of its page may be whole.
      return;
    }
  }

  /** What has no room on its page goes on in others, each of which names the next. */
  function readContent(page: Buffer, start: number, length: number): Buffer {
    if (length > count * size) throw new RangeError(`No row has ${length} bytes`);
    const most = usable - 35;
    if (length <= most) return page.subarray(start, start + length);
    const least = Math.floor(((usable - 12) * 32) / 255) - 23;
    const even = least + ((length - least) % (usable - 4));
    const here = even <= most ? even : least;

    const parts = [page.subarray(start, start + here)];
    let next = page.readUInt32BE(start + here);
    for (let left = length - here; left > 0; left -= usable - 4) {
      const more = bytesOf(next);
      parts.push(more.subarray(4, 4 + Math.min(left, usable - 4)));
      next = more.readUInt32BE(0);
    }
    return Buffer.concat(parts);
  }

  /** The pages that hold nothing any more, though what they held still stands there. */
  function readFree(): Set<number> | undefined {
    const free = new Set<number>();
    try {
      const header = bytesOf(1);
      const total = header.readUInt32BE(36);
      let list = header.readUInt32BE(32);
      while (list && !free.has(list)) {
        free.add(list);
        const page = bytesOf(list);
        for (let index = page.readUInt32BE(4); index > 0; index--) {
          free.add(page.readUInt32BE(4 + 4 * index));
        }
        list = page.readUInt32BE(0);
      }
      return free.size === total ? free : undefined;
    } catch {
      return;
    }
  }

  return { count, read, readFree };
}

/** The types of all values come first, then the values. */
function readValues(content: Buffer): Value[] {
  const [end, first] = readNumber(content, 0);
  const values: Value[] = [];
  let from = end;
  for (let at = first; at < end; ) {
    const [type, next] = readNumber(content, at);
    at = next;
    const length = type < 12 ? (NUMBER_SIZES[type] ?? 0) : Math.floor((type - 12) / 2);
    if (from + length > content.length) throw new RangeError('The row is cut off');
    if (type > 12 && type % 2) values.push(content.toString('utf8', from, from + length));
    else values.push(type > 0 && type < 6 ? content.readIntBE(from, length) : null);
    from += length;
  }
  return values;
}

/** Seven bits in each byte, and the eighth says that more follow; the ninth byte counts whole. */
function readNumber(bytes: Buffer, at: number): [value: number, next: number] {
  let value = 0;
  for (let index = 0; index < 8; index++) {
    const byte = bytes.readUInt8(at + index);
    value = value * 128 + (byte % 128);
    if (byte < 128) return [value, at + index + 1];
  }
  return [value * 256 + bytes.readUInt8(at + 8), at + 9];
}
