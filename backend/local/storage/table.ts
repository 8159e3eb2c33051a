/**
 * Rows by id.
 *
 * A row is replaced, never edited in place: `changed` hears of every change and of what stood there
 * before, so that it can be saved, or taken back.
 */
export class Table<Row extends object> extends Map<string, Row> {
  changed = (_id: string, _before: object | undefined) => {};

  override set(id: string, row: Row) {
    const before = this.get(id);
    super.set(id, row);
    this.changed(id, before);
    return this;
  }

  override delete(id: string) {
    const before = this.get(id);
    const was = super.delete(id);
    if (was) this.changed(id, before);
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

/**
 * Rows that lead to much else, such as who somebody is and where people write. The file has them twice:
 * no single bad page of it takes them away.
 */
export class VitalTable<Row extends object> extends Table<Row> {}
