/**
 * Rows by id.
 *
 * A row is replaced, never edited in place: `changed` hears of every change, so that the file on
 * disk follows.
 */
export class Table<Row extends object> extends Map<string, Row> {
  changed = () => {};

  override set(id: string, row: Row) {
    super.set(id, row);
    this.changed();
    return this;
  }

  override delete(id: string) {
    const was = super.delete(id);
    if (was) this.changed();
    return was;
  }

  /** Replaces some fields of a row that is there. */
  patch(id: string, fields: Partial<Row>): Row {
    const row = this.get(id);
    if (!row) throw new Error(`No row "${id}"`);
    const next = { ...row, ...fields };
    this.set(id, next);
    return next;
  }

  find(fits: (row: Row) => unknown): Row | undefined {
    for (const row of this.values()) if (fits(row)) return row;
  }

  filter(fits: (row: Row) => unknown): Row[] {
    return [...this.values()].filter(fits);
  }
}
