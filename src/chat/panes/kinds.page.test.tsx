/*
 * Takes polls, forwarded messages, threads and forum posts through the whole page as a person
 * would, by mouse and keyboard, with Bob acting as a second person through his own calls. The
 * tests often make the backend lose, hold or refuse an answer, then repeat the step and count what
 * Bob can see, to show that nothing was made twice. Focus is checked along the way because the
 * typing helpers take no target: keys go to whatever has the focus, so each wait for it is also
 * what makes the next step reliable.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pressInToolbar } from '#src/chat/testing/press-in-toolbar.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openHome, openPlace } from '#src/workspace/open-place.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * An open thread has a log of its own, so tests with a panel take the first match for the channel.
 */
const log = () => page.getByRole('log');
/**
 * Exact, since 'Post' would otherwise match 'New post' as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * Forwards by keyboard from the toolbar of a message; the result is left to the caller, as one
 * test expects a failure first.
 */
async function forward(text: string, to: string) {
  await pressInToolbar(log().getByText(text), 'More');
  await press(page.getByRole('menuitem', { name: 'Forward' }));
  await expect.element(page.getByRole('combobox', { name: 'Forward to' })).toHaveFocus();
  // Waiting for the target first proves that the options have loaded; before that, the check for
  // the voice channel would pass on an empty list.
  await expect.element(page.getByRole('option', { name: to })).toBeVisible();
  // A voice channel takes no messages.
  expect(page.getByRole('option', { name: 'Lounge' }).query()).toBeNull();
  await type(to);
  await pressKeys('Enter');
}

test('a poll is started by keyboard, once, and both vote', async () => {
  const { backend, bob, idOf, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = idOf('general');
  openPlace({ room: serverId, channelId }, { write: true });
  const field = page.getByRole('textbox', { name: 'Message #general' });
  await expect.element(field).toHaveFocus();
  await type('/poll');
  await pressKeys('Escape', 'Enter');
  await expect.element(page.getByRole('textbox', { name: 'Question' })).toHaveFocus();
  await type('When do we row?');
  await pressKeys('Tab');
  await type('At dawn');
  await pressKeys('Tab');
  await type('At dusk');
  await pressKeys('Tab');
  await type('Never');
  // Taking away the last answer moves the focus to the one before it, so the person can go on
  // typing.
  await press(button('Remove answer 3'));
  await expect.element(page.getByRole('textbox', { name: 'Answer 2' })).toHaveFocus();
  // The answer to the first try is lost, so the form can't know whether the poll was made. The
  // second Enter has to end with one poll, which is counted below.
  await backend.misbehave({ to: 'messages.poll', how: 'drop', times: 1 });
  await pressKeys('Enter');
  await expect.element(page.getByText(/Check your connection/)).toBeVisible();
  await pressKeys('Enter');
  await expect.element(field).toHaveFocus();
  await expect.element(log()).toHaveTextContent(/When do we row.*Pick one.*At dawn.*At dusk/);

  const polls = (await bob.messages.list({ channelId, limit: 9 }))?.messages.filter(
    ({ poll }) => poll,
  );
  expect(polls).toHaveLength(1);
  const id = polls?.[0]?.id ?? '';
  // Answers are counted from zero: 1 is 'At dusk', so the two votes fall on different answers.
  await bob.messages.vote({ id, answer: 1 });
  await press(page.getByRole('button', { name: 'At dawn' }));
  // Label and count have no space between them in the text: 'At dawn1' is one vote for 'At dawn'.
  // One of two votes gives each 50%.
  await expect.element(log()).toHaveTextContent(/At dawn1 · 50%At dusk1 · 50%2 votes/);
  // Ending takes two presses, and the same button asks for the second.
  await press(button('End poll'));
  await press(button('Click again to end'));
  await expect.element(log()).toHaveTextContent('Poll ended');

  await bob.messages.poll({ channelId, question: 'Soup?', answers: ['Leek', 'Pea'], multi: true });
  await expect.element(log()).toHaveTextContent(/Soup\?.*Pick any/);
  for (const name of ['Leek', 'Pea']) await press(page.getByRole('button', { name }));
  // One person picked both answers. The shares are of the picks, one of two each, while the total
  // counts the voter once.
  await expect.element(log()).toHaveTextContent(/Leek1 · 50%Pea1 · 50%1 vote/);
  // This poll is Bob's, so the person at the page isn't offered its end.
  expect(button('End poll').query()).toBeNull();
});

test('a message is passed on, and starts a thread that stands beside its channel', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['general', 'boats'] });
  const channelId = idOf('general');
  openPlace({ room: serverId, channelId });
  await bob.messages.send({ channelId, text: 'The blue boat leaks' });
  await expect.element(log()).toHaveTextContent('The blue boat leaks');

  await forward('The blue boat leaks', 'boats');
  await expect.element(page.getByText('Forwarded to')).toBeVisible();
  const field = page.getByRole('textbox', { name: 'Message #general' });
  // The focus returns to where the message was forwarded from, not to the target.
  await expect.element(field).toHaveFocus();
  // A limit of one gives the newest message, which has to be the copy.
  const list = await bob.messages.list({ channelId: idOf('boats'), limit: 1 });
  expect(list?.messages[0]?.forwarded).toMatchObject({ text: 'The blue boat leaks' });

  await pressInToolbar(log().getByText('The blue boat leaks'), 'Create thread');
  const panel = page.getByRole('region', { name: 'Thread' });
  await expect.element(panel).toHaveTextContent('The blue boat leaks');
  await expect.element(panel.getByRole('textbox')).toHaveFocus();
  await type('Which end?');
  await pressKeys('Enter');
  await expect.element(panel.getByRole('log')).toHaveTextContent('Which end?');
  // The channel's own log shows the latest reply of the thread under the message that started it.
  await expect.element(log().first()).toHaveTextContent(/leaks.*Which end\?/);
  await press(panel.getByRole('button', { name: 'Close thread' }));
  await expect.element(panel).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
  const [thread] = await bob.threads.list({ channelId });
  // A thread takes messages like a channel, by its id. The panel is closed by now, so this one
  // counts as unread.
  await bob.messages.send({ channelId: thread?.id ?? '', text: 'The bow' });
  await press(log().getByRole('button', { name: /Unread.*The bow/ }));
  await expect.element(panel).toBeVisible();
});

