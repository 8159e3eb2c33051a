/*
 * Checks that a download address carries the file's name as its one `name` parameter, and that no
 * usable address gives an empty one.
 */
import { afterEach, expect, test } from 'vitest';
import { setBackendAddress } from '#storybook/src/lib/backend-address.ts';
import { fileUrl } from '#storybook/src/lib/file-url.ts';

// The backend address outlives the case that sets it.
afterEach(() => setBackendAddress(''));

test.each([
  ['/api/uploads/k1', 'https://home.test/b/api/uploads/k1?name=a+%26+b.png'],
  ['https://files.test/k1?name=old&v=2', 'https://files.test/k1?name=a+%26+b.png&v=2'],
  ['', ''],
  ['https://', ''],
])('the file at "%s" downloads from "%s"', (address, expected) => {
  setBackendAddress('https://home.test/b/');
  expect(fileUrl(address, 'a & b.png')).toBe(expected);
});
