import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { MessageTable } from '#backend/local/shared/message-table.ts';
import type {
  Account,
  BotRow,
  ChannelRow,
  Conversation,
  Invite,
  ServerRow,
  Session,
  Thread,
  Upload,
} from '#backend/local/shared/rows.ts';
import { Table } from '#backend/local/shared/table.ts';

function createTables() {
  return {
    accounts: new Table<Account>(),
    sessions: new Table<Session>(),
    servers: new Table<ServerRow>(),
    channels: new Table<ChannelRow>(),
    threads: new Table<Thread>(),
    conversations: new Table<Conversation>(),
    messages: new MessageTable(),
    bots: new Table<BotRow>(),
    invites: new Table<Invite>(),
    uploads: new Table<Upload>(),
    /** How far somebody has read a channel: "<person>/<channel>" to a time. */
    reads: new Table<{ until: number }>(),
    /** The shared documents of card texts, by surface. */
    cardTexts: new Table<{ state: string }>(),
  };
}

export type Tables = ReturnType<typeof createTables>;

export type Records = Awaited<ReturnType<typeof openRecords>>;

/** All records, in memory and, when there is a folder, in one file of it. */
export async function openRecords(folder?: string) {
  const tables = createTables();
  const file = folder && join(folder, 'records.json');
  if (file) {
    await mkdir(folder, { recursive: true });
    await load(file, tables);
  }

  let changed = false;
  let writing = Promise.resolve();
  let next: Promise<void> | undefined;

  async function write(path: string) {
    changed = false;
    const text = JSON.stringify(
      Object.fromEntries(Object.entries(tables).map(([name, table]) => [name, [...table]])),
    );
    try {
      await writeFile(`${path}.new`, text, { mode: 0o600 });
      await rename(`${path}.new`, path);
    } catch (failure) {
      changed = true;
      throw failure;
    }
  }

  /** Resolves once everything changed so far is on disk. Those who wait at once share a write. */
  function saved(): Promise<void> {
    if (!file || (!changed && !next)) return writing;
    next ??= writing
      .catch(() => {})
      .then(() => {
        next = undefined;
        writing = write(file);
        return writing;
      });
    return next;
  }

  for (const table of Object.values(tables)) {
    table.changed = () => {
      if (!file || changed) return;
      changed = true;
      saved().catch((failure) => console.error("[backend] Couldn't save", failure));
    };
  }

  return { tables, saved };
}

async function load(file: string, tables: Tables) {
  let text: string;
  try {
    text = await readFile(file, 'utf8');
  } catch (failure) {
    if (failure instanceof Error && 'code' in failure && failure.code === 'ENOENT') return;
    throw failure;
  }
  // Our own file, written whole or not at all.
  const kept = JSON.parse(text) as Record<string, [string, never][]>;
  for (const [name, table] of Object.entries(tables)) {
    for (const [id, row] of kept[name] ?? []) table.set(id, row);
  }
  for (const { _id, removed_at } of [...tables.messages.values()]) {
    // The time to bring it back is over.
    if (removed_at) tables.messages.delete(_id);
  }
}
