/*
 * Checks which links count as pull requests, and that owner and repository are compared in small
 * letters.
 */
import { expect, test } from 'vitest';
import { parseGithubPullRequest, targetOf } from '#common/github-links.ts';

const LINK = 'https://github.com/Owner/Repo/pull/12';

test('a link to a pull request is one, however its owner is written', () => {
  const url = 'https://github.com/owner/repo/pull/12';
  expect(targetOf(LINK)).toEqual({ repo: 'owner/repo', number: 12, url });
  expect(parseGithubPullRequest(LINK, 'owner/REPO')?.url).toBe(url);
  expect(parseGithubPullRequest(LINK, 'owner/other')).toBeUndefined();
  // This is the largest safe integer; one more, in the list below, is refused because such numbers
  // can no longer be told apart reliably.
  expect(targetOf('https://github.com/a.b-c_d/e.f/pull/9007199254740991')).toBeDefined();
});

// The owners ".." and the one of 101 letters fit the link pattern and fail in canonicalRepo. The
// last link is refused for its length before the pattern runs.
test.each([
  `${LINK}/`,
  `${LINK}?a`,
  `${LINK}\n`,
  LINK.replace('https', 'http'),
  LINK.replace('github', 'GitHub'),
  LINK.replace('12', '0'),
  LINK.replace('12', '012'),
  LINK.replace('12', '9007199254740992'),
  LINK.replace('Owner', '..'),
  LINK.replace('Owner', 'o'.repeat(101)),
  LINK.replace('12', '1'.repeat(2048)),
])('no pull request: %j', (link) => {
  expect(targetOf(link)).toBeUndefined();
});
