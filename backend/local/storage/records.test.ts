/*
 * Starts a real backend on a temporary folder, does something to what it keeps there, and mostly
 * starts a second one on the same folder to see what came through. The harm ranges from a copy
 * taken in mid-run and a full disk to zeroed pages, foreign content and files of the older JSON
 * kind. A run that is to be followed by another is closed first, except where the test is about a
 * process that never closes. Many tests end with a write, because a start that can only read would
 * not be enough.
 */
import {
  cp,
  mkdtemp,
  open,
  readdir,
  readFile,
  rm,
  stat,
  truncate,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { expect, onTestFinished, test, vi } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

async function newFolder() {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-records-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  return folder;
}

/**
 * Reads everything whose name begins with "records", so files put aside under such a name count
 * too. Latin-1 turns each byte into one character, which lets binary files be searched and
 * compared without loss.
 */
const contents = async (folder: string) => {
  const files = (await readdir(folder)).filter((name) => name.startsWith('records'));
  return Promise.all(files.map((name) => readFile(join(folder, name), 'latin1')));
};

test('what was answered outlives a process that is killed', async () => {
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const ann = first.join('ann');
  const channelId = first.channel('general');
  const send = { channelId, text: 'Still here?', key: 'key-1' };
  const id = await ann.rpc.messages.send(send);
  const order = [...first.tables.channels.keys()];

  // What a process leaves that never gets to close its file.
  const left = await newFolder();
  // The first backend is still open here. Closing it before the copy would test an orderly end
  // instead.
  await cp(folder, left, { recursive: true });
  for (const text of await contents(left)) expect(text).not.toContain(ann.token);
  for (const name of await readdir(left)) {
    // The mask picks the rights of the group and of others: 0o600 leaves 0, while 0o644 would
    // leave 0o044. It looks at the original files, as copying may set other rights.
    expect((await stat(join(folder, name))).mode & 0o077, name).toBe(0);
  }

  const second = await newBackend({ folder: left });
  const rpc = createRpc({ baseUrl: second.address, token: ann.token });
  expect(await rpc.users.current()).toMatchObject({ id: ann.id });
  // The same key has to give the same id. That works only if the keys were filled again from the
  // saved messages when the tables were loaded.
  expect(await rpc.messages.send(send)).toBe(id);
  expect(second.tables.messages.in(channelId).at(-1)?._id).toBe(id);
  expect([...second.tables.channels.keys()]).toEqual(order);
});

test('on a full disk reading goes on, and what is refused never shows', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const backend = await newBackend({ folder: await newFolder() });
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const channelId = backend.channel('general');
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'watch', groups: [`channel:${channelId}`], id: 1 });
  // The first frame has to be in before anything is written, so that the count of 2 further down
  // speaks of the changes alone.
  await expect.poll(() => line.frames).toHaveLength(1);
  const list = async () => (await ben.rpc.messages.list({ channelId, limit: 9 }))?.messages;
  const before = await list();
  const id = before?.at(-1)?.id ?? '';
  // Refused at first and repeated later under the same key. Taking the message back also frees its
  // key in `MessageTable.delete`; otherwise the key would still lead to a message that is gone.
  const send = () => ann.rpc.messages.send({ channelId, text: 'Hi', key: 'key-1' });

  backend.fillDisk(true);
  const full = { status: 507, message: "That couldn't be saved: the disk is full." };
  await expect(send()).rejects.toMatchObject(full);
  await expect(ann.rpc.messages.react({ id, emoji: '🥣' })).rejects.toMatchObject(full);
  await expect(ann.rpc.servers.create({ name: 'Mine' })).rejects.toMatchObject(full);
  expect(await list()).toEqual(before);
  // Only the server from before: "Mine" was taken out of memory again when saving failed.
  expect(await ann.rpc.servers.list()).toHaveLength(1);

  backend.fillDisk(false);
  const sent = await send();
  expect((await list())?.at(-1)?.id).toBe(sent);
  // Three changes were refused and one was saved, so one frame joins the first. Had a refused one
  // been told of, it would stand at place 1 instead of the message sent last.
  await expect.poll(() => line.frames).toHaveLength(2);
  expect(line.frames[1]).toMatchObject({ changes: [{ id: sent }] });
});

