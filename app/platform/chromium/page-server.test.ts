/*
 * Runs the page server on a real port over a temporary folder and checks what it serves, refuses
 * and holds back. The files are written and the folder is named before the first request. `ask`
 * then sends raw paths and gathers the parts of each answer that the tests compare.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createPageServer } from '#app/platform/chromium/page-server.ts';

const root = mkdtempSync(join(tmpdir(), 'plenora-pages-'));
const server = createPageServer();
let port = 0;

beforeAll(async () => {
  mkdirSync(join(root, 'pages/main'), { recursive: true });
  writeFileSync(join(root, 'pages/main/index.html'), '<h1>Plenora</h1>');
  writeFileSync(join(root, 'pages/a b.js'), 'run()');
  // Lies beside the served folder, so a path that climbs one level out of `pages` would reach it.
  writeFileSync(join(root, 'secret.txt'), 'secret');
  port = await server.listen();
  server.serve(join(root, 'pages'), { 'content-security-policy': "default-src 'self'" });
});
afterAll(() => rmSync(root, { recursive: true, force: true }));

/** Asks for the address as it stands; `fetch` would tidy it up. */
async function ask(path: string) {
  const response = await new Promise<import('node:http').IncomingMessage>((resolve, reject) => {
    request({ port, path, agent: false }, resolve).on('error', reject).end();
  });
  return {
    status: response.statusCode,
    location: response.headers.location,
    type: response.headers['content-type'],
    policy: response.headers['content-security-policy'],
    body: await text(response),
  };
}

test.each([
  { path: '/main/index.html?a=b', type: 'text/html', body: '<h1>Plenora</h1>' },
  { path: '/a%20b.js', type: 'text/javascript', body: 'run()' },
])('$path is served with the headers of the pages', async ({ path, ...file }) => {
  // `toEqual` passes over undefined properties, so the missing `location` needs no mention.
  expect(await ask(path)).toEqual({ status: 200, policy: "default-src 'self'", ...file });
});

test.each([
  '/../secret.txt',
  '/%2e%2e/secret.txt',
  '/main/..%2f..%2fsecret.txt',
  '/missing.js',
  '/main',
  '/%',
  '/a%00b',
  '/opening/1',
])('%s is not found', async (path) => {
  // Some paths resolve outside the folder once decoded, `/%` can't be decoded, `/main` is a folder
  // and can't be read as a file, and `/opening/1` was never handed out. All end in the same
  // answer.
  expect(await ask(path)).toMatchObject({ status: 404, body: 'Not found' });
});

test('a new window waits at an address of its own until it is led to its page', async () => {
  const { address, lead } = server.createOpening();
  // Nothing has asked for the address yet, so there is no response to redirect.
  expect(lead('/main/index.html')).toBe(false);

  // Not awaited here, since the answer comes only after `lead` succeeds and waiting would hang the
  // test.
  const asked = ask(new URL(address).pathname);
  // Repeats until the request has arrived; the call that returns true is also the one that sends
  // the redirect and uses up the address.
  await expect.poll(() => lead('/main/index.html')).toBe(true);

  expect(await asked).toMatchObject({ status: 302, location: '/main/index.html' });
});
