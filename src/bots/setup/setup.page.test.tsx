/*
 * Plays whole talks with Setup in the browser, from the button that opens the dialog to the bot
 * that comes of it. The shared locators are functions that look inside the dialog by its title, so
 * they serve again after it was closed and reopened. Each test opens its own workspace and acts by
 * presses and keys, as a person would. Where it matters what was really made, the bots are also
 * listed through `bob`, apart from what the page shows.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPrefs } from '#src/voice-prefs.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { setSidePanel, sidePanel } from '#src/workspace/side-panel.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const dialog = () => page.getByRole('dialog', { name: 'Set up a bot' });
const field = (name: string) => dialog().getByRole('textbox', { name, exact: true });
const button = (name: string | RegExp) => dialog().getByRole('button', { name });

/** By its key: the list that the button stands in moves as it gets known who is there. */
async function askForSetup() {
  const add = page.getByRole('button', { name: 'Set up a bot' });
  await expect.element(add).toBeVisible();
  (add.element() as HTMLElement).focus();
  await pressKeys('Enter');
}

/** Its answers can be given once Setup has said all. */
async function answer(name: string) {
  await expect.element(button(name)).toBeEnabled();
  await press(button(name));
}

test('a bot takes shape beside the talk, is made as its maker has changed it, and is greeted', async () => {
  const { bob, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId }, { write: true });
  const composer = page.getByRole('textbox', { name: 'Message #boats' });
  await expect.element(composer).toHaveFocus();
  // Left unsent in the composer, to show at the end that a greeting is added to what stands there
  // and doesn't replace it.
  await type('So,');
  await askForSetup();
  await expect.element(field('Message @Setup')).toHaveFocus();
  await press(button('Welcome new people and show them around'));

  // While Setup still types the job, the name is changed.
  await expect.element(field('Job')).not.toHaveValue('');
  // The whole field is selected and typed over. Setup goes on filling in the job meanwhile, and
  // must not put its own name back.
  await press(field('Name'));
  await pressKeys('Control+a');
  await type('Moss');
  await expect.element(field('Job')).toHaveValue('Welcome new people and show them around.');
  await expect.element(field('Name')).toHaveValue('Moss');

  // Closed over it, the draft is there again. It would be after the program's end, too.
  await press(button('Close'));
  await expect.element(dialog()).not.toBeInTheDocument();
  // Polled, as the change may reach the kept drafts later than the dialog closes.
  await expect.poll(() => Object.values(getPrefs().drafts).join()).toContain('"Name":"Moss"');
  await askForSetup();
  await expect.element(field('Name')).toHaveValue('Moss');
  // The new name was kept but not yet told to Setup, so the reopened draft still offers to save
  // it.
  await expect.element(button('Save changes')).toBeVisible();
  await answer('Make it');
  await press(button('Say hi to Moss'));

  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(composer).toHaveFocus();
  await type('hello');
  // The order is what counts: the old text, the mention, then what was typed after it. `\W+` lets
  // through whatever signs and spaces stand between them.
  await expect.element(composer).toHaveTextContent(/^So,\W+Moss bot\W+hello$/);
  // Nothing asked for it there.
  await expect
    .element(page.getByRole('button', { name: 'View saved request' }))
    .not.toBeInTheDocument();
  expect(await bob.bots.list({ room: serverId })).toMatchObject([
    { name: 'Moss', prompt: 'Welcome new people and show them around.', channel_id: channelId },
  ]);
});

