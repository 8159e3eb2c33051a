/*
 * Puts two people in a voice call and checks by the sound and picture that arrive whether each
 * control does what it says. The first test reaches the controls by keyboard, the second goes
 * through tray and title bar, and the third holds a key while another window is in front. Each
 * first makes sure that both hear each other, since silence would prove nothing otherwise. After
 * every change it then waits for the sound to start or stop.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import {
  button,
  type Caller,
  control,
  HEARD,
  hears,
  hearsNothing,
  moves,
  startTwo,
} from '#e2e/callers.ts';
import { openPanel } from '#e2e/panel.ts';

/** How far somebody goes at most to reach something by keys. */
const STEPS = 150;

/** Goes there as whoever has no pointer does, and presses a key. */
async function press(target: Locator, key = 'Enter') {
  // Moves the focus one key at a time until it is on the target. Inside a toolbar, menu or list
  // that holds the target, the arrows move on, where Tab would leave the group; everywhere else
  // Tab is used. It only goes forward, and gives up with an error after STEPS keys instead of
  // circling for ever.
  await target.waitFor();
  const { keyboard } = target.page();
  for (let step = 0; step < STEPS; step++) {
    const next = await target.evaluate((wanted) => {
      const here = document.activeElement;
      if (here === wanted) return;
      if (here?.closest('[role=toolbar]')?.contains(wanted)) return 'ArrowRight';
      return here?.closest('[role=menu], [role=listbox]')?.contains(wanted) ? 'ArrowDown' : 'Tab';
    });
    if (!next) return keyboard.press(key);
    await keyboard.press(next);
  }
  throw new Error(`No key leads to ${target}`);
}

test('two people hear and see each other as they want, by keyboard alone', async () => {
  const { ann, ben } = await startTwo();
  await ann.page.keyboard.press('Control+k');
  await ann.page.keyboard.type('!Workbench');
  await ann.page.getByRole('option', { name: 'Workbench' }).waitFor();
  await ann.page.keyboard.press('Enter');
  await press(button(ben.page, 'Workbench'));
  await Promise.all([hears(ann, ben), hears(ben, ann)]);

  await press(button(ann.page, 'Workbench'));
  await press(control(ann.page, 'Mute'));
  await hearsNothing(ben, ann);
  await press(control(ann.page, 'Unmute'));
  await hears(ben, ann);
  await press(control(ann.page, 'Deafen'));
  // Deafening works both ways: Ann no longer hears Ben, and Ben no longer hears her either.
  await Promise.all([hearsNothing(ann, ben), hearsNothing(ben, ann)]);
  await press(control(ann.page, 'Undeafen'));
  await Promise.all([hears(ann, ben), hears(ben, ann)]);

  const row = ben.page.getByRole('group', { name: ann.name, exact: true });
  // Opens the menu on Ann's row by key, presses the item, then any further keys, and Escape last.
  // It waits until the menu is gone, because the next press would otherwise start from inside it.
  const inMenu = async (role: 'menuitem' | 'menuitemcheckbox', name: string, ...keys: string[]) => {
    await press(row, 'ContextMenu');
    await press(ben.page.getByRole(role, { name, exact: true }));
    for (const key of [...keys, 'Escape']) await ben.page.keyboard.press(key);
    await ben.page.getByRole('menu').waitFor({ state: 'detached' });
  };
  await inMenu('menuitemcheckbox', 'Mute for me');
  await hearsNothing(ben, ann);
  // The same item again takes the muting back.
  await inMenu('menuitemcheckbox', 'Mute for me');
  await hears(ben, ann);
  // Home moves the volume to its lowest, so Ann falls silent for Ben alone.
  await inMenu('menuitem', 'Volume', 'Home');
  await hearsNothing(ben, ann);
  await inMenu('menuitem', 'Reset volume');
  await hears(ben, ann);

  await press(button(ben.page, 'Voice settings'));
  await press(ben.page.getByRole('combobox', { name: 'Speakers' }));
  await press(ben.page.getByRole('option', { name: 'Fake Audio Output 2' }));
  await ben.page.keyboard.press('Escape');
  const speaker = () => ben.page.evaluate(() => globalThis.speakers());
  await expect.poll(speaker).toEqual(['Fake Audio Output 2']);
  await hears(ben, ann);

  await press(control(ann.page, 'Turn on camera'));
  await expect.poll(() => moves(ben.page, `${ann.name}'s camera`)).toBe(true);
  await press(control(ann.page, 'Share your screen'));
  await press(button(ben.page, `Watch ${ann.name}'s screen`));
  await expect.poll(() => moves(ben.page, `${ann.name}'s screen`)).toBe(true);
  await press(control(ann.page, 'Leave call'));
  await ben.page.getByText('The stream ended').waitFor();
  await hearsNothing(ben, ann);
});