test('a file that finds no room is refused, and leaves nothing', async () => {
  const folder = await newFolder();
  const backend = await newBackend({ folder });
  const { address } = backend.join('ann');
  // An empty file takes the place of the folder, so nothing can be written beneath that path.
  await rm(join(folder, 'uploads'), { recursive: true });
  await writeFile(join(folder, 'uploads'), '');
  const sent = await fetch(`${address}/api/uploads?name=a.txt`, { method: 'POST', body: 'a' });
  expect([sent.status, await sent.json()]).toMatchObject([507, { error: { code: 'NOT_SAVED' } }]);
  expect(backend.tables.uploads.find(({ name }) => name === 'a.txt')).toBeUndefined();
});

/**
 * Keeps the first 70 percent: of 1,000,000 bytes, 700,000 stay.
 */
const cutOff = async (path: string) => truncate(path, Math.floor((await stat(path)).size * 0.7));

// `kept` is the least number of Ann's 2,000 messages that must be found again. Where it is 0, the
// test asks only for a start that works and for the harmed file to be kept.
test.each([
  { harm: 'is empty', to: (path: string) => truncate(path, 0), kept: 0 },
  { harm: 'was cut off', to: cutOff, kept: 100 },
  { harm: 'is something else', to: (path: string) => writeFile(path, 'Dear diary'), kept: 0 },
])('a file that $harm stops nothing and stays', async ({ to, kept }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const ann = first.join('ann');
  first.writeMessages(first.channel('general'), ann.id, 2_000);
  await first.close();
  const path = join(folder, 'records.db');
  await to(path);
  const harmed = await readFile(path, 'latin1');

  const second = await newBackend({ folder });
  expect(second.tables.accounts.size).toBeGreaterThan(0);
  expect(
    second.tables.messages.filter(({ author_id }) => author_id === ann.id).length,
  ).toBeGreaterThanOrEqual(kept);
  // One of the files must equal the harmed one byte for byte, under whatever name it has now. An
  // emptied file has no content to look for, so that case is passed over.
  if (harmed) expect(await contents(folder)).toContain(harmed);
  await second.join('ben').rpc.servers.create({ name: 'Life goes on' });
});

/** Zeroes a page in the middle of a table or an index, as a bad spot of the disk does. */
async function spoil(path: string, name: string) {
  const database = new Database(path);
  // `dbstat` lists the pages of a table or an index by its name, so both can be spoiled in the
  // same way.
  const pages = database.prepare('SELECT pageno FROM dbstat WHERE name = ?').raw().all(name);
  const [size] = database.prepare('PRAGMA page_size').raw().get() as [number];
  database.close();
  // Half the count, rounded down, is the place taken: of 9 pages the one at index 4. SQLite counts
  // pages from 1, hence the `page - 1` below: with pages of 4096 bytes, page 3 begins at byte
  // 8192.
  const [page = 0] = (pages as [number][])[pages.length >> 1] ?? [];
  const file = await open(path, 'r+');
  await file.write(Buffer.alloc(size), 0, size, (page - 1) * size);
  await file.close();
}

// A page of the table may take up to 20 messages with it. The index only points to rows that stand
// elsewhere, so losing a page of it may cost none of the 2,000.
test.each([
  { name: 'messages', kept: 1_980 },
  { name: 'sqlite_autoindex_messages_1', kept: 2_000 },
])('one bad page in "$name" costs what stood on it, and people can write', async (each) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const { id } = first.join('ann');
  const channelId = first.channel('general');
  first.writeMessages(channelId, id, 2_000);
  await first.close();
  await spoil(join(folder, 'records.db'), each.name);

  const second = await newBackend({ folder });
  const left = second.tables.messages.in(channelId).filter(({ author_id }) => author_id === id);
  expect(left.length).toBeGreaterThanOrEqual(each.kept);
  // The spoiled page lies in the middle, so both ends must survive, and still in the order of
  // time.
  expect([left[0]?.text, left.at(-1)?.text]).toEqual(['Message 1', 'Message 2000']);
  await second.join('ben').rpc.messages.send({ channelId, text: 'Life goes on' });
});

