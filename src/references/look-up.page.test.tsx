/*
 * Checks in the composer when Enter sends a typed number and when it picks a suggestion instead.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('a number behind "#" is sent as it stands, unless something is called by that very number', async () => {
  await openWorkspace({ channels: ['boats', 'plan 2012'] });
  const composer = page.getByRole('textbox', { name: /^Message #/ });
  await press(composer);
  // "plan 2012" contains the digits 12, but its whole number is 2012. Nothing is suggested, so
  // Enter sends the message.
  await type('Fixed #12');
  await pressKeys('Enter');
  await expect.element(page.getByRole('log').getByText('Fixed #12')).toBeVisible();
  // Here the number matches in full, so the same key takes the suggestion.
  await type('See #2012');
  await expect.element(page.getByRole('option', { name: 'plan 2012' })).toBeVisible();
  await pressKeys('Enter');
  await expect.element(composer).toHaveTextContent(/plan 2012/);
});