test('over a bad line a bot is made once, with all that was written', async () => {
  const { backend, bob, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  openPlace({ room: serverId, channelId: idOf('boats') });
  // Just one request fails, so the first try shows a notice and the second opens the dialog.
  await backend.misbehave({ to: 'bots.setup', how: { status: 503, code: 'BUSY' }, times: 1 });
  await askForSetup();
  await expect.element(notice('As told: BUSY')).toBeVisible();
  await askForSetup();
  await expect.element(field('Message @Setup')).toHaveFocus();

  // Each answer gets lost at first.
  await backend.misbehave({ to: 'messages.send', how: 'drop', every: 2 });
  await type('Count the oars');
  await pressKeys('Enter');
  await expect.element(field('Face')).not.toHaveValue('');
  await backend.closeLines();
  await press(field('Tone'));
  await pressKeys('Control+a');
  await type('Gruff');
  await answer('Make it');
  const again = () => dialog().getByRole('button', { name: 'Try again' }).elements();
  // Each round presses every 'Try again' that is there, then counts the buttons for greeting. None
  // means that the bot isn't made yet, and two would mean that it shows twice.
  await expect
    .poll(() => {
      for (const element of again()) (element as HTMLElement).click();
      return dialog()
        .getByRole('button', { name: /^Say hi/ })
        .elements().length;
    })
    .toBe(1);
  // `toMatchObject` also compares the length of arrays, so a second bot, made by a message sent
  // twice, would fail here.
  expect(await bob.bots.list({ room: serverId })).toMatchObject([
    { prompt: 'Count the oars.', personality: 'Gruff' },
  ]);
});

test('a bot that is changed from its card in the settings is greeted outside of them', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'], width: 1000 });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  await rpc.bots.command({ channelId, text: '/bot count the boats' });
  const [bot] = await rpc.bots.mine();
  const change = page.getByRole('dialog', { name: `Change ${bot?.name}` });
  // Locators search anew whenever they are used, so both can be written down before the dialog is
  // open.
  const ways = [
    change.getByRole('button', { name: `Say hi to ${bot?.name}` }),
    change.getByRole('button', { name: 'Go to #boats' }),
  ];
  // The same bot is opened from the settings in both rounds, and each round leaves by another
  // button.
  for (const way of ways) {
    // In this window, it lies over the channel.
    setSidePanel({ kind: 'search', room: serverId, query: 'oars' });
    openSettings('server-bots', undefined, bot?.id);
    await press(page.getByRole('button', { name: 'Edit', exact: true }));
    await press(way);
    // Matches a dialog of any name, so neither the setup nor the settings beneath it may stay
    // open.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    await expect.element(page.getByRole('textbox', { name: 'Message #boats' })).toBeVisible();
    // The search that was opened over the channel has to go too, or it would cover the place that
    // the person was led to.
    await expect.poll(sidePanel).toBeUndefined();
  }
});

test('a bot that was made for a forum is greeted in a post, which is there again once it was left', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  // The channel was made by a direct call, so it is announced as expected before it is opened.
  expectChannel(channelId);
  openPlace({ room: serverId, channelId });
  await askForSetup();
  await press(button('Welcome new people and show them around'));
  await answer('Make it');
  // They talk on, and press nothing a second time.
  await type('Thanks');
  await expect.element(field('Message @Setup')).toHaveTextContent('Thanks');
  await press(button(/^Say hi to/));

  const post = page.getByRole('dialog', { name: 'New post' });
  const title = post.getByRole('textbox', { name: 'Title' });
  const message = post.getByRole('textbox', { name: 'Message' });
  const [bot] = await bob.bots.list({ room: serverId });
  // The mention ends in a space, so that the person can write on at once.
  await expect.element(message).toHaveValue(`@${bot?.name} `);
  await title.fill('Hello');
  // Leaving the post must keep its title. Only once it has been posted does a new one start out
  // empty, which the last lines check.
  await pressKeys('Escape');
  await expect.element(post).not.toBeInTheDocument();
  await press(page.getByRole('button', { name: 'New post' }));
  await expect.element(title).toHaveValue('Hello');
  await press(post.getByRole('button', { name: 'Post' }));
  await expect.element(post).not.toBeInTheDocument();
  await press(page.getByRole('button', { name: 'New post' }));
  await expect.element(title).toHaveValue('');
  await expect.element(message).toHaveValue('');
});

test('the way to a trial leads to the field to write in', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  openPlace({ room: serverId, channelId: idOf('boats') });
  await askForSetup();
  await press(button('Welcome new people and show them around'));
  await answer('Try it');
  // The link is in the dialog itself, so pressing it has to close the dialog and move the focus on
  // to the other chat.
  await press(dialog().getByRole('link', { name: /is in a chat of your own/ }));
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(page.getByRole('textbox', { name: /^Message/ })).toHaveFocus();
});
