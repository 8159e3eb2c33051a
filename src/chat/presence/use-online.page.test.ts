import { expect, onTestFinished, test, vi } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { stayOnline } from '#src/chat/presence/use-online.ts';
import { connect, reauth } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

test('a page that goes says so in a request that outlives it', async () => {
  const backend = await startPageBackend();
  const [ann, bob] = await Promise.all([backend.newPerson('ann'), backend.newPerson('bob')]);
  const { presence } = createRpc({ baseUrl: bob.address });
  const isOnline = async () =>
    (await presence.friends()).some(({ user, online }) => user.id === ann.id && online);
  connect(ann.address, signedInBridge);
  await reauth();
  onTestFinished(stayOnline());
  await expect.poll(isOnline).toBe(true);

  const fetch = vi.spyOn(window, 'fetch');
  onTestFinished(() => fetch.mockRestore());
  window.dispatchEvent(new Event('pagehide'));
  expect(fetch.mock.lastCall?.[1]).toMatchObject({ keepalive: true });
  await expect.poll(isOnline).toBe(false);
});
