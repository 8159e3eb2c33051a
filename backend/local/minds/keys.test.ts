import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { GOOD_KEY, startFakeModelService } from '#backend/local/testing/fake-model-service.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createRpc } from '#realtime/rpc.ts';

test('a key is kept once the service takes it, and nobody can read it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-keys-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const service = await startFakeModelService();
  onTestFinished(service.close);
  const modelService = { address: service.address, patienceMs: 1_000 };
  const backend = await newBackend({ folder, modelService });
  const ann = backend.join('ann');
  const add = (key: string) => ann.rpc.keys.set({ provider: 'anthropic', key });

  await expect(add('sk-ant-bad')).rejects.toThrow('refused the key: invalid x-api-key');
  await expect(add('schlüssel')).rejects.toThrow("isn't a key");
  expect(await ann.rpc.keys.status({})).toBeNull();
  await add(` ${GOOD_KEY} `);
  expect(await ann.rpc.keys.status({})).toMatchObject({ hint: '7Qw2' });
  expect(await backend.join('ben').rpc.keys.status({})).toBeNull();
  service.close();
  await expect(add('sk-ant-other')).rejects.toThrow(
    "can't be reached from this computer. The key wasn't kept.",
  );
  expect(await ann.rpc.keys.status({})).toMatchObject({ hint: '7Qw2' });

  await backend.close();
  expect(await readFile(join(folder, 'records.db'), 'latin1')).not.toContain(GOOD_KEY);
  const again = await newBackend({ folder, modelService });
  const rpc = createRpc({ baseUrl: again.address, token: ann.token });
  expect(await rpc.keys.status({})).toMatchObject({ hint: '7Qw2' });
  await again.close();

  // As when only the records were brought back.
  await rm(join(folder, 'key'));
  const last = await newBackend({ folder, modelService });
  const lastRpc = createRpc({ baseUrl: last.address, token: ann.token });
  await expect(lastRpc.keys.status({})).rejects.toThrow('Add it again');
  expect(last.tables.modelKeys.size).toBe(1);
  await lastRpc.keys.clear({});
  expect(await lastRpc.keys.status({})).toBeNull();
});

test('a key goes with the account', async () => {
  const service = await startFakeModelService();
  onTestFinished(service.close);
  let code = '';
  const backend = await newBackend({
    modelService: { address: service.address, patienceMs: 1_000 },
    mail: (_, text) => {
      code = /(\d{6})/.exec(text)?.[1] ?? '';
    },
  });
  const ann = backend.join('ann');
  await ann.rpc.keys.set({ provider: 'anthropic', key: GOOD_KEY });
  const wish = (body: object) =>
    fetch(`${ann.address}/api/delete-account`, { method: 'POST', body: JSON.stringify(body) });
  await wish({ send: true });
  expect((await wish({ confirm: 'DELETE', code })).status).toBe(200);
  expect(backend.tables.modelKeys.size).toBe(0);
});
