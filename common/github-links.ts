/** Which links lead to a pull request, and whether two of them lead to the same one. */

/** Where repositories have their pages. */
export const GITHUB = 'https://github.com';

const PART = /^[A-Za-z0-9_.-]{1,100}$/;
const PULL = /^https:\/\/github\.com\/([A-Za-z0-9_.-]+\/[A-Za-z0-9_.-]+)\/pull\/([1-9]\d*)$/;
const MAX_LINK = 2048;

export type PullRequestTarget = { repo: string; number: number; url: string };

/** "owner/name" in small letters; nothing for what can't be one. */
export function canonicalRepo(text: string): string | undefined {
  const parts = text.split('/');
  const isOne = parts.length === 2 && parts.every(isRepoPart);
  return isOne ? text.toLowerCase() : undefined;
}

/** It may stand for a folder: neither a path nor the way up. */
const isRepoPart = (part: string) => PART.test(part) && part !== '.' && part !== '..';

export const pullUrl = (repo: string, number: number): string =>
  `${GITHUB}/${repo.toLowerCase()}/pull/${number}`;

export function targetOf(link: string): PullRequestTarget | undefined {
  if (link.length > MAX_LINK) return;
  const [, named = '', digits] = PULL.exec(link) ?? [];
  const repo = canonicalRepo(named);
  const number = Number(digits);
  if (!repo || !Number.isSafeInteger(number)) return;
  return { repo, number, url: pullUrl(repo, number) };
}

/** The pull request that the link leads to, if it is one of that repository. */
export function parseGithubPullRequest(
  link: string | undefined,
  repo: string | undefined,
): PullRequestTarget | undefined {
  const target = targetOf(link ?? '');
  return target && target.repo === canonicalRepo(repo ?? '') ? target : undefined;
}

export const short = (sha: string): string => sha.slice(0, 7);

/** The name of a repository without its owner. */
export const repoName = (fullName: string): string => fullName.slice(fullName.lastIndexOf('/') + 1);
