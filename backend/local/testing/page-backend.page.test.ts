import { expect, test } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc, RpcError } from '#realtime/rpc.ts';

test('a page reaches a backend of its own, and tells it to misbehave', async () => {
  const backend = await startPageBackend();
  const ann = await backend.newPerson('ann');
  const rpc = createRpc({ baseUrl: ann.address });
  expect(await rpc.users.current()).toMatchObject({ id: ann.id, name: 'ann' });

  await backend.misbehave({ to: 'users.current', how: { status: 503, code: 'BUSY' }, times: 1 });
  await expect(rpc.users.current()).rejects.toThrow(RpcError);
  expect(await rpc.users.current()).toMatchObject({ name: 'ann' });
});
