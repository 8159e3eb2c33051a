/*
 * Drives the project screen in a browser as a person would, with presses and typing, and checks
 * both what is shown and what the backend holds. Each test opens its own project page through
 * `openProjectPage`, which also returns ids and helpers such as `read` for the stored project.
 * Since the screen follows the backend with a delay, the checks mostly wait or poll, and several
 * steps wait for one thing to appear before they look at another. Keep that order when changing a
 * test, as a check for absence passes too early on a screen that hasn't drawn yet.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { LiveControl } from '#realtime/live-protocol.ts';
import { pressInToolbar } from '#src/chat/testing/press-in-toolbar.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { button, openProjectPage, tab } from '#src/projects/testing/open-project.ts';
import { notice } from '#src/testing/notice.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * The locators are functions that query anew at each use, so they keep working after the menu or
 * region was drawn again. `exact` keeps an item from matching a longer name that contains it.
 */
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
const work = () => page.getByRole('region', { name: 'Project work' });
const chat = () => page.getByRole('region', { name: 'Project chat' });

test('a message becomes a ticket, and leads to it', async () => {
  const { groupId: channelId } = await openProjectPage();
  await rpc.messages.send({ channelId, text: 'Two ropes for [@tomas](person:u1)' });
  await pressInToolbar(chat().getByText('Two ropes for'), 'More');
  await press(item('Make a ticket'));
  // The ticket shows at once, beside a menu that still closes.
  await expect.element(item('Make a ticket')).not.toBeInTheDocument();
  // The link is looked for in the chat and the heading in the work region: the press has to carry
  // the person from one to the other.
  await press(chat().getByRole('link', { name: /^Ticket two-ropes/ }));
  await expect.element(work().getByRole('heading', { name: 'Two ropes for @tomas' })).toBeVisible();
});

test('faces lead to the cards of people, and to nothing for who works for the project', async () => {
  await openProjectPage();
  const face = (name: string) => chat().getByRole('button', { name: `${name}'s profile` });
  await expect.element(chat().getByText('Heron', { exact: true })).toBeInTheDocument();
  // Heron's name was awaited just above. Without that, the missing profile button would prove
  // nothing, as the messages might not be there yet.
  await expect.element(face('Heron')).not.toBeInTheDocument();
  // It comes with the project, and moves the messages.
  await expect.element(page.getByText('24, booked ahead')).toBeVisible();
  await press(face('Tomas Brill'));
  await expect.element(page.getByRole('dialog', { name: /^Tomas Brill/ })).toBeVisible();
});

// Opens one thread by its button and another by its address in the workspace, with an unsent reply
// left in the first, so both ways in and the kept draft are covered together.
test('threads open in the panel, from wherever they are opened, and keep what was begun', async () => {
  const { serverId, groupId, read } = await openProjectPage();
  await press(button('Open thread Poster for the tram stop from the chat'));
  await press(work().getByRole('textbox', { name: /^Reply in thread/ }));
  await type('Half a sen');
  await press(button('Back to threads'));
  // The id is taken from the stored project, because `openPlace` needs the thread's id and the
  // screen shows names.
  const threads = (await read()).threads;
  const parts = threads.find(({ name }) => name.includes('Parts we need'));
  openPlace({ room: serverId, channelId: groupId, thread: parts?.id ?? '' });
  await expect
    .element(work().getByRole('heading', { name: 'Parts we need in stock' }))
    .toBeVisible();
  // The thread must appear in the project's panel and not also in a thread region of its own.
  await expect.element(page.getByRole('region', { name: 'Thread' })).not.toBeInTheDocument();
  // By now the first thread was hidden twice, by going back and by opening the other. The half
  // sentence must have outlived both.
  await press(button('Open thread Poster for the tram stop from the chat'));
  await expect
    .element(work().getByRole('textbox', { name: /^Reply in thread/ }))
    .toHaveTextContent('Half a sen');
});

test('a thread is resolved and comes back, and its name changes for everybody', async () => {
  const { read } = await openProjectPage();
  await press(button('Open thread Poster for the tram stop from the chat'));
  await press(button('Resolve thread'));
  // The notice stays as long as the mouse is on it.
  await hover(button('Undo'));
  await expect.element(notice('Thread resolved.')).toBeVisible();
  // Reads the project anew on each call, so polling it sees the change. It matches by part of the
  // name, which holds until the rename below.
  const poster = async () => (await read()).threads.find(({ name }) => name.includes('Poster'));
  expect((await poster())?.archived).toBe(true);
  await press(button('Undo'));
  // Polled, since the press on Undo returns before the backend must have changed.
  await expect.poll(async () => (await poster())?.archived).toBe(false);
  // Its row moves back, and a menu would close.
  await expect.element(work().getByRole('region', { name: 'Ready for review' })).toBeVisible();

  await press(button('More for Poster for the tram stop'));
  await press(item('Rename'));
  await expect.element(page.getByRole('dialog').getByRole('textbox')).toHaveFocus();
  // Selects the old name first; otherwise the typed text would be added to it.
  await pressKeys('Control+a');
  await type('Poster, again');
  await pressKeys('Enter');
  await expect.element(button('Open thread Poster, again')).toBeVisible();
});

