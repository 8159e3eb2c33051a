/*
 * Checks that a part which can't be read parses to undefined, which `toEqual` treats as absent.
 */
import { expect, test } from 'vitest';
import { unsent } from '#app/stores/unsent.ts';

test('one thing that cannot be read costs nothing else that somebody has begun', () => {
  const sends = [{ key: 'k', text: 'on its way', at: 1 }];
  const read = unsent.parse({ title: 'Oars', sends, poll: 'in the way of another version' });
  expect(read).toEqual({ title: 'Oars', sends });
});
