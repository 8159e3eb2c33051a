import { GithubPages } from '#src/github/github-pages.tsx';
import { PullEvidence } from '#src/github/pull-evidence.tsx';
import { FailedLinkBanner, StaleRepository } from '#src/github/repository-status.tsx';
import { serverGithub } from '#src/github/server-github.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** The repositories that servers reach, and that projects are linked with. */
export const github: Feature = {
  contexts: { github: GithubPages },
  banners: { repository: FailedLinkBanner },
  pullRequest: { evidence: PullEvidence },
  projectHeader: { repository: StaleRepository },
  settingsSections: { 'server-github': serverGithub },
};
