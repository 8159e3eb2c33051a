/*
 * Compares a backend that holds 100,000 messages with one that holds 100, for sending a message
 * and for listing the newest, and then times a start on the large folder beside a plain read of
 * its database. The folders outlive the backends that filled them, which is how the last
 * comparison finds the same records again. They are made as the module loads and removed once
 * everything is measured.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { startBackend } from '#backend/local/start-backend.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';

const FEW = 100;
const MANY = 100_000;
const SENDS = 200;
const STARTS = 5;

const folders = { few: folder(), many: folder() };

function folder() {
  return mkdtempSync(join(tmpdir(), 'plenora-bench-'));
}

/** Somebody who writes in a channel that holds so many messages. */
async function openFilled(folder: string, count: number) {
  const backend = await startBackend({ folder, mail: () => {} });
  const { id, token } = backend.newPerson('ann');
  const channelId = backend.tables.channels.find(({ name }) => name === 'general')?._id ?? '';
  backend.writeMessages(channelId, id, count);
  const rpc = createRpc({ baseUrl: backend.address, token });
  return {
    send: () => rpc.messages.send({ channelId, text: 'One more' }),
    list: () => rpc.messages.list({ channelId, limit: 50 }),
    close: backend.close,
  };
}

/** The same records, read with nothing around them. */
function readAll(folder: string) {
  const database = new Database(join(folder, 'records.db'));
  // `raw` gives each record as an array of its columns, so the text is the first and only element.
  const rows = database.prepare('SELECT row FROM messages').raw().all() as [string][];
  // The parsed values are dropped; parsing them is part of the work that is timed.
  for (const [row] of rows) JSON.parse(row);
  database.close();
}

/** What the backend of this machine takes for its records, as they become many. */
export default async function benchRecords(): Promise<Figure[]> {
  const few = await openFilled(folders.few, FEW);
  const many = await openFilled(folders.many, MANY);
  // Each send adds a record, so both channels grow a little while they are measured.
  const sent = await compare(SENDS, many.send, few.send);
  const listed = await compare(SENDS, many.list, few.list);
  // The starts below open the large folder again, so the backend that filled it has to be closed
  // first.
  await Promise.all([few.close(), many.close()]);

  // The time of a start includes closing that backend again, which also frees the folder for the
  // next one.
  const started = await compare(
    STARTS,
    async () => (await startBackend({ folder: folders.many })).close(),
    () => readAll(folders.many),
  );
  for (const folder of Object.values(folders)) rmSync(folder, { recursive: true });
  return [
    { name: 'send into 100,000 messages, beside 100', unit: 'ms', ...sent },
    { name: 'read the newest 50 of 100,000, beside 100', unit: 'ms', ...listed },
    { name: 'start with 100,000 messages, beside reading them', unit: 'ms', ...started },
  ];
}
