/*
 * Runs `createSafeFetch` against addresses it must refuse and against fake connectors on this
 * machine. A fake can be reached only if its origin is in `own`, so one left out stands for a
 * private place. The fakes record what they were asked, which shows what arrived and what didn't.
 */
import { expect, test } from 'vitest';
import { createSafeFetch } from '#backend/local/connectors/safe-fetch.ts';
import { startFakeConnector } from '#backend/local/testing/fake-connector.ts';

test.each([
  ['https://127.0.0.1/', 'private'],
  ['https://2130706433/', 'private'],
  ['https://0x7f.1/', 'private'],
  ['https://localhost/', 'private'],
  ['https://[::1]/', 'private'],
  ['https://[::ffff:192.168.0.1]/', 'private'],
  ['https://[64:ff9b::7f00:1]/', 'private'],
  ['https://169.254.169.254/latest/meta-data', 'private'],
  ['http://example.com/', 'https'],
  ['file:///etc/passwd', 'https'],
])('%s is never asked', async (address, why) => {
  await expect(createSafeFetch({ own: [] })(address)).rejects.toThrow(why);
});

test('a redirect leads to no private place, and takes no secret along', async () => {
  const victim = await startFakeConnector((_, response) => response.end('hello'));
  const other = await startFakeConnector((_, response) => response.end('other'));
  let to = '';
  const first = await startFakeConnector((_, response) => {
    response.writeHead(307, { location: to }).end();
  });
  const own = [first.origin, other.origin];
  const headersFor = (url: URL): Record<string, string> =>
    url.origin === first.origin ? { 'x-key': 'for the first' } : {};
  const ask = createSafeFetch({ own, headersFor });
  const headers = { authorization: 'Bearer token', 'x-api-key': 'mine', accept: 'text/html' };

  // The loop assigns the outer `to`, which the first fake reads at each request. The http origin
  // fails on its protocol, the https one on its private address.
  for (to of [victim.origin, victim.origin.replace('http', 'https')]) {
    await expect(ask(first.origin, { headers })).rejects.toThrow(/https|private/);
  }
  expect(victim.asked).toEqual([]);

  to = other.origin;
  expect(await (await ask(first.origin, { headers })).text()).toBe('other');
  expect(first.asked.at(-1)?.headers).toMatchObject({ ...headers, 'x-key': 'for the first' });
  expect(JSON.stringify(other.asked)).not.toMatch(/token|mine|for the first/);
  // A 307 keeps method and body, so following it would hand the body to the other origin.
  const posting = ask(first.origin, { method: 'POST', body: 'a secret' });
  await expect(posting).rejects.toThrow('another host');
});

test('whoever answers never, or without an end, is left', async () => {
  const never = await startFakeConnector(() => {});
  const endless = await startFakeConnector((_, response) => {
    const more = () => void response.write('x'.repeat(100_000), more);
    more();
  });
  const own = [never.origin, endless.origin];
  const late = createSafeFetch({ own, timeMs: 100 })(never.origin);
  await expect(late).rejects.toThrow('too long');
  // This resolves once the headers are there; the size limit only strikes while the body is read.
  const answer = await createSafeFetch({ own })(endless.origin);
  await expect(answer.text()).rejects.toThrow();
});
