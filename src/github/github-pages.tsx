/*
 * Tells everything within whether GitHub has pages for the repositories, asked anew at each
 * render.
 */
import type { ReactNode } from 'react';
import { hasGithubPages } from '#src/github/has-pages.ts';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';

export const GithubPages = ({ children }: { children: ReactNode }) => (
  <GithubPagesContext value={hasGithubPages()}>{children}</GithubPagesContext>
);
