/*
 * Opens the workspace in a browser test, goes to the project "Repair café, March" and returns what
 * tests need to work with it. Everything that openWorkspace gives is passed on, with the group's
 * id and two readers added. The small locators below find tabs and buttons on the page.
 */
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';

/** Ann has a project of the workshop open, and Bob is in it as well. */
export async function openProjectPage(options?: { width?: number }) {
  const opened = await openWorkspace(options);
  const { bob, idOf, serverId } = opened;
  const groupId = idOf('Repair café, March');
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  // Reads through Bob's connection, so a test sees what the backend holds and not what Ann's page
  // shows ahead of an answer.
  const read = async () => {
    const project = await bob.projects.get({ groupId });
    if (!project) throw new Error('The project is gone');
    return project;
  };
  return {
    ...opened,
    groupId,
    read,

    /** A ticket as the backend has it. */
    async ticket(title: string) {
      // Other kinds of record may bear the same title, so the kind is checked too. The first match
      // wins.
      const found = (await read()).records.find(
        (record) => record.kind === 'goal' && record.title === title,
      );
      if (!found) throw new Error(`No ticket "${title}"`);
      return found;
    },
  };
}

export const tab = (name: string) => page.getByRole('tab', { name });

/**
 * Takes the first match, so a name that fits several buttons doesn't fail as ambiguous.
 */
export const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
