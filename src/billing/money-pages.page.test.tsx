/*
 * Opens the settings pages that deal with money in a browser workspace and checks them in two
 * ways. The first test pays for a plan and for a business server, then walks `PAGES`, looking for
 * accessibility faults on each page and in the dialogs that its buttons open, and for sideways
 * overflow. The second makes one backend call fail, expects the page to say so, then lets the
 * backend answer again and expects the content.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
/**
 * Plays the person who pays, by a plain POST to the payment page. With `no-cors` the request may
 * go to another origin, but its answer can't be read here.
 */
const pay = async ({ url = '' }: { url?: string }) =>
  fetch(url, { method: 'POST', mode: 'no-cors' });

/** Buttons of a row are named by whom they are about. */
const RULES = { 'label-content-name-mismatch': { enabled: false } };

/** Over the settings, which are a dialog themselves. */
const inner = () => page.getByRole('dialog').last().element();

/** Each page of money, with what stands on it, and the buttons whose dialogs it has. */
const PAGES: [name: string, text: string | RegExp, dialogs: (string | RegExp)[]][] = [
  ['plan', 'of credits left', ['Add credits']],
  ['server-wallet', "in this server's wallet", ['Add credits']],
  ['server', 'Business server', []],
  ['server-people', 'Your seat', []],
  ['apps', /^No apps yet\./, []],
  ['server-apps', /^No apps yet\./, []],
];

test.each([
  [1400, 'light'],
  [480, 'dark'],
] as const)('pages of money have no fault that axe knows, and fit %i px', async (width, theme) => {
  const { serverId } = await openWorkspace({ channels: ['boats'], width });
  document.documentElement.style.colorScheme = theme;
  // The root element outlives the test, so its colour scheme has to be put back for the next one.
  onTestFinished(() => {
    document.documentElement.style.colorScheme = '';
  });
  // Both are paid before the loop, so each page is looked at with a paid plan and a business
  // server.
  await pay(await rpc.plan.checkout({ plan: 'plus' }));
  await pay(await rpc.seats.checkout({ serverId, plan: 'business' }));
  for (const [name, text, dialogs] of PAGES) {
    openSettings(name);
    await expect.element(page.getByText(text).first()).toBeVisible();
    const dialog = page.getByRole('dialog');
    expect(await faults(dialog.element(), RULES), name).toEqual([]);
    // Content wider than the panel makes `scrollWidth` larger than `clientWidth`: 500 against 480
    // would fail here, with the page's name in the message.
    const panel = dialog.element().querySelector('section')?.parentElement;
    expect(panel?.scrollWidth, name).toBe(panel?.clientWidth);
    for (const opener of dialogs) {
      await press(button(opener));
      await expect.element(button('Continue to payment')).toBeVisible();
      expect(await faults(inner()), `${name} ${opener}`).toEqual([]);
      await pressKeys('Escape');
      // Waits until the dialog is gone. Otherwise the next page would be looked at with it still
      // open.
      await expect.element(button('Continue to payment')).not.toBeInTheDocument();
    }
  }
  openSettings('plan');
  await press(page.getByRole('switch', { name: 'Auto top-up' }));
  await expect.element(button('Turn on')).toBeVisible();
  expect(await faults(inner())).toEqual([]);
});

test.each([
  ['plan', 'plan.status', "Can't show your plan", 'Free'],
  ['server-wallet', 'wallet.status', "Can't show this wallet", "in this server's wallet"],
  ['apps', 'apps.mine', /^Couldn't load your apps\./, /^No apps yet\./],
  ['server-apps', 'apps.server', /^Couldn't load the apps\./, /^Apps published here belong/],
])('%s says that it can’t be loaded, and comes when it can', async (name, to, failed, then) => {
  const { backend } = await openWorkspace();
  // Set before the page opens, so that the page's own loading meets the 503.
  await backend.misbehave({ to, how: { status: 503, code: 'BUSY' } });
  openSettings(name);
  await expect.element(page.getByText(failed)).toBeVisible();
  await backend.behave();
  // The page goes on trying by itself, and takes the button away as soon as that succeeds.
  (button('Try again').query() as HTMLElement | null)?.click();
  await expect.element(page.getByText(then).first()).toBeVisible();
});
