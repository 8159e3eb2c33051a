/*
 * Gathers the standing text for a project's bots: what `unusedSetup` has to say, then the people's
 * instructions, then the repositories within reach. A part without content becomes an empty string
 * and is filtered out, so an unknown project and a bare one both give an empty list.
 */
import { unusedSetup } from '#backend/local/environments/unused-setup.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What the bots of a project begin each turn with, beyond their own work. */
export function briefOf(tables: Tables, groupId: string): string[] {
  const project = tables.projects.get(groupId);
  if (!project) return [];
  const instructions = project.instructions?.text;
  const repositories = reachedRepositories(tables, groupId);
  return [
    unusedSetup(tables, groupId) ?? '',
    instructions ? `How its people want this project to be worked on:\n${instructions}` : '',
    repositories.length
      ? `Its repositories: ${repositories.join(', ')}. Copy one by github_clone, and propose changes by github_branch and github_pr.`
      : '',
  ].filter(Boolean);
}
