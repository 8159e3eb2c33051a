import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { DevWindow } from '#src/bots/activity/dev-window.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('each bot of a project stands below its own coordinator, though others share that name', async () => {
  const { unmount } = await openWorkspace();
  unmount();
  mount(<DevWindow />);
  await press(page.getByRole('tab', { name: 'Coordinators and threads' }));
  const panel = page.getByRole('tabpanel');
  const groups = () =>
    [...panel.element().children].map(({ textContent }) =>
      textContent.match(/Pip|Heron|Ledger|Ink|Tinker|Pebble/g),
    );
  await expect
    .poll(groups)
    .toEqual([['Pip'], ['Heron', 'Ledger', 'Ink', 'Tinker', 'Pebble'], ['Heron'], ['Heron']]);
});
