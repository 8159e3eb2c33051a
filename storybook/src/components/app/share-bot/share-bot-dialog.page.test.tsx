/*
 * Compares the dialog's height before and after its link arrives, since a change in height could
 * move what stands in it.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { ShareBotDialog } from '#storybook/src/components/app/share-bot/share-bot-dialog.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('"Copy" stays where it is when the link is there', async () => {
  const dialog = (link?: string) => (
    <ShareBotDialog name="Pip" link={link} onCopy={vi.fn()} onInvite={vi.fn()} onClose={vi.fn()} />
  );
  const { update } = mount(dialog());
  // `offsetHeight` is layout height, which transforms such as a scaling entrance don't alter.
  const height = () => (page.getByRole('dialog').element() as HTMLElement).offsetHeight;
  await expect.element(page.getByText('Making the link…')).toBeVisible();
  const early = height();
  update(dialog('https://plenora.example/bot/1'));
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeVisible();
  // Allows a difference of up to two pixels, as `offsetHeight` gives whole numbers.
  expect(Math.abs(height() - early)).toBeLessThan(3);
});
