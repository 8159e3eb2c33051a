/*
 * Checks when the receipt of a repository link goes, when it stays, and which texts don't count as
 * one. A fake project API decides whether a selection takes effect, and the page's storage is made
 * to throw where a case asks for it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  clearRepositoryLink,
  isLinking,
  linkInBackground,
  linkProjectRepository,
  parseRepositoryLink,
  readRepositoryLink,
  rememberRepositoryLink,
  subscribeRepositoryLink,
} from '#src/github/repository-link.ts';

const REPOSITORY = { id: 7, fullName: 'a/b', private: true, page: 2 };

/** A project whose link the test decides. */
function project({ links = true } = {}) {
  // Shared by read and select, so that a selection shows in the next read, which is how
  // linkProjectRepository confirms it.
  let repository: { id: number; current: boolean } | undefined;
  return {
    read: async () => ({ repository }),
    select: vi.fn(async ({ repositoryId: id }: { repositoryId: number }) => {
      if (links) repository = { id, current: true };
    }),
  };
}

beforeEach(() => localStorage.clear());

test.each([
  ['a link goes through', {}, true],
  ['nothing can be stored', { stores: false }, true],
  ['the backend takes it, but the project has none', { links: false }, false],
  ['neither can be stored', { links: false, stores: false }, false],
])('a receipt stays as long as there is no link, where %s', async (_, wish, isLinked) => {
  const { stores = true, links = true } = wish as { stores?: boolean; links?: boolean };
  if (!stores) {
    for (const name of ['setItem', 'removeItem'] as const) {
      // With both methods throwing, the receipt lives in the module's map instead: its text at
      // first, then null once it is cleared.
      vi.spyOn(Storage.prototype, name).mockImplementation(() => {
        throw new Error('Full');
      });
    }
  }
  const told = vi.fn();
  const release = subscribeRepositoryLink(told);
  linkInBackground('mia', 'g', REPOSITORY, project({ links }));
  // True at once, because linkInBackground notes the key before it waits for anything.
  expect(isLinking('mia', 'g')).toBe(true);
  // The key goes last, after a successful link has cleared its receipt, so what is read next is
  // settled.
  await expect.poll(() => isLinking('mia', 'g')).toBe(false);
  const held = parseRepositoryLink(readRepositoryLink('mia', 'g'));
  expect(held).toEqual(isLinked ? undefined : REPOSITORY);
  expect(readRepositoryLink('noah', 'g')).toBeUndefined();
  expect(told).toHaveBeenCalled();
  release();
  clearRepositoryLink('mia', 'g');
  expect(readRepositoryLink('mia', 'g')).toBeUndefined();
  vi.restoreAllMocks();
});

test('a receipt is there also where the program ended before the page’s storage was written', () => {
  rememberRepositoryLink('mia', 'g', REPOSITORY);
  // Only the copy from keepText is left now, and readRepositoryLink falls back to it when
  // localStorage has null.
  localStorage.clear();
  expect(parseRepositoryLink(readRepositoryLink('mia', 'g'))).toEqual(REPOSITORY);
  clearRepositoryLink('mia', 'g');
  expect(readRepositoryLink('mia', 'g')).toBeUndefined();
});

test('what is linked already is not linked again', async () => {
  const api = project();
  await linkProjectRepository('g', REPOSITORY, api);
  await linkProjectRepository('g', REPOSITORY, api);
  // The second call finds id 7 as current in its first read and returns before it selects.
  expect(api.select).toHaveBeenCalledOnce();
});

// Each case spoils one field of a good receipt. Pages run from 1 to 1,000 in whole numbers, and 2
// ** 53 is one past the largest safe integer.
test.each([
  { page: 0 },
  { page: 1001 },
  { page: 2.5 },
  { id: 0 },
  { id: 2 ** 53 },
  { private: '' },
])('no receipt with %j', (fields) => {
  expect(parseRepositoryLink(JSON.stringify({ ...REPOSITORY, ...fields }))).toBeUndefined();
});
