import { once } from 'node:events';
import { get } from 'node:http';
import { expect, test } from 'vitest';
import type { BackendOptions } from '#backend/local/start-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import { SHUT_OUT } from '#realtime/card-protocol.ts';
import type { LiveControl } from '#realtime/live-protocol.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/** A private channel of the community and a conversation of two others. */
async function closedDoors(options?: BackendOptions) {
  const backend = await newBackend(options);
  const eve = backend.join('eve');
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const talk = await ann.rpc.dms.open({ userId: ben.id });
  await ann.rpc.messages.send({ channelId: talk, text: 'Just us two' });
  return { backend, eve, ann, places: [backend.channel('keyholders'), talk] };
}

test('a stranger reads and changes nothing by asking for it', async () => {
  const { backend, eve, places } = await closedDoors();
  for (const channelId of places) {
    const id = backend.tables.messages.in(channelId)[0]?._id ?? '';
    expect(await eve.rpc.messages.list({ channelId, limit: 50 })).toBeNull();
    expect(await eve.rpc.catchup.source({ id, channel_id: channelId, room: 'x' })).toBeNull();

    const attempts = [
      eve.rpc.messages.send({ channelId, text: 'Hi' }),
      eve.rpc.messages.typing({ channelId }),
      eve.rpc.messages.typers({ channelId }),
      eve.rpc.messages.edit({ id, text: 'Mine now' }),
      eve.rpc.messages.remove({ id }),
      eve.rpc.messages.react({ id, emoji: '👀' }),
      eve.rpc.pins.pin({ id }),
      eve.rpc.unread.markRead({ channelId }),
      eve.rpc.unread.markUnread({ messageId: id }),
      eve.rpc.catchup.detailed({ channelId }),
      eve.rpc.brief.command({ channelId, text: '/brief' }),
    ];
    for (const attempt of await Promise.allSettled(attempts)) {
      expect(attempt).toMatchObject({ status: 'rejected', reason: { status: 404 } });
    }
    expect(backend.tables.messages.in(channelId)).toHaveLength(1);
  }
  const seen = (await eve.rpc.servers.channels()).map(({ name }) => name);
  expect(seen).toContain('general');
  expect(seen).not.toContain('keyholders');
});

test('a member finds no trace of a channel that is closed to them', async () => {
  let ahead = 0;
  const { eve, ann } = await closedDoors({ now: () => Date.now() + ahead });
  const { serverId: room } = await ann.rpc.servers.create({ name: 'Rowing' });
  await eve.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId: room }) });
  const channelId = await ann.rpc.channels.create({ serverId: room, name: 'keys', type: 'text' });
  const access = { serverId: room, channelId, private: true, viewers: [] };
  await ann.rpc.channels.setAccess(access);
  await ann.rpc.messages.send({ channelId, text: "@eve mustn't read this secret" });
  // Notices come a moment later.
  ahead = 5_000;

  const find = () => eve.rpc.search.messages({ room, query: 'secret', page: 0, tz: 'UTC' });
  const everything = async () =>
    JSON.stringify([
      (await find())?.hits,
      await eve.rpc.inbox.mentionsOfMe(),
      await eve.rpc.unread.list(),
      await eve.rpc.unread.notices(),
      await eve.rpc.servers.channels(),
      await eve.rpc.servers.get({ serverId: room }),
    ]);
  expect(await everything()).not.toMatch(new RegExp(`secret|keys|${channelId}`));

  await ann.rpc.channels.setAccess({ ...access, viewers: [`user:${eve.id}`] });
  expect((await find())?.total).toBe(1);
  expect(await everything()).toMatch(/secret.*secret.*secret.*secret.*keys/);
});