test('tray, title bar and window say the same of a call, and each of them changes it', async () => {
  const panel = await openPanel();
  // The panel has to be there first, as its address is handed to the programs when they start.
  const { ann, ben } = await startTwo(panel.address);
  for (const { page } of [ann, ben]) await button(page, 'Workbench').click();
  await Promise.all([hears(ann, ben), hears(ben, ann)]);

  /** In the title bar, the user bar, the call and the panel. */
  async function allSay(...labels: string[]) {
    for (const name of labels) {
      // Three buttons in the window and one row in the panel must carry the label. Each is polled,
      // since they may follow the change at different moments.
      await expect.poll(() => ann.page.getByRole('button', { name, exact: true }).count()).toBe(3);
      await expect.poll(panel.rows).toContain(name);
    }
  }
  const titleBar = (name: string) =>
    ann.page.getByRole('banner').first().getByRole('button', { name, exact: true }).click();

  await allSay('Mute', 'Deafen');
  expect(await panel.rows()).toContain('Voice: Workbench');
  await panel.choose('Mute');
  await hearsNothing(ben, ann);
  await allSay('Unmute', 'Deafen');
  await titleBar('Unmute');
  await hears(ben, ann);
  await allSay('Mute', 'Deafen');
  await panel.choose('Deafen');
  await Promise.all([hearsNothing(ann, ben), hearsNothing(ben, ann)]);
  // Deafening in the panel mutes as well, so both labels turn. Undeafening then brings back both
  // directions without a separate unmute.
  await allSay('Unmute', 'Undeafen');
  await titleBar('Undeafen');
  await Promise.all([hears(ann, ben), hears(ben, ann)]);
  await titleBar('Mute');
  await hearsNothing(ben, ann);
  await panel.choose('Unmute');
  await hears(ben, ann);

  await panel.choose('Camera');
  await expect.poll(() => moves(ben.page, `${ann.name}'s camera`)).toBe(true);
  await panel.choose('Disconnect');
  await ben.page.getByText('Waiting for others').waitFor();
  await expect.poll(panel.rows).not.toContain('Disconnect');
});

test('a key held in another program lets through what is said meanwhile, and a little more', async () => {
  const { ann, ben, display } = await startTwo();
  for (const { page } of [ann, ben]) await button(page, 'Workbench').click();
  await Promise.all([hears(ann, ben), hears(ben, ann)]);
  await button(ann.page, 'Voice settings').click();
  await ann.page.getByRole('tab', { name: 'Push to talk' }).click();
  // End sets the longest delay, which the last step needs in order to tell it from a short press.
  await ann.page.getByRole('slider', { name: 'Release delay' }).press('End');
  await button(ann.page, 'Set keybind').click();
  await button(ann.page, 'Push to talk').click();
  await ann.page.keyboard.press('F8');
  await ann.page.keyboard.press('Escape');
  await hearsNothing(ben, ann);

  // The counters are in place before the key goes down. With Ben's window in front, his counts one
  // press and Ann's none, so her microphone can't have been opened by a key event in her own page.
  const presses = await Promise.all([ann, ben].map(countPresses));
  await focusWindow(ben, display);
  display.press('keydown', 'F8');
  await hears(ben, ann);
  display.press('keyup', 'F8');
  await hearsNothing(ben, ann);
  expect(await Promise.all(presses.map((count) => count()))).toEqual([0, 1]);

  // A second of delay is heard even where the key is let go at once.
  await expect
    .poll(() => hundredthsHeard(ben, () => display.press('key', 'F8')))
    .toBeGreaterThan(50);
  await hearsNothing(ben, ann);
});

/** For how long somebody hears anything of what happens, in the time of the sound itself. */
async function hundredthsHeard({ page }: Caller, happen: () => void) {
  // Not awaited yet: the recording has to be running while the key is pressed. Its levels are
  // counted afterwards, and only those above HEARD.
  const recording = page.evaluate(() => globalThis.record(3_000));
  happen();
  return (await recording).filter((level) => level > HEARD).length;
}

/** How often the window itself hears that a key goes down. */
async function countPresses({ page }: Caller) {
  await page.evaluate(() => {
    let presses = 0;
    // A held key repeats its event, and repeats are left out. Listening in the capture phase
    // counts the key even if something on the page stops the event later.
    addEventListener('keydown', ({ repeat }) => void (repeat || presses++), { capture: true });
    Object.assign(globalThis, { presses: () => presses });
  });
  return () => page.evaluate(() => (globalThis as unknown as { presses(): number }).presses());
}

/** A window without a desktop around it is found by its title alone. */
async function focusWindow(
  { page }: Caller,
  { press: tell }: Awaited<ReturnType<typeof startTwo>>['display'],
) {
  // Gives the window a title that the search below matches from start to end, so the other
  // person's window isn't found. Both --sync flags make it wait, first for the window and then for
  // the focus, so that the next key lands there.
  await page.evaluate(() => {
    document.title = 'In front';
  });
  tell('search', '--sync', '--name', '^In front$', 'windowfocus', '--sync');
}