test('a thread is put away and taken back; one that is gone closes', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = idOf('general');
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  // Bob starts the thread on the other person's message, so the page has to learn of it from the
  // backend.
  const thread = await bob.threads.create({ messageId });
  const panel = page.getByRole('region', { name: 'Thread' });
  openPlace({ room: serverId, channelId, thread });
  await press(panel.getByRole('button', { name: 'Archive thread' }));
  // Its notice stays for as long as the mouse rests on it.
  await hover(button('Undo'));
  await expect.element(panel).toHaveTextContent('Archived. Sending a message brings it back.');
  await expect.element(log().first()).toHaveTextContent(/Who rows\?.*Archived/);
  // Undo has to bring back the thread in the open panel, not just in the list.
  await press(button('Undo'));
  await expect.element(panel).not.toHaveTextContent('Archived.');
  // Deleting the first message leaves the thread open, with a line in place of what it started
  // from.
  await rpc.messages.remove({ id: messageId });
  await expect
    .element(panel)
    .toHaveTextContent('The message this thread started from was deleted.');

  // Neither the message nor the thread exists; the place has to say so and not leave an empty
  // panel.
  const message = { id: 'gone', at: 1 };
  openPlace({ room: serverId, channelId, thread: 'gone', message, exact: true });
  await expect.element(page.getByText('Source unavailable')).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test('what was passed on is passed on once more, though the answer gets lost', async () => {
  const { backend, bob, idOf, serverId } = await openWorkspace({ channels: ['general', 'boats'] });
  const [channelId, to] = [idOf('general'), idOf('boats')];
  const id = await bob.messages.send({ channelId: to, text: 'The blue boat leaks' });
  // What stands in the channel is now itself a copy, so its own time differs from that of the
  // text's source. A repeated forward must be recognised by the source.
  await bob.messages.forward({ id, to: channelId });
  openPlace({ room: serverId, channelId });
  await expect.element(log()).toHaveTextContent('The blue boat leaks');
  await backend.misbehave({ to: 'messages.forward', how: 'drop', times: 1 });
  // The first round loses its answer and shows the error; the second finds the copy already made
  // and reports success.
  for (const told of ['Check your connection', 'Forwarded to']) {
    await forward('The blue boat leaks', 'boats');
    await expect.element(page.getByText(told)).toBeVisible();
  }
  const said = (await bob.messages.list({ channelId: to, limit: 9 }))?.messages ?? [];
  // Bob's original is in the same channel but carries no source, so the filter counts copies only.
  expect(said.filter(({ forwarded }) => forwarded)).toHaveLength(1);
});

test('older posts come on request, and a tag that is gone filters nothing', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  await rpc.channels.setTags({ serverId, channelId, tags: ['boats', 'food'] });
  // Sixty posts are more than the fifty shown at first, and only the oldest has a tag.
  for (let n = 1; n <= 60; n++) {
    const post = { title: `Idea ${n}.`, tags: n === 1 ? ['boats'] : [] };
    await rpc.messages.send({ channelId, text: 'Think!', post });
  }
  // Held back so that the loading state stays long enough to be seen.
  await backend.misbehave({ to: 'threads.forum', how: 'hold' });
  openPlace({ room: serverId, channelId });
  await expect.element(page.getByRole('status', { name: 'Loading posts' })).toBeVisible();
  await backend.behave();
  const posts = () => page.getByRole('button', { name: /^Idea/ }).elements();
  await expect.poll(() => posts().length).toBe(50);
  await press(button('Show older posts'));
  await expect.poll(() => posts().length).toBe(60);
  // The button that was pressed gives way to this one, which must take over the focus or the
  // keyboard would lose its place.
  await expect.element(button('All posts loaded')).toHaveFocus();

  await press(button('boats'));
  await expect.poll(() => posts().length).toBe(1);
  await expect.element(button('All posts loaded')).not.toBeInTheDocument();

  await press(button('Channel options'));
  await press(page.getByRole('menuitem', { name: 'Edit tags' }));
  // 'boats' is a tag already; only 'birds' is new.
  await type('boats');
  await pressKeys('Enter');
  await type('birds');
  await pressKeys('Enter');
  await press(button('Remove boats'));
  // After a removal the focus goes to a neighbouring tag and isn't lost with the button.
  await expect.element(button('Remove food')).toHaveFocus();
  // The refusal must leave the dialog open with its changes, so that the second press on Save can
  // send them.
  await backend.misbehave({ to: 'channels.setTags', how: { status: 500, code: 'X' }, times: 1 });
  await press(button('Save'));
  await expect.element(page.getByText('As told: X')).toBeVisible();
  await press(button('Save'));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('birds')).toBeVisible();
  // The list was filtered by 'boats'. With that tag gone the filter has to go too, and the list is
  // back at its first fifty posts.
  await expect.poll(() => posts().length).toBe(50);
});

