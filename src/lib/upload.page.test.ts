import { expect, test } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { backendUrl, connect } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

const file = new File(['a'.repeat(200_000)], 'größe & co.txt', { type: 'text/plain' });

async function openBackend() {
  const backend = await startPageBackend();
  const ann = await backend.newPerson('ann');
  connect(ann.address, signedInBridge);
  return backend;
}

test('a stored file reads back under its key', async () => {
  await openBackend();
  const parts: number[] = [];
  const key = await upload(file, (part) => parts.push(part));
  expect(key.endsWith(`/${file.name}`)).toBe(true);
  expect(parts.at(-1)).toBe(1);
  const [id = ''] = key.split('/');
  const response = await fetch(backendUrl(`/api/uploads/${id}/${encodeURIComponent(file.name)}`));
  expect(await response.text()).toBe(await file.text());
});

test.each([
  { status: 413, message: 'Files can be up to 25 MB' },
  { status: 429, message: 'Too many uploads. Wait a minute, then try again.' },
  { status: 500, message: 'Upload failed' },
  { status: 200, message: 'Upload failed' },
])('an upload answered $status without a key fails: $message', async ({ status, message }) => {
  const backend = await openBackend();
  await backend.misbehave({ to: 'uploads', how: { status, code: 'NO' } });
  await expect(upload(file)).rejects.toThrow(message);
});

test('an upload can be cancelled, before and while it runs', async () => {
  const backend = await openBackend();
  await expect(upload(file, undefined, AbortSignal.abort())).rejects.toThrow('Cancelled');
  await backend.misbehave({ to: 'uploads', how: 'hold' });
  const abort = new AbortController();
  const running = upload(file, () => abort.abort(), abort.signal);
  await expect(running).rejects.toThrow('Cancelled');
  await backend.behave();
});
