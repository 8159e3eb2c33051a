/**
 * Reads what is left in damaged records.
 *
 * The pages of a table are a tree. Beyond a bad one the others are still there, though nothing leads to
 * them: where one table alone misses some, they are that table's.
 */
import { copyOf } from '#backend/local/storage/copies.ts';
import { openPages, type StoredRow } from '#backend/local/storage/sqlite-pages.ts';

/**
 * The id and the text of each row, by table, in the order in which they were made. What there is a copy
 * of comes twice, and may be damaged in one of them.
 */
export function salvage(path: string, tables: readonly string[]) {
  const pages = openPages(path);
  const reached = new Set<number>();
  const rows = new Map<string, StoredRow[]>();
  const broken: StoredRow[][] = [];

  for (const [table, root] of findRoots()) {
    const found: StoredRow[] = [];
    rows.set(table, found);
    if (!follow(root, found)) broken.push(found);
  }
  const [missing, ...others] = broken;
  if (missing && !others.length) for (const row of lostRows()) missing.push(row);
  return tables.map((table) => {
    const found = [table, copyOf(table)].flatMap((name) => rows.get(name) ?? []);
    return [table, readable(found)] as const;
  });

  /**
   * Where each table begins. The list of tables may be what is damaged, so it is sought in all pages:
   * there is a copy of it.
   */
  function findRoots(): Map<string, number> {
    const roots = new Map([['sqlite_master', 1]]);
    for (let number = 1; number <= pages.count; number++) {
      const page = pages.read(number);
      if (!page || !('rows' in page)) continue;
      for (const { values } of page.rows) {
        const [type, name, , root] = values;
        if (values.length !== 5 || type !== 'table') continue;
        if (typeof name === 'string' && typeof root === 'number') roots.set(name, root);
      }
    }
    return roots;
  }

  /** Gives whether the whole tree below could be read. */
  function follow(number: number, found: StoredRow[]): boolean {
    // Damaged pages can lead in a circle.
    const page = reached.has(number) ? undefined : pages.read(number);
    if (!page) return false;
    reached.add(number);
    if ('children' in page)
      return page.children.map((child) => follow(child, found)).every(Boolean);
    found.push(...page.rows);
    return true;
  }

  function lostRows(): StoredRow[] {
    const free = pages.readFree();
    // What people have deleted must not come back.
    if (!free) return [];
    const found: StoredRow[] = [];
    for (let number = 1; number <= pages.count; number++) {
      if (reached.has(number) || free.has(number)) continue;
      const page = pages.read(number);
      if (page && 'rows' in page) found.push(...page.rows);
    }
    return found;
  }
}

const readable = (found: readonly StoredRow[]) =>
  found
    .toSorted((a, b) => a.place - b.place)
    .flatMap(({ values: [id, text] }): [id: string, text: string][] =>
      typeof id === 'string' && typeof text === 'string' ? [[id, text]] : [],
    );