// Covers both sides of the right: first a thread where the choice must be missing, then a new
// project whose bot this person may change.
test('the model of a thread is chosen in its header, by those who may change its bot', async () => {
  const { serverId } = await openProjectPage();
  await press(button('Open thread Poster for the tram stop from the chat'));
  // Both buttons sit in the same group of controls, so once Resolve is visible the absence of the
  // model button means something.
  await expect.element(button('Resolve thread')).toBeVisible();
  await expect.element(button('Thread model')).not.toBeInTheDocument();

  const { groupId } = await rpc.projects.create({ serverId, name: 'Lamps', purpose: 'Light' });
  const project = () => rpc.projects.get({ groupId });
  // The coordinator owns the ticket created below, and the test then waits for a team member to
  // finish work.
  const owner = (await project())?.coordinatorId;
  const ticket = {
    title: 'Trim the wick',
    detail: 'Not too short',
    status: 'open',
    owner,
  } as const;
  await rpc.projects.save({ ...ticket, groupId, recordKey: 'wick', version: 0 });
  // Rows and buttons move while the bot works.
  await expect.poll(async () => (await project())?.team.at(-1)?.status).toBe('done');
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(work().getByText('wick.md')).toBeVisible();
  await press(button('Open thread Trim the wick'));
  await press(button('Thread model'));
  const model = page.getByRole('button', { name: 'Model', exact: true });
  await expect.element(model).toBeEnabled();
  await press(model);
  await press(page.getByRole('option', { name: 'GPT-6 Luna', exact: true }));
  await press(page.getByRole('button', { name: 'Save', exact: true }));
  // Takes the first team member that has a thread, whose stored model must change after saving. A
  // notice or the closed dialog alone wouldn't show that it was kept.
  const kept = async () => (await project())?.team.find(({ threadId }) => threadId)?.model;
  await expect.poll(kept).toBe('openai/gpt-6-luna');
});

// Goes through both pairs of opposite actions, so each label is also proof that the state before
// it had arrived: Resume is offered only once the project is paused.
test('a project rests, goes on, is archived and brought back', async () => {
  const { read } = await openProjectPage();
  // Opens the menu, chooses, and waits for the menu to go. The next round presses the same button
  // and must not meet the old menu.
  const choose = async (name: string) => {
    await press(button('Repair café, March, project actions'));
    await press(item(name));
    // It stays until the backend has answered.
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  };
  await choose('Pause bot work');
  await expect.element(work().getByText('Bot work is paused.')).toBeVisible();
  expect((await read()).paused).toBe(true);
  await choose('Resume bot work');
  await expect.element(work().getByText('Bot work is paused.')).not.toBeInTheDocument();
  await choose('Archive project');
  await expect.element(notice('Project archived.')).toBeVisible();
  await choose('Bring project back');
  await expect.element(notice('Project brought back.')).toBeVisible();
});

// Covers a window 700 wide, where one pane is shown at a time, and then the change to a wide one.
test('in a narrow window chat and panel take turns, and nothing begun is lost', async () => {
  await openProjectPage({ width: 700 });
  const composer = () => chat().getByRole('textbox', { name: 'Message the coordinator' });
  await press(composer());
  await type('Half a sen');
  await press(tab('Project'));
  await expect.element(tab('Threads')).toBeVisible();
  await expect.element(chat()).not.toBeInTheDocument();
  await press(tab('Chat'));
  // The draft was typed before the chat gave way to the panel, so finding it again shows that the
  // chat's state was kept.
  await expect.element(composer()).toHaveTextContent('Half a sen');

  // Widened with the panel in front, the chat has all its controls again.
  await press(tab('Project'));
  // The pane is still set to the project here. In a wide window that choice no longer counts, so
  // chat and panel must both be there.
  await page.viewport(1440, 900);
  await expect.element(chat().getByRole('button', { name: 'Members' })).toBeVisible();
});

// Opens twelve threads in turn and then works out from the page's own requests which of them still
// receive messages.
test('a new thread opens at once, and of many that were opened only a few still listen', async () => {
  // Set before the page opens, so that no early subscription is missed; the count below needs the
  // whole sequence.
  const fetched = vi.spyOn(window, 'fetch');
  const { serverId, groupId, bob } = await openProjectPage();
  const threads: string[] = [];
  // Bob makes each thread through his own connection, so this screen has to open one it may not
  // have heard of yet.
  for (let count = 0; count < 12; count++) {
    const name = `Lamp ${count}`;
    const messageId = await bob.messages.send({ channelId: groupId, text: name });
    const thread = await bob.threads.create({ messageId });
    threads.push(thread);
    openPlace({ room: serverId, channelId: groupId, thread });
    await expect.element(work().getByRole('heading', { name, exact: true }).first()).toBeVisible();
  }

  // Replays the recorded requests in order: a subscription adds its topic, any other operation
  // takes it away, and what remains is what is still listened to. Subscribed, dropped and
  // subscribed again therefore counts once.
  const listening = () => {
    const topics = new Set<string>();
    for (const [, init] of fetched.mock.calls) {
      // Other requests pass through the same function. Bodies that aren't text or hold no
      // operations are skipped before parsing.
      if (typeof init?.body !== 'string' || !init.body.includes('"operations"')) continue;
      const { operations } = JSON.parse(init.body) as LiveControl;
      for (const { kind, id } of operations) topics[kind === 'subscribe' ? 'add' : 'delete'](id);
    }
    return threads.filter((id) => topics.has(`messages:channel:${id}`));
  };
  // Has to come before the upper bound: with no subscription at all, zero would satisfy the limit
  // below. The newest thread must be among those listened to.
  await expect.poll(listening).toContain(threads.at(-1));
  // Polled too, as older threads may be let go a little after the last one opened. Of the twelve,
  // at most five may remain.
  await expect.poll(() => listening().length).toBeLessThanOrEqual(5);
});
