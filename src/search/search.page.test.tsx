/*
 * Drives search through the whole workspace in a browser, mostly by keyboard: from the field to
 * the results and on to the message or thread found. Further tests cover paging, live updates,
 * where the focus goes on Escape, and the room that the field takes. A second user, `bob`, writes
 * many of the messages.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * Locators look the element up anew at each use, so these can be shared before any page is open.
 */
const results = page.getByRole('region', { name: 'Search results' });
const thread = page.getByRole('region', { name: 'Thread' });

/**
 * Relies on the shortcut to put the focus into the field, since the typing goes wherever the focus
 * is.
 */
async function search(words: string) {
  await pressKeys('Control+f');
  await type(words);
  await pressKeys('Enter');
}

test.each([
  ['beside the conversation', 1440],
  ['over it', 1050],
])('results %s lead to what they found', async (_, width) => {
  const { bob, idOf } = await openWorkspace({ width });
  const garden = idOf('garden');
  const say = (channelId: string, text: string) =>
    bob.messages.send({ channelId, text, key: text });
  const messageId = await say(garden, 'The pergola is up');
  const threadId = await bob.threads.create({ messageId });
  // A thread's id is used as a channel's, so the same helper writes into both.
  await say(threadId, 'Which pergola?');

  // The filter leaves out the message in the thread, which has the same word.
  await search('pergola in:garden');
  await press(results.getByRole('button', { name: /pergola is up$/ }));
  const found = page.getByRole('main').getByRole('log').getByText('The pergola is up').first();
  await expect.element(found).toBeVisible();
  // At 1050 the results lie over the conversation and must give way to it after a jump; at 1440
  // there is room for both, so nothing is asked.
  if (width < 1100) await expect.element(results).not.toBeInTheDocument();

  await search('pergola');
  await press(results.getByRole('button', { name: /Which pergola\?$/ }));
  await expect.element(thread.getByRole('log').getByText('Which pergola?')).toBeVisible();
  // The thread takes the place of the results at either width.
  await expect.element(results).not.toBeInTheDocument();

  // Who asks for the message that it began with sees that.
  const beginning = thread.getByRole('button', { name: 'The pergola is up' });
  // Focused without a click, to show that Enter alone is enough.
  (await beginning.findElement()).focus();
  await pressKeys('Enter');
  await expect.element(found).toBeVisible();
});

test('results stay while other channels of the server open, and their pages turn by keyboard', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['garden', 'kitchen'] });
  // 26 messages fill one page of 25 and leave a single one for the second. Each needs a key of its
  // own, as equal keys would stand for the same message.
  for (let count = 0; count < 26; count++) {
    await bob.messages.send({ channelId: idOf('garden'), text: 'More beans', key: `${count}` });
  }
  await search('beans');
  await expect.element(results.getByText('Page 1 of 2')).toBeVisible();
  await press(page.getByRole('navigation').getByRole('button', { name: 'kitchen' }));
  const title = page.getByRole('main').getByRole('heading', { name: 'kitchen', level: 1 });
  await expect.element(title).toBeVisible();
  // The field keeps its words although another channel is open now.
  await expect.element(page.getByLabelText('Search messages')).toHaveValue('beans');

  const next = results.getByRole('button', { name: 'Next page' });
  (await next.findElement()).focus();
  await pressKeys('Enter');
  await expect.element(results.getByText('Page 2 of 2')).toBeVisible();
  await expect.poll(() => results.getByText('More beans').elements().length).toBe(1);
  // Turning the page must not take the focus from the button, or a keyboard user would have to
  // find it again.
  await expect.element(next).toHaveFocus();

  // The words stay the same but the answer doesn't: 26 and one more make 27, so asking again must
  // fetch again.
  await bob.messages.send({ channelId: idOf('garden'), text: 'Even more beans', key: 'last' });
  await search('beans');
  await expect.element(results.getByText('27 results')).toBeVisible();

  await rpc.channels.remove({ serverId, channelId: idOf('garden') });
  // The open results follow the removal without another search.
  await expect.element(results.getByText('0 results')).toBeVisible();
});

test('a thread that a link opened, and that was closed, stays closed', async () => {
  const { idOf, serverId } = await openWorkspace();
  const channelId = idOf('general');
  const messageId = await rpc.messages.send({ channelId, text: 'Boats?', key: 'k' });
  const threadId = await rpc.threads.create({ messageId });
  // `pushState` fires no `popstate` by itself, so the event is sent by hand to make the app read
  // the address.
  history.pushState(null, '', `?thread=${threadId}#/channels/${serverId}/${channelId}`);
  dispatchEvent(new PopStateEvent('popstate'));
  await press(thread.getByRole('button', { name: 'Close thread' }));
  await expect.element(thread).not.toBeInTheDocument();
  // A thread left in the address could be opened from it again.
  expect(location.search).not.toContain('thread');
});

test('what a bot said is found with its words, and reached by keyboard', async () => {
  await openWorkspace();
  await search('trim router');
  const found = results.getByRole('button', { name: /it hangs in cupboard B\.$/ });
  await expect.element(found).toBeVisible();
  // One press leads from the field straight to the first result.
  await pressKeys('ArrowDown');
  await expect.element(found).toHaveFocus();
});

test('who leaves the search by Escape goes on writing where they were', async () => {
  await openWorkspace();
  const composer = page.getByRole('textbox', { name: /^Message #/ });
  // Gives the focus a place to return to once Escape ends the search.
  await press(composer);
  await search('pergola');
  await expect.element(results).toBeVisible();
  await pressKeys('Escape');
  await expect.element(composer).toHaveFocus();

  // A menu gives way to the search, and can't be gone back to.
  await type('Good morning');
  await pressKeys('Enter');
  await press(page.getByRole('log').getByText('Good morning'), { button: 'right' });
  await expect.element(page.getByRole('menuitem', { name: 'Reply' })).toBeVisible();
  await pressKeys('Control+f');
  await expect.element(page.getByRole('combobox', { name: 'Search messages' })).toHaveFocus();
  await pressKeys('Escape');
  // The menu that had the focus is gone by now, so it goes to the log instead.
  await expect.element(page.getByRole('log')).toHaveFocus();
});

test('in a narrow window the search gives way to the name of a conversation until it is used', async () => {
  const { bob } = await openWorkspace({ width: 480 });
  const dmId = await rpc.dms.createGroup({
    userIds: [(await bob.users.current()).id],
    name: 'Rowing on Thursdays',
  });
  openPlace({ room: `dm:${dmId}`, channelId: dmId });
  const title = page.getByRole('heading', { name: 'Rowing on Thursdays', level: 1 });
  await expect.element(title).toBeVisible();
  // Measured at each call, so the width can be compared before and after the field is used.
  const width = () => title.element().getBoundingClientRect().width;
  const whole = width();

  const field = page.getByRole('combobox', { name: 'Search messages' });
  await press(field);
  await expect.element(field).toHaveFocus();
  // The title must lose more than 50 pixels to the field, which shows that the field was small
  // until then.
  expect(whole - width()).toBeGreaterThan(50);
});
