/*
 * Checks how ann's presence looks to ben, first asked for directly, then pushed over an open
 * socket. Heartbeats, sign-out and the chosen status are changed on ann's side, and only ben's
 * view is compared.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

test('a person is as present as their liveliest window, unless they chose otherwise', async () => {
  const { address, join, tables } = await newBackend();
  const ann = join('ann');
  const ben = join('ben');
  const seen = async () => {
    const friends = await ben.rpc.presence.friends();
    const found = friends.find(({ user }) => user.id === ann.id);
    return `${found?.online ? 'there' : 'away'}, ${found?.user.status}`;
  };
  // The status says "online" before any heartbeat, so it takes `online` to know whether somebody
  // is there.
  expect(await seen()).toBe('away, online');

  await ann.rpc.presence.heartbeat({ session: 'desk', idle: true });
  expect(await seen()).toBe('there, idle');
  // The desk is still idle, but one active window outweighs it.
  await ann.rpc.presence.heartbeat({ session: 'sofa', idle: false });
  expect(await seen()).toBe('there, online');
  // Nobody ends somebody else's session.
  await ben.rpc.presence.offline({ session: 'sofa' });
  expect(await seen()).toBe('there, online');

  tables.accounts.patch(ann.id, { status: 'dnd' });
  expect(await seen()).toBe('there, dnd');
  // Looks exactly like the start, though both sessions are still running.
  tables.accounts.patch(ann.id, { status: 'invisible' });
  expect(await seen()).toBe('away, online');

  tables.accounts.patch(ann.id, { status: 'online' });
  await ann.rpc.presence.offline({ session: 'sofa' });
  // With the sofa gone the desk still counts, so both have to leave.
  await ann.rpc.presence.offline({ session: 'desk' });
  expect(await seen()).toBe('away, online');

  await ann.rpc.presence.heartbeat({ session: 'desk', idle: false });
  expect(await seen()).toBe('there, online');
  const headers = { authorization: `Bearer ${ann.token}` };
  // No `offline` is sent: signing out alone ends the presence.
  await fetch(`${address}/api/auth/sign-out`, { method: 'POST', headers });
  expect(await seen()).toBe('away, online');
});

test('whoever talks with somebody sees them fall idle', async () => {
  const { join } = await newBackend();
  const [ann, ben] = [join('ann'), join('ben')];
  await ben.rpc.dms.open({ userId: ann.id });
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'query', id: 'q', name: 'dms.list', input: null, topics: [] });
  const seen = () => line.frames.at(-1);
  // Waiting for the first answer shows that the next one was pushed, as ben asks only once.
  await expect.poll(seen).toMatchObject({ value: [{ user: { status: 'online' } }] });
  await ann.rpc.presence.heartbeat({ session: 'desk', idle: true });
  await expect.poll(seen).toMatchObject({ value: [{ user: { status: 'idle' } }] });
});
