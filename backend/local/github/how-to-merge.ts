import type { PullRow } from '#backend/local/github/tables.ts';

/** There is no page on which somebody could merge a pull request. `path` is where its repository is. */
export const howToMerge = (path: string, { branch, into }: Pick<PullRow, 'branch' | 'into'>) =>
  `To merge it, in a clone of the repository, on “${into}”:\ngit pull --no-rebase "${path}" ${branch}\ngit push "${path}" HEAD`;
