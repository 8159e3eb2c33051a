/*
 * Sets up a project for browser tests by way of the backend's own procedures, then opens it and
 * waits until its workspace shows. The repository is connected to the server first, because the
 * project can only select from what the server lists.
 */
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';

export type FurnishedProject = { groupId: string; serverId: string; viewerId: string };

/** Makes and opens a project in a server of Ann's own, with a repository and something remembered. */
export async function furnishProject(serverId: string): Promise<FurnishedProject> {
  const { url } = await rpc.github.start({ serverId });
  // Each belongs to who connected it first.
  const organization = `rowing-${serverId.slice(0, 8)}`;
  // A serverId of "abcdef123456" gives the organization "rowing-abcdef12", so servers don't
  // compete for one.
  const body = new URLSearchParams({ organization, repository: 'boat', reach: 'all' });
  // With no-cors the answer can't be read: a refusal goes unnoticed here, and only a failed
  // request throws.
  await fetch(url, { method: 'POST', mode: 'no-cors', body });
  const project = { serverId, name: 'A boat for everybody', purpose: 'It floats' };
  const { groupId } = await rpc.projects.create(project);
  const { repositories } = await rpc.github.serverRepositories({ serverId, page: 1 });
  await rpc.github.selectRepository({ groupId, repositoryId: repositories[0]?.id ?? 0, page: 1 });
  await rpc.projects.memory({
    ...{ groupId, operation: 'write', create: true },
    name: 'fuses',
    description: 'The wall sockets trip at 16 A, all four together',
    text: 'One kettle at a time.',
  });
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  return { groupId, serverId, viewerId: getPlace().me?.id ?? '' };
}