test('a forum takes a post once, and shows it beside its list', async () => {
  const { backend, bob, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  const tags = ['boats', 'food', 'birds', 'tides', 'tools', 'trips'];
  await rpc.channels.setTags({ serverId, channelId, tags });
  openPlace({ room: serverId, channelId });
  await press(button('New post'));
  await page.getByRole('textbox', { name: 'Title' }).fill('Soup at the pier');
  // Six hundred characters come before the question, so finding it in the thread shows that the
  // text wasn't cut.
  await page.getByRole('textbox', { name: 'Message' }).fill(`${'Soup. '.repeat(100)}Who cooks?`);
  const tag = (name: string) => page.getByRole('dialog').getByRole('button', { name });
  // Picks the last five of six tags, after which the remaining one can't be chosen.
  for (const name of tags.slice(1)) await press(tag(name));
  await expect.element(tag('boats')).toBeDisabled();
  await backend.misbehave({ to: 'messages.send', how: 'drop', times: 1 });
  await press(button('Post'));
  await expect.element(page.getByText(/Check your connection/)).toBeVisible();
  // The post gets through this time but the list can't refresh yet. Until it does, the dialog
  // stays, even against Escape.
  await backend.misbehave({ to: 'threads.forum', how: 'hold' });
  await press(button('Post'));
  await pressKeys('Escape');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await backend.behave();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByText('Soup at the pier').first()).toBeVisible();
  // Bob filters by one of the chosen tags. The match wants exactly one post, so a second one from
  // the repeated press would fail it.
  const forum = await bob.threads.forum({ channelId, tags: ['food'], limit: 5 });
  expect(forum.posts).toMatchObject([{ name: 'Soup at the pier', tags: tags.slice(1) }]);
  // Two steps of the Tab key from where the closed dialog left the focus reach the new post.
  await pressKeys('Tab', 'Tab', 'Enter');
  const panel = page.getByRole('region', { name: 'Thread' });
  await expect.element(panel.getByRole('log')).toHaveTextContent('Who cooks?');
  await expect.element(panel.getByRole('textbox')).toHaveFocus();
  await press(panel.getByRole('button', { name: 'Close thread' }));
  // Closing the thread gives the focus back to the post that it was opened from.
  await expect.element(page.getByRole('button', { name: /^Soup at the pier/ })).toHaveFocus();
});

test("a post that was begun isn't asked for again once its forum was left", async () => {
  const { serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  openPlace({ room: serverId, channelId });
  await press(button('New post'));
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // As a link from outside does.
  openHome();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  openPlace({ room: serverId, channelId });
  // The forum must be on screen before the absence of the dialog means anything.
  await expect.element(button('New post')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
