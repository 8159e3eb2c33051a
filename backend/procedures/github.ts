import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { GithubConnection, ListedRepository } from '#backend/records/github.ts';

const ofServer = z.object({ serverId: id });
const page = z.int().min(1).max(1_000);

/** A server's connection with an organization, and the repositories that it reaches by it. */
export const github = {
  connection: procedure(ofServer).answers<GithubConnection>(),

  /** Thirty a page, and fewer on the last. */
  serverRepositories: procedure(ofServer.extend({ page })).answers<{
    repositories: ListedRepository[];
  }>(),

  /** Answers with the page where somebody chooses what the server reaches. */
  start: procedure(ofServer).answers<{ url: string }>(),
  disconnect: procedure(ofServer).answers<void>(),

  /** Looks again at what the connection reaches. */
  refresh: procedure(ofServer).answers<void>(),

  /** Links a project with a repository, or adds one to those that its bots may use. */
  selectRepository: procedure(
    z.object({
      groupId: id,
      repositoryId: z.int().min(1),
      page,
      additional: z.boolean().optional(),
    }),
  ).answers<void>(),
};
