/*
 * Runs presence against a local backend with two people: one goes online and leaves, and the
 * other's list of friends shows what the backend made of it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { leavePage } from '#app/leaving-page.ts';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { stayOnline } from '#src/chat/presence/use-online.ts';
import { connect, reauth } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

test('a page that goes says so in a request that outlives it, and its program waits for that', async () => {
  const backend = await startPageBackend();
  const [ann, bob] = await Promise.all([backend.newPerson('ann'), backend.newPerson('bob')]);
  const { presence } = createRpc({ baseUrl: bob.address });
  const isOnline = async () =>
    (await presence.friends()).some(({ user, online }) => user.id === ann.id && online);
  // Signing in comes first, because `stayOnline` sends a heartbeat at once, and its end sends
  // nothing for a session that is signed out.
  connect(ann.address, signedInBridge);
  await reauth();
  onTestFinished(stayOnline());
  await expect.poll(isOnline).toBe(true);

  const fetch = vi.spyOn(window, 'fetch');
  onTestFinished(() => fetch.mockRestore());
  await backend.misbehave({ to: 'presence.offline', how: 'hold' });
  const ended = vi.fn();
  const left = leavePage(600_000).then(ended);
  // Read before the next poll, as any further fetch would replace `lastCall`. The request has to
  // start within the call to `leavePage` itself.
  expect(fetch.mock.lastCall?.[1]).toMatchObject({ keepalive: true });
  await expect.poll(isOnline).toBe(false);
  expect(ended).not.toHaveBeenCalled();
  await backend.behave();
  await left;
});