test('a stranger hears nothing of it on any line', async () => {
  const { backend, eve, ann, places } = await closedDoors();
  const [keyholders = '', talk = ''] = places;
  const topics = places.map((id) => `messages:channel:${id}`);

  const sync = await openSocket<SyncRequest>(eve.address, '/sync');
  sync.send({
    type: 'watch',
    groups: [...places.map((id) => `channel:${id}`), `user:${ann.id}`],
    id: 1,
  });
  sync.send({ type: 'listen', topics: [...topics, `reads:user:${ann.id}`], id: 2 });
  await expect.poll(() => sync.frames).toHaveLength(2);
  expect(sync.frames).toMatchObject([{ groups: [] }, { topics: [] }]);

  const stream = await fetch(`${eve.address}/live?connectionId=c`);
  const response = await fetch(`${eve.address}/live`, {
    method: 'POST',
    body: JSON.stringify({
      connectionId: 'c',
      operations: topics.map((topic) => ({ kind: 'subscribe', id: topic, topic })),
    } satisfies LiveControl),
  });
  const refused = { ok: false, error: { code: 'FORBIDDEN' } };
  expect(await response.json()).toMatchObject({ results: [refused, refused] });
  await stream.body?.cancel();

  await expect(openSocket(eve.address, `/presence/channel:${keyholders}`)).rejects.toThrow('404');
  const text = await openSocket(eve.address, `/cards/card:${talk}:A-1`);
  expect((await once(text.socket, 'close'))[0]).toBe(SHUT_OUT);
  expect(text.frames).toEqual([]);
  await expect(openSocket(backend.address, '/sync')).rejects.toThrow('401');
});

test('who loses a channel is told nothing more of it', async () => {
  const { backend, eve, ann } = await closedDoors();
  const channelId = backend.channel('general');
  const group = `channel:${channelId}`;
  const sync = await openSocket<SyncRequest>(eve.address, '/sync');
  sync.send({ type: 'watch', groups: [group], id: 1 });
  await expect.poll(() => sync.frames).toHaveLength(1);
  const pointers = await openSocket(eve.address, `/presence/${group}`);
  const shutOut = once(pointers.socket, 'close');

  backend.tables.channels.patch(channelId, { private: true, viewers: [`user:${ann.id}`] });
  await ann.rpc.messages.send({ channelId, text: 'Is eve gone?' });

  await expect.poll(() => sync.frames).toHaveLength(2);
  expect(sync.frames[1]).toEqual({ type: 'removed', removed: [group] });
  expect((await shutOut)[0]).toBe(SHUT_OUT);
});

test('a file is read by those who can read a message that has it', async () => {
  const { eve, ann, places } = await closedDoors();
  const [, talk = ''] = places;
  const sent = await fetch(`${ann.address}/api/uploads?name=plan.txt`, {
    method: 'POST',
    body: 'the plan',
  });
  const { key } = (await sent.json()) as { key: string };
  const files = [{ key, name: 'plan.txt' }];
  const read = async (who: { address: string }) =>
    (await fetch(`${who.address}/api/uploads/${key}/plan.txt`)).status;

  await expect(eve.rpc.messages.send({ channelId: talk, text: '', files })).rejects.toMatchObject({
    status: 404,
  });
  await ann.rpc.messages.send({ channelId: talk, text: '', files });

  expect([await read(ann), await read(eve)]).toEqual([200, 404]);
});

test.each([
  { origin: 'http://plenora.localhost', test: false, status: 200 },
  { origin: 'http://plenora.localhost:8080', test: true, status: 403 },
  { origin: 'http://localhost:5173', test: true, status: 200 },
  { origin: 'http://localhost:5173', test: false, status: 403 },
  { origin: 'http://plenora.localhost.example.com', test: true, status: 403 },
])('a page of $origin gets $status (testing: $test)', async ({ origin, test, status }) => {
  const backend = await newBackend({ test });
  const response = await fetch(`${backend.address}/rpc/telemetry.config`, {
    method: 'POST',
    headers: { origin },
  });
  expect(response.status).toBe(status);
  expect(response.headers.get('access-control-allow-origin')).toBe(status === 200 ? origin : null);
});

test.each([
  { path: '//', status: 404 },
  { path: '/i/%E0%A4%A', status: 400 },
])('the address $path gets $status', async ({ path, status }) => {
  const { address } = await newBackend();
  expect((await fetch(address + path)).status).toBe(status);
});

test('a page that gives this machine a name of its own is refused', async () => {
  const { address } = await newBackend();
  const ask = async (host: string) => {
    const request = get(`${address}/api/auth/get-session`, { headers: { host } });
    const [response] = await once(request, 'response');
    response.resume();
    return response.statusCode;
  };
  expect(await ask('evil.example.com')).toBe(403);
  expect(await ask(`localhost:${new URL(address).port}`)).toBe(401);
});
