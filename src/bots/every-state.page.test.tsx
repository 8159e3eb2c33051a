/*
 * Leads one bot through its card, its computer and the setup, and looks for accessibility faults
 * and sideways overflow at each stop. All of it runs twice, narrow and light, then wide and dark.
 * The computer is opened three times, with its files and chat failing, held back and present, so
 * that error and loading views are checked like the finished ones.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { faults, settled } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;
// The root element is shared by the tests, so a theme that stays set would colour the next one.
afterEach(() => {
  root.style.colorScheme = '';
});

const RULES = {
  // The page around the tests has no title or language of its own.
  'document-title': { enabled: false },
  'html-has-lang': { enabled: false },
  // Some buttons show how things stand, and are named by what they do.
  'label-content-name-mismatch': { enabled: false },
};

test.each([
  { width: 480, theme: 'light' },
  { width: 1400, theme: 'dark' },
])(
  'what shows of a bot at $width px has no fault in any state, $theme',
  async ({ width, theme }) => {
    root.style.colorScheme = theme;
    const { backend, serverId, idOf } = await openWorkspace({ width, channels: ['boats'] });
    const channelId = idOf('boats');
    openPlace({ room: serverId, channelId });
    // The repeated part is 11 characters without a space, which makes one run of 14,300 that can't
    // wrap between words. It would push the page wide wherever the layout doesn't break or cut it.
    // The tags have to show as text.
    const text = `/bot --ttl 30d keep ${'<i>oars</i>'.repeat(1_300)} <b>here</b> every morning`;
    await rpc.bots.command({ channelId, text });
    const [bot] = await rpc.bots.mine();
    const key = bot?.id ?? '';
    // Waits until nothing moves, as a half-faded view could give false faults. The state goes
    // along as the message, so a failure tells which view it was. A scroll width equal to the
    // window means that nothing sticks out sideways.
    async function check(state: string) {
      await settled();
      expect(await faults(root, RULES), state).toEqual([]);
      expect(root.scrollWidth, state).toBe(width);
    }
    const tab = (name: string) => press(page.getByRole('tab', { name }));
    const closed = async () => {
      await pressKeys('Escape');
      await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    };

    // Its first reply moves what stands above it.
    await expect.poll(async () => (await rpc.bots.activity({ key }))?.working).toBe(false);
    await settled();
    // The card, from its message.
    await press(
      page
        .getByRole('log')
        .getByRole('button', { name: bot?.name ?? '' })
        .first(),
    );
    await press(page.getByRole('button', { name: /^What it remembers/ }));
    await press(page.getByRole('button', { name: 'Files', exact: true }));
    await check('the card');
    await closed();

    for (const how of [{ status: 503, code: 'BUSY' }, 'hold', undefined] as const) {
      // The object gives "failed", "hold" stays as it is, and undefined gives "there".
      const state = typeof how === 'object' ? 'failed' : (how ?? 'there');
      // Set before the dialog opens, since the chat is asked for as soon as it shows.
      if (how) await backend.misbehave({ to: 'bots.files', how });
      if (how) await backend.misbehave({ to: 'bots.chat', how });
      offer('openBotComputer')?.(key);
      await check(`the terminal, ${state}`);
      await tab('Files');
      await check(`the files, ${state}`);
      await tab('App');
      await check(`the app, ${state}`);
      // Lets go before the next round, so that one way of failing doesn't reach into another.
      await backend.behave();
      await closed();
    }

    await offer('setUpBot')?.(channelId);
    await expect.element(page.getByRole('dialog', { name: 'Set up a bot' })).toBeVisible();
    await check('the setup');
    await press(page.getByRole('button', { name: /Welcome new people/ }));
    // The button can be pressed only once the draft is ready, so waiting for it keeps the check
    // from seeing a half-filled form.
    await expect.element(page.getByRole('button', { name: 'Make it' })).toBeEnabled();
    await check('the draft');
  },
);
