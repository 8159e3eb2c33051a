/*
 * Exercises the upload store without a network: open() hands it an upload function whose promises
 * stay pending until a test ends or fails them by their place in running. States are read back
 * through the store, and polled wherever a promise has to settle first. Saved files can be given
 * to a second store, which then acts as the page after a reload.
 */
import { expect, test, vi } from 'vitest';
import type { UnsentFile } from '#app/stores/unsent.ts';
import { createUploads, MAX_BYTES, MAX_FILES } from '#src/chat/composer/create-uploads.ts';

/** Uploads that go on until the test ends them. */
function open(kept: UnsentFile[] = []) {
  const running: {
    file: File;
    signal: AbortSignal;
    end: (key: string) => void;
    fail: () => void;
  }[] = [];
  const tellFull = vi.fn();
  const save = vi.fn();
  const uploads = createUploads({
    upload: (file, _onProgress, signal) =>
      new Promise((end, reject) => {
        // The store calls upload before its first await, so an entry is here as soon as attach or
        // retry returns.
        running.push({ file, signal, end, fail: () => reject(new Error('No room left')) });
      }),
    tellFull,
    measure: async (preview) => ({ width: 4, height: 3, preview }),
    load: (channelId) => (channelId === 'a' ? kept : []),
    save,
    pictureOf: (key) => `/stored/${key}`,
  });
  const states = (channel = 'a') => uploads.of(channel).map(({ state }) => state);
  return { uploads, running, tellFull, save, states };
}

/**
 * The type makes them pictures, so each is also measured and gets a preview.
 */
const files = (count: number) =>
  Array.from({ length: count }, (_, at) => new File(['x'], `${at}`, { type: 'image/png' }));

test('each file ends as sent, refused or too large, and one may be tried again', async () => {
  const { uploads, running, states } = open();
  const large = new File([], 'film');
  // Overriding the size spares the test a file of more than 25 MB.
  Object.defineProperty(large, 'size', { value: MAX_BYTES + 1 });
  uploads.attach('a', [...files(2), large]);
  expect(states()).toEqual(['uploading', 'uploading', 'error']);
  // The file that is too large is refused before any upload starts.
  expect(running).toHaveLength(2);

  running[0]?.end('key');
  running[1]?.fail();
  await expect.poll(states).toEqual(['done', 'error', 'error']);
  const [, failed] = uploads.of('a');
  expect(failed?.error).toBe('No room left');
  uploads.retry('a', failed?.id ?? '');
  running[2]?.end('other');
  await expect.poll(states).toEqual(['done', 'done', 'error']);
});

test('a message takes ten files, and those that failed leave their place', async () => {
  const { uploads, running, tellFull, states } = open();
  // Ten fit. The eleventh ends the loop in attach, with one call of tellFull.
  uploads.attach('a', files(MAX_FILES + 1));
  expect(states()).toHaveLength(MAX_FILES);
  expect(tellFull).toHaveBeenCalledOnce();
  running[0]?.fail();
  await expect.poll(() => states()[0]).toBe('error');
  // Failed files don't count, so nine are in use and one more fits: eleven are listed, ten of them
  // uploading.
  uploads.attach('a', files(1));
  expect(states()).toHaveLength(MAX_FILES + 1);
  expect(tellFull).toHaveBeenCalledOnce();
  // The new file has taken the place, so the failed one can't start again.
  uploads.retry('a', uploads.of('a')[0]?.id ?? '');
  expect(states()[0]).toBe('error');
  expect(tellFull).toHaveBeenCalledTimes(2);
});

test('what is taken out stops, in its own channel only; all stops when somebody else signs in', async () => {
  const made = vi.spyOn(URL, 'createObjectURL');
  const released = vi.spyOn(URL, 'revokeObjectURL');
  const { uploads, running, states } = open();
  uploads.attach('a', files(2));
  uploads.attach('b', files(1));
  // Channel b was attached last. Waiting for its preview lets all three be made, since a file
  // removed before it is measured gets none.
  await expect.poll(() => uploads.of('b')[0]?.preview).toBeDefined();
  const [first] = uploads.of('a');
  uploads.remove('a', new Set([first?.id ?? '']));
  expect(running.map(({ signal }) => signal.aborted)).toEqual([true, false, false]);
  expect([states('a').length, states('b').length]).toEqual([1, 1]);
  uploads.clear();
  expect(running.every(({ signal }) => signal.aborted)).toBe(true);
  expect([...states('a'), ...states('b')]).toEqual([]);
  expect(made).toHaveBeenCalledTimes(3);
  // Every address that was made must be given back, in whatever order, or the browser would hold
  // on to the pictures.
  expect(released.mock.calls.flat().sort()).toEqual(
    made.mock.results.map(({ value }) => value).sort(),
  );
});

test('what is stored outlives the page, and what was only on its way does not', async () => {
  const { uploads, running, save, states } = open();
  uploads.attach('a', files(2));
  running[0]?.end('key/0');
  await expect.poll(states).toEqual(['done', 'uploading']);
  // Only files that are done are saved, so kept holds the first alone.
  const [[channelId, kept] = []] = save.mock.calls;
  expect(channelId).toBe('a');

  const next = open(kept);
  expect(next.uploads.of('a')).toMatchObject([
    { state: 'done', key: 'key/0', file: { name: '0', size: 1 }, preview: '/stored/key/0' },
  ]);
  // Restoring gives each file a random id. The first answer is kept, or every call would return
  // other ids and remove would find nothing.
  expect(next.uploads.of('a')).toBe(next.uploads.of('a'));
  next.uploads.remove('a', new Set(next.uploads.of('a').map(({ id }) => id)));
  // Removal is saved too, else the file would return with the next page.
  expect(next.save).toHaveBeenLastCalledWith('a', []);
});