// Stricter than for messages: the accounts must come back exactly, and the old token must still be
// good for writing to the old channel.
test.each(['accounts', 'sessions', 'servers', 'channels'])(
  'a bad page in "%s" locks nobody out',
  async (name) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const folder = await newFolder();
    const first = await newBackend({ folder });
    const { token } = first.join('ann');
    const channelId = first.channel('general');
    const accounts = [...first.tables.accounts];
    await first.close();
    await spoil(join(folder, 'records.db'), name);

    const second = await newBackend({ folder });
    expect([...second.tables.accounts]).toEqual(accounts);
    const { messages } = createRpc({ baseUrl: second.address, token });
    await messages.send({ channelId, text: 'Life goes on' });
  },
);

test('a bad page in the list of what the workshop was given brings nothing there twice', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = await newFolder();
  const first = await newBackend({ folder });
  const names = [...first.tables.channels.values()].map(({ name }) => name);
  await first.close();
  await spoil(join(folder, 'records.db'), 'seeds');

  const second = await newBackend({ folder });
  // Compares the whole list of names in order, so a channel that was put there a second time would
  // show up as one too many.
  expect([...second.tables.channels.values()].map(({ name }) => name)).toEqual(names);
});

test('the records of a newer program are refused in words, and stay as they are', async () => {
  const folder = await newFolder();
  // One start and an orderly close are enough to make a valid file to alter.
  await (await newBackend({ folder })).close();
  const path = join(folder, 'records.db');
  const database = new Database(path);
  // SQLite keeps this number in the file for the program's own use. 1000 stands for a layout far
  // ahead of the present one.
  database.exec('PRAGMA user_version = 1000');
  database.close();
  const before = await readFile(path);
  await expect(newBackend({ folder })).rejects.toThrow('a newer Plenora wrote them');
  // The refusal has to come before anything is written to the file, since even one changed byte
  // fails this.
  expect((await readFile(path)).equals(before)).toBe(true);
});

// All three are valid JSON, but none is whole: null is no object, a list is no set of tables, and
// the last has an entry that is no pair and a table that is no list. So the file is put aside, not
// removed.
test.each(['null', '[]', '{"messages":[null],"accounts":5}'])(
  'old records that read %s stop no start, and stay',
  async (written) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const folder = await newFolder();
    await writeFile(join(folder, 'records.json'), written);
    const backend = await newBackend({ folder });
    await backend.join('ann').rpc.servers.create({ name: 'Life goes on' });
    expect(await contents(folder)).toContain(written);
  },
);

test('a folder of the old kind is taken over', async () => {
  const folder = await newFolder();
  const place = { server_id: 's', topic: '', category: '', private: false, viewers: [], tags: [] };
  // The channels have no `position` yet. "later" is listed before "first", so they get 0 and 1,
  // which is the 1 expected below.
  const old = {
    accounts: [['ann', { _id: 'ann', auth_id: 'a', name: 'ann', email: 'ann@example.com' }]],
    servers: [
      ['s', { _id: 's', name: 'Ours', members: [{ person_id: 'ann', roles: [] }], grants: [] }],
    ],
    channels: ['later', 'first'].map((name) => [name, { ...place, _id: name, name, type: 'text' }]),
    messages: [
      ['m', { _id: 'm', channel_id: 'first', author_id: 'ann', text: 'Hi', created_at: 5 }],
    ],
  };
  await writeFile(join(folder, 'records.json'), JSON.stringify(old));

  // The first round reads the JSON file, saves its rows in the database and removes it, as all of
  // it could be read. The second finds the database alone, which shows that the rows were really
  // saved.
  for (const time of ['first', 'second']) {
    const backend = await newBackend({ folder });
    const { accounts, channels, messages } = backend.tables;
    expect([accounts.size, messages.in('first')[0]?.text], time).toEqual([1, 'Hi']);
    expect(channels.get('first')?.position).toBe(1);
    await backend.close();
  }
});
