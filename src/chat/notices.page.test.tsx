/*
 * Checks in a browser that the notice of an updated backend offers a reload and can be dismissed
 * instead.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tellBackendUpdated } from '#src/chat/notices.ts';
import { Notices } from '#src/notices.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('who goes on with their work puts the offer to reload aside', async () => {
  mount(<Notices />);
  // The toast has an endless duration, so it does not run out before the press.
  tellBackendUpdated();
  const reload = page.getByRole('button', { name: 'Reload' });
  await expect.element(reload).toBeVisible();
  await press(page.getByRole('button', { name: 'Dismiss' }));
  await expect.element(reload).not.toBeInTheDocument();
});
