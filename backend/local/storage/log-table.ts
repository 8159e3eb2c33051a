import { Table } from '#backend/local/storage/table.ts';

/**
 * Rows that never change once they are written, such as a log or a book of payments. They go only
 * with what they tell of.
 */
export class LogTable<Row extends { at: number }> extends Table<Row> {
  #groups = new Map<string, Row[]>();
  readonly #groupsOf: (row: Row) => readonly string[];

  /** `groupsOf` tells whose log a row belongs to; one may stand in several. */
  constructor(groupsOf: (row: Row) => readonly string[]) {
    super();
    this.#groupsOf = groupsOf;
  }

  override set(id: string, row: Row) {
    if (this.has(id)) throw new Error(`"${id}" is written down already`);
    for (const group of this.#groupsOf(row)) {
      const rows = this.#groups.get(group) ?? [];
      this.#groups.set(group, rows);
      // Nearly always the newest.
      rows.splice(rows.findLastIndex(({ at }) => at <= row.at) + 1, 0, row);
    }
    return super.set(id, row);
  }

  override delete(id: string) {
    const row = this.get(id);
    for (const group of row ? this.#groupsOf(row) : []) {
      const rows = this.#groups.get(group);
      if (row) rows?.splice(rows.lastIndexOf(row), 1);
    }
    return super.delete(id);
  }

  /** The oldest first. */
  in(group: string): readonly Row[] {
    return this.#groups.get(group) ?? [];
  }
}
