/*
 * Takes the opened workspace down, mounts the invite screen alone with an unknown code, and
 * expects it to say that the invite doesn't work.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { JoinInvite } from '#src/join/link-screens.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('a dead invite says so', async () => {
  const { unmount } = await openWorkspace();
  unmount();
  mount(<JoinInvite code="nobody" />);
  await expect.element(page.getByText("This invite doesn't work")).toBeVisible();
});
