/*
 * Runs a real backend and asks it over HTTP, to check what the hosts of apps answer. The first
 * test follows an app from its first preview to the undoing of the reply that made it; the order
 * matters, as later steps build on the same files and reply. The second starts another backend on
 * the same folder and checks that a saved address still works.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { type IncomingMessage, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { withBareBot } from '#backend/local/testing/bare-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/** Asks as a browser does that found the host on this machine. */
async function ask(url: string, method = 'GET', more: Record<string, string> = {}) {
  const { host, port } = new URL(url);
  const path = url.slice(url.indexOf('/', 8));
  // Connects to this machine directly and names the app in the host header alone, so no name has
  // to be resolved.
  const asked = request({
    host: '127.0.0.1',
    port,
    path,
    method,
    headers: { host, ...more },
  }).end();
  const [answer] = (await once(asked, 'response')) as [IncomingMessage];
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) };
}

test('an app is its own files and nothing else, until its reply is undone', async () => {
  const backend = await newBackend(withBareBot);
  const ann = backend.join('ann');
  const { desk, messageId, end } = await askBot(ann, backend.channel('workshop'));
  const use = (name: string, input: object) => desk.use(name, input);
  await use('write', { path: 'app/index.html', text: '<h1>Tools</h1>' });
  await use('write', { path: 'app/sub/index.html', text: 'below' });
  await use('write', { path: 'secret', text: 'not served' });
  // A folder without an index.html can't be served.
  expect(await use('preview', { folder: 'none', title: 'x' })).toMatchObject({ failed: true });
  await use('preview', { folder: 'app', title: 'Tools' });
  // Reads the row anew each time, since the preview in it changes when the reply is undone.
  const preview = () => {
    const row = backend.tables.messages.get(messageId);
    const parts = row?.kind === 'bot' ? row.data.parts : [];
    return parts.find((part) => part.type === 'preview');
  };
  const url = preview()?.url ?? '';

  const { status, headers, body } = await ask(url);
  expect([status, body]).toEqual([200, '<h1>Tools</h1>']);
  expect(headers['content-security-policy']).toContain('sandbox');
  // Without the slash, the page's relative links would point beside the folder, so the request is
  // led to "sub/" first.
  expect(await ask(`${url}sub`)).toMatchObject({ status: 302, headers: { location: 'sub/' } });
  expect(await ask(`${url}sub/`)).toMatchObject({ body: 'below' });
  // These try a file outside the folder, plainly and encoded, a % that can't be decoded, and paths
  // that look like the backend's own.
  for (const path of ['secret', '../secret', '%2e%2e/secret', '%', 'rpc/users.current', '/live']) {
    expect(await ask(url + path), path).toMatchObject({ status: 404 });
  }
  expect(await ask(`${url}rpc/users.current`, 'POST')).toMatchObject({ status: 405 });
  expect(await ask(url.replace(/\w+\.apps/, 'other.apps'))).toMatchObject({ status: 404 });

  // A worker could answer in its place, and a page without a frame could lead anywhere.
  const worker = await ask(`${url}sub/index.html`, 'GET', { 'service-worker': 'script' });
  expect(worker.status).toBe(404);
  // A page opened by itself rather than in a frame is led to a window page, which has another
  // origin and frames the app with its path and query kept.
  const opened = await ask(`${url}sub/?a=1`, 'GET', { 'sec-fetch-dest': 'document' });
  const around = await ask(opened.headers.location ?? '');
  expect(around.body).toContain(`src="${url}sub/?a=1"`);
  expect(around.headers['content-security-policy']).toContain(`frame-src ${url};`);
  expect(new URL(opened.headers.location ?? '').origin).not.toBe(new URL(url).origin);

  await use('preview', { folder: 'app', title: 'Tools' });
  // Serving the same folder again updates its app instead of adding one, so the address found
  // earlier still holds below.
  expect(backend.tables.apps.size).toBe(1);
  const key = backend.tables.messages.get(messageId)?.author_id ?? '';
  const shown = () => ann.rpc.bots.activity({ key }).then((activity) => activity?.previews);
  expect(await shown()).toEqual([{ title: 'Tools', url }]);
  const workshop = backend.tables.servers.find(({ for_everybody }) => for_everybody);
  if (!workshop) throw new Error('No workshop');
  // Only the permission goes, not the app: the list of previews becomes empty while the app still
  // exists.
  const grants = workshop.grants.filter(({ permission }) => permission !== 'can_preview_apps');
  backend.tables.servers.patch(workshop._id, { grants });
  expect(await shown()).toEqual([]);
  end();
  // The reply can be undone only once it has ended, which takes a moment after end().
  await expect
    .poll(() => backend.tables.messages.get(messageId)?.data)
    .toMatchObject({
      undo: 'ready',
    });
  await ann.rpc.bots.undo({ messageId });
  expect(preview()).toMatchObject({ gone: true });
  expect(await ask(url)).toMatchObject({ status: 404 });
});

test('an app is found again when the backend has another port', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-apps-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const before = await newBackend({ folder });
  const ann = before.join('ann');
  const { desk, messageId, end } = await askBot(ann, before.channel('workshop'));
  await desk.use('write', { path: 'app/index.html', text: 'Here' });
  await desk.use('preview', { folder: 'app', title: 'Here' });
  end();
  // Waits until no reply is unfinished, so that everything is in the folder before the backend
  // closes.
  await expect.poll(() => before.tables.messages.unfinished.size).toBe(0);
  await before.close();

  const after = await newBackend({ folder });
  const row = after.tables.messages.get(messageId);
  const parts = row?.kind === 'bot' ? row.data.parts : [];
  const url = parts.find((part) => part.type === 'preview')?.url ?? '';
  // The address was made under the first backend, and has to show the port of the second one now.
  expect(new URL(url).port).toBe(new URL(after.address).port);
  expect(await ask(url)).toMatchObject({ body: 'Here' });
});
