/*
 * Makes bots from the ideas on offer and checks that they keep their promises, that their computer
 * can be watched, and that their files can be taken along. Most of it happens in a server with two
 * people: Ann makes and asks, and Bob's window shows what others get to see. Time is set forward
 * by changing the backend's clock, and downloads are caught inside the page as bytes. The last
 * test goes to Pip's app in the workshop instead.
 */
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';
import { createRpc } from '#realtime/rpc.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const composer = (page: Page) => page.getByRole('textbox', { name: 'Message #general' });
const log = (page: Page) => page.getByRole('main').getByRole('log');

/**
 * End puts the caret behind whatever the composer already holds, so the text is added to it and
 * doesn't land in the middle.
 */
async function say(page: Page, text: string) {
  await composer(page).click();
  await page.keyboard.press('End');
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

async function openServers(page: Page) {
  await page.keyboard.press('Control+k');
  const search = page.getByRole('combobox', { name: 'Where would you like to go?' });
  await search.fill('>Create or join a server');
  await page.getByRole('option').first().click();
  // Until the search is gone, it could still take what is typed for the dialog behind it.
  await search.waitFor({ state: 'detached' });
}

/** Ann's own server, where Bob is as well. Its clock can be set forward. */
async function openRowing() {
  let ahead = 0;
  const backend = await startBackend({ test: true, now: () => Date.now() + ahead, mail: () => {} });
  onTestFinished(() => backend.close());
  const [ann, bob] = await Promise.all(
    ['ann', 'bob'].map(async () => {
      const { page } = await createPerson(backend.address).start();
      await page.getByRole('main').waitFor();
      return page;
    }),
  );
  if (!ann || !bob) throw new Error('Nobody came');

  await openServers(ann);
  await ann.getByRole('textbox', { name: 'Server name' }).fill('Rowing');
  await ann.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  await ann.getByText('Welcome to Rowing').waitFor();
  // A hash such as #/a/b/c splits into #, a, b and c, and the third piece, b, is the server's id.
  const [, , serverId = ''] = new URL(ann.url()).hash.split('/');
  const code = 'RowingCode';
  const by_id = backend.tables.servers.get(serverId)?.owner_id ?? '';
  // Written straight into the table. It has neither an end nor a number of uses, as it serves
  // twice: for Bob, and later for the newcomer.
  const invite = { code, server_id: serverId, by_id, ends_at: null, uses_left: null };
  backend.tables.invites.set(code, invite);
  await openServers(bob);
  await bob.getByRole('tab', { name: 'Join' }).click();
  await bob.getByRole('textbox', { name: 'Invite link or code' }).fill(code);
  await bob.getByRole('dialog').getByRole('button', { name: 'Join', exact: true }).click();
  await composer(bob).waitFor();

  return {
    ann,
    bob,
    /** Whether each bot knows when it is to do something next. */
    areAlarmsSet() {
      const { routines, alarms } = backend.tables;
      // every is true of an empty list, so without the check on size this would pass before any
      // routine exists.
      return routines.size > 0 && [...routines.keys()].every((id) => alarms.has(id));
    },
    setForward(hours: number) {
      // Adds to earlier jumps and takes fractions of an hour: 1.5 moves the clock on by 5_400_000
      // milliseconds.
      ahead += hours * 3_600_000;
    },
    async newcomer() {
      const person = backend.newPerson('zoe');
      await createRpc({ baseUrl: person.address }).invites.join({ code });
    },
  };
}

/** Makes a bot of an idea, and answers its name. */
async function makeBot(page: Page, idea: string) {
  const dialog = page.getByRole('dialog', { name: 'Set up a bot' });
  await dialog.getByRole('button', { name: idea }).click();
  await dialog.getByRole('button', { name: 'Make it' }).click();
  const greet = dialog.getByRole('button', { name: /^Say hi to / });
  const name = (await greet.innerText()).replace('Say hi to ', '');
  const promise = await dialog.getByRole('log').innerText();
  await greet.click();
  await dialog.waitFor({ state: 'detached' });
  return { name, promise };
}

// The bots pile up in one server, and Ann does the asking. The results are looked for in Bob's
// window, which proves that they were said before everybody and not to Ann alone.
test('each idea becomes a bot that does what Setup said, before everybody', async () => {
  const { ann, bob, areAlarmsSet, setForward, newcomer } = await openRowing();
  await ann.getByText('Make a bot').click();
  const poll = await makeBot(ann, 'Pick a movie');
  expect(poll.promise).toContain('starts a poll');
  await say(ann, 'vote: Heat or Jaws');
  await button(ann, 'Approve').click();
  // An option may show as a radio button or as plain text. Should both match, first() picks one,
  // as waiting on several matches would throw.
  await bob
    .getByRole('radio', { name: /Jaws/ })
    .or(bob.getByText('Jaws', { exact: true }))
    .first()
    .waitFor();

  await button(ann, 'Set up a bot').click();
  const welcome = await makeBot(ann, 'Welcome new people');
  expect(welcome.promise).toContain('greets whoever joins');
  await newcomer();
  await log(bob)
    .getByText(/Welcome, /)
    .last()
    .waitFor();

  await button(ann, 'Set up a bot').click();
  const missed = await makeBot(ann, 'Sum up what I missed');
  expect(missed.promise).toContain('tells the newest messages');
  await say(ann, 'what did I miss?');
  await log(bob)
    .getByText(/: What shall it be\?/)
    .first()
    .waitFor();

  await button(ann, 'Set up a bot').click();
  const trivia = await makeBot(ann, 'Post a trivia question');
  expect(trivia.promise).toContain('every day at 19:00');
  // It comes within a day.
  await expect.poll(areAlarmsSet).toBe(true);
  // Whole hours until 19 o'clock, from which the minutes and seconds already gone are taken off.
  // At 10:15 that is 9 - 0.25 = 8.75 hours, and at 20:30 it is 23 - 0.5 = 22.5. At 19:10 the
  // remainder is 0, so it counts as 24, which keeps the jump from going backwards.
  const untilSeven = (19 - new Date().getHours() + 24) % 24 || 24;
  setForward(untilSeven - new Date().getMinutes() / 60 - new Date().getSeconds() / 3_600);
  await log(bob)
    .getByRole('button', { name: /^Spoiler/ })
    .waitFor();
});

/** What the page would save, as its bytes. */
async function saved(page: Page, press: () => Promise<void>) {
  await page.evaluate(() => {
    const make = URL.createObjectURL.bind(URL);
    URL.createObjectURL = (blob: Blob) => {
      URL.createObjectURL = make;
      void blob.arrayBuffer().then((bytes) => {
        Object.assign(window, { saved: [...new Uint8Array(bytes)] });
      });
      return make(blob);
    };
  });
  await press();
  // Waits for the copy, which is made asynchronously. An empty file ends the wait too, as an empty
  // array counts as true.
  const bytes = await page.waitForFunction(() => (window as { saved?: number[] }).saved);
  const found = Uint8Array.from((await bytes.jsonValue()) ?? []);
  // Cleared so that the next call can't take this file's bytes for its own.
  await page.evaluate(() => Object.assign(window, { saved: undefined }));
  return found;
}

test('two people watch a bot at work, and its maker takes its files along', async () => {
  const { ann, bob } = await openRowing();
  await button(ann, 'Set up a bot').click();
  const { name } = await makeBot(ann, 'Pick a movie');
  const open = async (page: Page) => {
    await page
      .getByRole('complementary', { name: 'Members' })
      .getByRole('button', { name })
      .click();
    await button(page, 'Computer').click();
    return page.getByRole('dialog', { name: `${name}'s computer` });
  };
  const [own, bobs] = await Promise.all([open(ann), open(bob)]);
  const ask = async (text: string) => {
    await own.getByRole('textbox', { name: `Message @${name}` }).click();
    await ann.keyboard.type(text);
    await ann.keyboard.press('Enter');
  };

  // Others read its list: nothing that she says here gets there unasked.
  const agree = () => own.getByRole('button', { name: 'Approve' }).click();
  await ask('add a spokeshave');
  await agree();
  await own.getByText('Working', { exact: true }).waitFor();
  await own.getByRole('log', { name: 'Terminal' }).getByText('wrote spokeshave').waitFor();
  // That was said where Bob doesn't read.
  expect(await bobs.getByText('Nothing run yet').count()).toBe(1);

  await own.getByRole('tab', { name: 'Files' }).click();
  await own.getByRole('button', { name: 'list/list.txt' }).click();
  const text = own.locator('pre');
  await text.getByText('spokeshave').waitFor();
  // The file stays open meanwhile: the new line has to appear without it being opened again.
  await ask('add an adze');
  await agree();
  await text.getByText('adze').waitFor();
  const file = await saved(ann, () => own.getByRole('button', { name: 'Download' }).click());
  expect(new TextDecoder().decode(file)).toBe('spokeshave\nadze\n');
  await bobs.getByRole('tab', { name: 'Files' }).click();
  await bobs.getByText(/^Only its maker/).waitFor();

  await ann.keyboard.press('Escape');
  await ann.getByRole('complementary', { name: 'Members' }).getByRole('button', { name }).click();
  const source = await saved(ann, () => button(ann, 'Download source').click());
  // The source is a zip, unpacked into bytes by path. The list in it must match the file
  // downloaded on its own, byte for byte.
  expect(unzipSync(source)['list/list.txt']).toEqual(file);
});

test("a bot's app is used in the bot's computer, and can't take the window's place", async () => {
  const backend = await startBackend({ test: true, mail: () => {} });
  onTestFinished(() => backend.close());
  const { page } = await createPerson(backend.address).start();
  await page.getByText('workshop', { exact: true }).first().click();
  await page
    .getByRole('complementary', { name: 'Members' })
    .getByRole('button', { name: 'Pip' })
    .click();
  await button(page, 'Computer').click();
  const computer = page.getByRole('dialog', { name: "Pip's computer" });
  await computer.getByRole('tab', { name: 'App' }).click();
  await computer.getByRole('button', { name: /^Use / }).click();
  const app = computer.locator('iframe').contentFrame();
  await app.getByRole('searchbox').fill('tape');
  await expect
    .poll(() => app.getByRole('listitem').allInnerTexts())
    .toEqual([expect.stringContaining('Blue tape measure')]);
  await app.locator('body').evaluate((body) => {
    // A link with target _top would replace the whole window, and not just the frame, if the frame
    // were allowed to do that.
    body.innerHTML = '<a href="about:blank" target="_top">Away</a>';
  });
  await app.getByText('Away').click();
  // There is nothing to wait for when nothing happens, so a navigation gets half a second to show
  // itself before the dialog is checked.
  await page.waitForTimeout(500);
  expect(await computer.isVisible()).toBe(true);
});
