import { expect, test } from 'vitest';
import {
  button,
  type Caller,
  control,
  hears,
  hearsNothing,
  moves,
  startTwo,
} from '#e2e/callers.ts';
import { openEar } from '#e2e/voice.ts';

test('two people talk in a voice channel, and are heard and seen only while they want', async () => {
  const { ann, ben } = await startTwo();
  await button(ann.page, 'Workbench').click();
  await ann.page.getByText('Waiting for others').waitFor();
  await button(ben.page, 'Workbench').click();
  await Promise.all([hears(ann, ben), hears(ben, ann)]);

  await control(ann.page, 'Mute').click();
  await hearsNothing(ben, ann);
  const people = ben.page.getByRole('list', { name: 'In Workbench' }).getByRole('listitem');
  await people.filter({ hasText: ann.name }).getByLabel('Muted', { exact: true }).waitFor();
  // By the title bar, which speaks through the desktop.
  await ann.page.getByRole('banner').getByRole('button', { name: 'Unmute' }).first().click();
  await hears(ben, ann);
  await button(ben.page, 'Deafen').click();
  await Promise.all([hearsNothing(ben, ann), hearsNothing(ann, ben)]);
  await button(ben.page, 'Undeafen').click();
  await Promise.all([hears(ben, ann), hears(ann, ben)]);

  const row = people.filter({ hasText: ann.name });
  const ring = row.locator('[data-slot="speaking-ring"]');
  const glow = () => ring.evaluate((lit) => Number(lit.style.getPropertyValue('--level')));
  await expect.poll(glow).toBeGreaterThan(0.3);
  const muteForMe = ben.page.getByRole('menuitemcheckbox', { name: 'Mute for me' });
  for (const heard of [hearsNothing, hears]) {
    await row.click({ button: 'right' });
    await muteForMe.click();
    await ben.page.keyboard.press('Escape');
    await heard(ben, ann);
  }
  await row.click({ button: 'right' });
  await ben.page.getByRole('slider', { name: `${ann.name}'s volume` }).press('Home');
  await hearsNothing(ben, ann);
  await ben.page.getByRole('menuitem', { name: 'Reset volume' }).click();
  await hears(ben, ann);

  await control(ann.page, 'Turn on camera').click();
  await expect.poll(() => moves(ben.page, `${ann.name}'s camera`)).toBe(true);
  await control(ann.page, 'Share your screen').click();
  await button(ben.page, `Watch ${ann.name}'s screen`).click();
  await expect.poll(() => moves(ben.page, `${ann.name}'s screen`)).toBe(true);
  await control(ann.page, 'Stop sharing').click();
  await ben.page.getByText(`${ann.name} isn't streaming`).waitFor();

  await control(ann.page, 'Leave call').click();
  await ben.page.getByText('Waiting for others').waitFor({ state: 'detached' });
  await expect.poll(() => people.count()).toBe(1);
});

test('somebody is called, answers by keyboard, and the call ends with who hangs up', async () => {
  const { ann, ben } = await startTwo();
  await ann.page.keyboard.press('Control+k');
  await ann.page.keyboard.type(`@${ben.name}`);
  await ann.page.getByRole('option', { name: ben.name }).waitFor();
  await ann.page.keyboard.press('Enter');
  await button(ann.page, `Call ${ben.name}`).press('Enter');
  await ann.page.getByText(`Calling ${ben.name}…`).waitFor();
  await button(ben.page, 'Answer').press('Enter');
  await Promise.all([hears(ann, ben), hears(ben, ann)]);

  await button(ben.page, 'Chat').press('Enter');
  await ben.page.getByRole('textbox', { name: /^Message/ }).fill('Can you hear me?');
  await ben.page.keyboard.press('Enter');
  await button(ann.page, 'Hide call').press('Enter');
  await ann.page.getByText('Can you hear me?').first().waitFor();

  await control(ben.page, 'Leave call').press('Enter');
  await ann.page.getByText(`${ben.name} left the call`).first().waitFor();
  await button(ann.page, 'Disconnect').waitFor({ state: 'detached' });
  await hearsNothing(ann, ben);
});

test('whose program is killed or stands still is out of the call for all, and can come back', async () => {
  const { ann, ben } = await startTwo();
  const people = ben.page.getByRole('list', { name: 'In Workbench' }).getByRole('listitem');
  // Whoever may come back is waited for, up to 50 s.
  const here = (count: number) =>
    expect.poll(() => people.count(), { timeout: 120_000 }).toBe(count);
  const talk = () => Promise.all([hears(ann, ben), hears(ben, ann), here(2)]);
  async function kill() {
    ann.program.kill('chromium');
    Object.assign(ann, await comeBack(ann));
    await button(ann.page, 'Workbench').waitFor();
    expect(await button(ann.page, 'Disconnect').count()).toBe(0);
    await here(1);
  }
  await button(ben.page, 'Workbench').click();
  await here(1);

  // On the way in.
  await button(ann.page, 'Workbench').click();
  await kill();

  await button(ann.page, 'Workbench').click();
  await talk();
  const goOn = ann.program.halt();
  await here(1);
  goOn();
  await talk();

  await control(ann.page, 'Turn on camera').click();
  await expect.poll(() => moves(ben.page, `${ann.name}'s camera`)).toBe(true);
  await kill();
  await hearsNothing(ben, ann);
});

/** Their window, once the program has opened it again. */
async function comeBack({ program }: Caller) {
  const { page } = await program.reach();
  await page.getByRole('main').waitFor();
  return { page, ...(await openEar(page)) };
}
