/**
 * A second copy of a table's rows, on pages of its own.
 *
 * The database itself keeps it up to date, so that it also holds what older programs write, which know
 * nothing of it.
 */
import type Database from 'libsql';

export const copyOf = (table: string) => `${table}_copy`;

export const hasCopy = (database: Database.Database, table: string) =>
  !!database.prepare('SELECT 1 FROM sqlite_master WHERE name = ?').get(copyOf(table));

/** Rows have the same place in both, which tells their order. */
export function makeCopy(database: Database.Database, table: string) {
  const copy = copyOf(table);
  database.exec(`
    CREATE TABLE "${copy}" (id TEXT NOT NULL, row TEXT NOT NULL);
    INSERT INTO "${copy}" (rowid, id, row) SELECT rowid, id, row FROM "${table}";
    CREATE TRIGGER "${copy}_insert" AFTER INSERT ON "${table}" BEGIN
      INSERT INTO "${copy}" (rowid, id, row) VALUES (new.rowid, new.id, new.row);
    END;
    CREATE TRIGGER "${copy}_update" AFTER UPDATE ON "${table}" BEGIN
      UPDATE "${copy}" SET row = new.row WHERE rowid = new.rowid;
    END;
    CREATE TRIGGER "${copy}_delete" AFTER DELETE ON "${table}" BEGIN
      DELETE FROM "${copy}" WHERE rowid = old.rowid;
    END;
  `);
}
