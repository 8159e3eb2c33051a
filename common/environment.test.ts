/*
 * Checks that typed hosts and plugins are brought into their kept form or refused, and which
 * addresses a kept host takes in.
 */
import { expect, test } from 'vitest';
import { cleanHost, cleanPlugin, takesIn } from '#common/environment.ts';

test.each([
  ['HTTPS://API.Example.com/v1/x', 'api.example.com'],
  [' *.example.com ', '*.example.com'],
  ['localhost:8080', 'localhost:8080'],
  ['example.com:123456', undefined],
  ['two words', undefined],
  ['*', undefined],
  ['', undefined],
])('the host in "%s" is %s', (text, host) => {
  expect(cleanHost(text)).toBe(host);
});

// The branch goes along with "/tree/", so "main" is missing from the result. The pattern alone
// would let "harbour/skills/../../etc" pass; the search for ".." among its parts refuses it.
test.each([
  ['https://github.com/harbour/skills/tree/main/wood/joints/', 'harbour/skills/wood/joints'],
  ['https://github.com/harbour/skills.git', 'harbour/skills'],
  ['skills', undefined],
  ['harbour/skills/../../etc', undefined],
  ['harbour/my skills', undefined],
])('the plugin in "%s" is %s', (text, plugin) => {
  expect(cleanPlugin(text)).toBe(plugin);
});

// The dot before the domain has to match too, which keeps "badexample.com" out. A URL drops its
// usual port, so takesIn puts 443 back before comparing it with "example.com:443".
test.each([
  ['example.com', 'https://example.com/', true],
  ['example.com', 'https://api.example.com/', false],
  ['*.example.com', 'https://api.example.com/', true],
  ['*.example.com', 'https://badexample.com/', false],
  ['example.com:8443', 'https://example.com/', false],
  ['example.com:443', 'https://example.com/', true],
])('%s takes in %s: %s', (host, address, expected) => {
  expect(takesIn(host, new URL(address))).toBe(expected);
});
