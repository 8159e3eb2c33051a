/*
 * Drives the tickets of a project in a real browser as Ann, while Bob changes the same records
 * from his side. Each test opens the workspace afresh through openTickets or openProjectPage, acts
 * by keys and presses, and then checks both the page and what the backend holds. Answers that are
 * refused, held or lost are staged through the backend's misbehave. Since saving goes on in the
 * background, backend state is mostly polled and not read once.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { button, openProjectPage, tab } from '#src/projects/testing/open-project.ts';
import { getProject } from '#src/projects/use-project.ts';
import { notice } from '#src/testing/notice.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * A ticket's button is named by its key and title, as in "REP-29 Umbrellas". Both ends are
 * anchored, so a longer title doesn't match. The title goes into the pattern as it is, so
 * characters with a meaning in patterns would need escaping.
 */
const row = (title: string) => button(new RegExp(`^REP-\\d+ ${title}$`));
/**
 * Exact, so that a short name like "Open" can't match a longer entry. The menu for several tickets
 * has plain items.
 */
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
/**
 * The menu for a single ticket marks its present value, so its entries are radio items and need a
 * locator of their own.
 */
const option = (name: string) => page.getByRole('menuitemradio', { name });

/**
 * Waits for a known ticket, so tests may focus rows at once.
 */
async function openTickets() {
  const project = await openProjectPage();
  await press(tab('Tickets'));
  await expect.element(row('Umbrellas')).toBeVisible();
  return project;
}

// Covers moving, the status menu and the assignee menu in one go, without the mouse reaching for a
// row.
test('keys lead through the tickets and change them, for everybody at once', async () => {
  const { ticket, read } = await openTickets();
  (await row('Umbrellas').findElement()).focus();
  // One up and one down lands on Umbrellas again, so the status menu that "s" opens belongs to
  // that ticket.
  await pressKeys('k', 'j', 's');
  await press(option('Blocked'));
  // The next key depends on this: "a" goes to whatever has focus, and that must be the row again
  // after the menu closes.
  await expect.element(row('Umbrellas')).toHaveFocus();
  await expect.poll(async () => (await ticket('Umbrellas')).status).toBe('blocked');

  await pressKeys('a');
  await press(option('Heron'));
  // The owner is stored as an id while the menu shows a name; Heron is the coordinator, so the two
  // are matched through the project.
  const { coordinatorId } = await read();
  await expect.poll(async () => (await ticket('Umbrellas')).owner).toBe(coordinatorId);
  await expect.element(button(/^Assignee for REP-29: Heron · Bot$/)).toBeVisible();
});

// Compares computed colours, so it holds whatever classes lead to them.
test('a status has the same colour in the menu that gives it as in the list', async () => {
  await openTickets();
  (await row('Umbrellas').findElement()).focus();
  await pressKeys('s');
  const colour = (mark: Element | null | undefined) => mark && getComputedStyle(mark).color;
  // The menu's icon is looked up within its option, because the same icon also appears in the list
  // behind.
  const given = (await option('In progress').findElement()).querySelector('.lucide-circle-dot');
  const shown = button(/^Status for .*: In progress$/)
    .element()
    .querySelector('svg');
  expect(colour(given)).toBe(colour(shown));
});

// Undo must take back what this change did and leave alone what came after it.
test('several tickets change as one thing, and one press takes it back', async () => {
  const { ticket, bob, groupId } = await openTickets();
  (await row('Clear up, and who stays for it').findElement()).focus();
  // Picks the first ticket, goes two down and extends the selection to there, which makes three
  // with Umbrellas in the middle.
  await pressKeys('x', 'j', 'j', 'Shift+X');
  await expect.element(page.getByText('3 selected')).toBeVisible();
  await press(button('Set status'));
  await press(item('Done'));
  // The notice stays as long as the mouse is on it.
  await hover(button('Undo'));
  await expect.element(notice('3 tickets changed.')).toBeVisible();
  // Umbrellas comes first in the result, then the ticket where the selection began; the
  // expectations below rely on that order.
  const statuses = async () =>
    [await ticket('Umbrellas'), await ticket('Clear up, and who stays for it')].map(
      (each) => each.status,
    );
  expect(await statuses()).toEqual(['done', 'done']);

  // What somebody did since isn't taken back with it.
  const { key: recordKey, version, title, detail } = await ticket('Umbrellas');
  await bob.projects.save({ groupId, recordKey, version, title, detail, status: 'blocked' });
  await press(button('Undo'));
  // Umbrellas keeps Bob's "blocked", while the other ticket goes from "done" back to "open".
  await expect.poll(statuses).toEqual(['blocked', 'open']);
});

// Focus must survive the menu and the change, or somebody without a mouse would start over at the
// top.
test('who changes several by keyboard goes on from the one picked last', async () => {
  await openTickets();
  (await row('Clear up, and who stays for it').findElement()).focus();
  // Picks two tickets one by one; Umbrellas is the second, so it is where focus is expected later.
  await pressKeys('x', 'j', 'x');
  (await button('Set status').findElement()).focus();
  // Opened by Enter, the menu puts focus on its first entry, and End then goes to the last.
  await pressKeys('Enter');
  await expect.element(item('Open')).toHaveFocus();
  await pressKeys('End', 'Enter');
  await expect.element(notice('2 tickets changed.')).toBeVisible();
  await expect.element(row('Umbrellas')).toHaveFocus();
  // Having focus isn't enough: the row must be on screen as well.
  await expect.element(row('Umbrellas')).toBeInViewport();
});

// Checks two things about a large change: that it has one notice and one undo, and that the page
// is redrawn while it is still going on.
test('a hundred tickets change as one thing, and the window goes on in between', async () => {
  const { bob, groupId, read } = await openTickets();
  const titles = Array.from({ length: 120 }, (_, index) => `Lamp ${index}`);
  // Saved all at once by Bob. Each title is also the record's key, and version 0 goes with records
  // that don't exist yet.
  await Promise.all(
    titles.map((title) =>
      bob.projects.save({
        groupId,
        recordKey: title,
        version: 0,
        title,
        detail: '',
        status: 'open',
      }),
    ),
  );
  // Asks the document anew on each call, since rows come and go; the result is in the order in
  // which they stand on the page.
  const lamps = () => {
    const rows = [...document.querySelectorAll<HTMLElement>('[data-ticket-open]')];
    return rows.filter((each) => each.textContent?.startsWith('Lamp'));
  };
  // Bob's tickets reach Ann's page in their own time, and the range below needs all of them to be
  // there.
  await expect.poll(() => lamps().length).toBe(titles.length);
  // Picks the first lamp and extends to the last, so the selection holds exactly the 120 and none
  // of the tickets that were there before.
  lamps().at(0)?.focus();
  await pressKeys('x');
  lamps().at(-1)?.focus();
  await pressKeys('Shift+X');
  await expect.element(page.getByText('120 selected')).toBeVisible();

  // Counts the status buttons whose label ends in the given status, so it measures what is drawn
  // and not what is stored.
  const shown = (status: string) =>
    document.querySelectorAll(`[aria-label^="Status for"][aria-label$=": ${status}"]`).length;
  // Tickets that were done already are subtracted, so the counts below start at 0.
  const before = shown('Done');
  // Holds each different number of finished lamps that was seen on the way.
  const drawn = new Set<number>();
  const observer = new MutationObserver(() => drawn.add(shown('Done') - before));
  // Must be watching before the change starts, or the first steps would be missed.
  observer.observe(document.body, { subtree: true, childList: true });
  await press(button('Set status'));
  await press(item('Done'));
  await hover(button('Undo'));
  await expect.element(notice('120 tickets changed.')).toBeVisible();
  observer.disconnect();
  // A count such as 40 proves a picture between start and end. Had all been drawn in one step,
  // just 0 and 120 could turn up.
  expect([...drawn].some((count) => count > 0 && count < titles.length)).toBe(true);

  await press(button('Undo'));
  const statuses = async () => {
    const { records } = await read();
    const made = records.filter(({ title }) => title.startsWith('Lamp'));
    // The set folds equal statuses together, so the single entry "open" means that all lamps are
    // back, with none left at "done".
    return [...new Set(made.map(({ status }) => status))];
  };
  await expect.poll(statuses).toEqual(['open']);
});

// What failed stays picked, so it can be tried again without searching for it.
test('of several tickets, those that could not be changed stay selected', async () => {
  const { backend } = await openTickets();
  (await row('Clear up, and who stays for it').findElement()).focus();
  await pressKeys('x', 'j', 'x');
  await expect.element(page.getByText('2 selected')).toBeVisible();
  const refused = { status: 403, code: 'FORBIDDEN' };
  // One refusal for two saves: one ticket goes through and the other doesn't, whichever is sent
  // first.
  await backend.misbehave({ to: 'projects.save', how: refused, times: 1 });
  await press(button('Set status'));
  await press(item('Done'));
  await expect.element(notice('1 of 2 tickets weren’t saved.')).toBeVisible();
  await expect.element(page.getByText('1 selected')).toBeVisible();
});

/** It has no description yet. */
const BARE = 'Clear up, and who stays for it';

// Two people change the same ticket, and the later one must lose neither the news nor their own
// text.
test('who came second is told, and what they wrote stays', async () => {
  const { ticket, bob, groupId } = await openTickets();
  await press(row(BARE));
  await press(button('Source'));
  const source = page.getByRole('textbox', { name: 'Ticket as Markdown' });
  await press(source);
  // The ticket has no description, so its source is just the heading, and the end of the text is
  // the end of the title. What is typed next therefore renames the ticket.
  await pressKeys('Control+End');
  await type(' and parasols');
  // Bob reads and saves while Ann's edit is still unsaved, so his new title is in place before
  // hers arrives.
  const { key: recordKey, version, detail } = await ticket(BARE);
  await bob.projects.save({
    ...{ groupId, recordKey, version, detail },
    title: 'Sunshades',
    status: 'open',
  });
  await pressKeys('Control+Enter');
  await expect.element(notice('bob renamed it first.')).toBeVisible();
  // Ann's version is still in the field after the refusal, and not Bob's.
  await expect.element(source).toHaveValue(`# ${BARE} and parasols`);
  // Escape gives up her text, after which the field shows what is saved.
  await pressKeys('Escape');
  await expect.element(source).toHaveValue('# Sunshades');
});

// An unsaved text must outlive both a refusal and a visit to another channel.
test('what was written as markdown and refused is there after being elsewhere, and says so', async () => {
  const { backend, ticket, serverId, idOf, groupId } = await openTickets();
  const source = page.getByRole('textbox', { name: 'Ticket as Markdown' });
  const left = page.getByText('This wasn’t saved yet.');
  await press(row(BARE));
  await press(button('Source'));
  await press(source);
  await pressKeys('Control+End');
  await type(' longest');
  // Given without a number of times, so saves go on being refused until behave is called further
  // down.
  await backend.misbehave({ to: 'projects.save', how: { status: 403, code: 'FORBIDDEN' } });
  await pressKeys('Control+Enter');
  await expect.element(notice('As told: FORBIDDEN')).toBeVisible();
  openPlace({ room: serverId, channelId: idOf('general') });
  // Waits until the editor is really gone; otherwise the later checks could pass on the old one,
  // which never left.
  await expect.element(source).not.toBeInTheDocument();

  openPlace({ room: serverId, channelId: groupId });
  await press(row(BARE));
  await press(button('Source'));
  // The text comes back together with the remark that it isn't saved, so nobody takes it for the
  // stored state.
  await expect.element(left).toBeVisible();
  await backend.behave();
  await press(source);
  await pressKeys('Control+Enter');
  await expect.element(left).not.toBeInTheDocument();
  // The reader throws as long as no ticket has the new title, and the poll tries again until one
  // does.
  await expect.poll(() => ticket(`${BARE} longest`)).toBeTruthy();
});

// Two saves overlap: the first is refused, the second succeeds, and the success mustn't wipe away
// the notice of the refusal.
test('what is told of a change stays while the next one goes through', async () => {
  const { backend, ticket } = await openTickets();
  // Takes the keyboard way, so both changes can be started without opening either ticket.
  const block = async (title: string) => {
    (await row(title).findElement()).focus();
    await pressKeys('s');
    await press(option('Blocked'));
  };
  const refused = { status: 403, code: 'FORBIDDEN', late: true };
  await backend.misbehave({ to: 'projects.save', how: refused, times: 1 });
  await block('Umbrellas');
  // Set after the first change was made and before the second, so each save meets its own kind of
  // trouble.
  await backend.misbehave({ to: 'projects.save', how: 'hold', times: 1 });
  await block(BARE);
  // The backend already has the change while its answer is still held, so this shows that the save
  // arrived and not that Ann's page knows it.
  await expect.poll(async () => (await ticket(BARE)).status).toBe('blocked');
  await backend.behave();
  const told = notice('As told: FORBIDDEN');
  // Checked twice, before and after a further trip to the backend, because a notice that vanishes
  // with the second answer would pass a single look.
  await expect.element(told).toBeVisible();
  // By then the other answer is here as well.
  expect((await ticket('Umbrellas')).status).toBe('open');
  await expect.element(told).toBeVisible();
});

// The Markdown view and the description field work on the same text, so going from one to the
// other may neither lose words nor count as a conflict.
test('what is written as markdown joins what others write in the same text', async () => {
  const { ticket } = await openTickets();
  await press(row(BARE));
  const text = page.getByRole('textbox', { name: 'Description' });
  await press(text);
  await type('Ribs are in the drawer.');
  await press(button('Source'));
  const source = page.getByRole('textbox', { name: 'Ticket as Markdown' });
  // The source is the title as a heading, a blank line and then the description, with what was
  // just typed in it though nobody pressed save.
  await expect.element(source).toHaveValue(`# ${BARE}\n\nRibs are in the drawer.`);
  await press(source);
  await pressKeys('Control+End');
  await type(' So is silk.');
  await press(button('Preview'));
  // Leaving the source is enough for the other field to have the sentence; the stored text is
  // polled for separately.
  await expect.element(text).toHaveTextContent('Ribs are in the drawer. So is silk.');
  await expect
    .poll(async () => (await ticket(BARE)).detail)
    .toBe('Ribs are in the drawer. So is silk.');
  await expect.element(page.getByText('changed somewhere else')).not.toBeInTheDocument();
});

// Walks through making a ticket when nearly everything gets in the way: a filter, a stray Escape
// and a lost answer.
test('a new ticket is made once, though its answer gets lost, and says when filters hide it', async () => {
  const { backend, read } = await openTickets();
  // Starts in the composer to show that the search key works from the chat too.
  await press(page.getByRole('textbox', { name: 'Message the coordinator' }));
  await pressKeys('Control+f');
  await expect.element(page.getByRole('searchbox', { name: 'Search tickets' })).toHaveFocus();
  await type('umbrel');
  // Waits until the filter has taken effect, as the notice below depends on it.
  await expect.element(row('Chalk for the pavement')).not.toBeInTheDocument();
  await press(button('New ticket'));
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await type('A lamp');
  // With a title typed, Escape must ask first and not throw the text away.
  await pressKeys('Escape');
  await expect.element(page.getByText('Discard your changes?')).toBeVisible();
  await press(button('Keep editing'));
  // The answer is lost, not the save, so the page can't tell whether the ticket was made. Trying
  // again blindly is what could make it twice.
  await backend.misbehave({ to: 'projects.save', how: 'drop', times: 1 });
  await press(button('Create ticket'));
  await expect.element(notice('The new ticket doesn’t match your filters.')).toBeVisible();
  // Counted in the backend, because the filter hides the new ticket on the page.
  expect((await read()).records.filter(({ title }) => title === 'A lamp')).toHaveLength(1);
  await press(button('Clear filters'));
  await expect.element(row('A lamp')).toBeVisible();
});

// A draft of a new ticket belongs to its project and has to survive a visit to another channel.
test('a ticket that somebody has begun waits for them while they are elsewhere', async () => {
  const { serverId, idOf, groupId } = await openTickets();
  await press(button('New ticket'));
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await type('A lamp');
  openPlace({ room: serverId, channelId: idOf('general') });
  // Makes sure that the dialog was closed, so the title found below was restored and didn't just
  // stay on screen.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  openPlace({ room: serverId, channelId: groupId });
  await press(button('New ticket'));
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveValue('A lamp');
  // The draft has no ticket yet, and that must not be mistaken for one whose ticket has gone.
  expect(page.getByText('What you were writing about is gone').query()).toBeNull();
});

// Opening a ticket is a step in the browser's history, so the back button leads to the list.
test('going back closes a ticket, and one that is gone says so', async () => {
  const { groupId } = await openTickets();
  await press(row('Umbrellas'));
  await expect.element(page.getByRole('heading', { name: 'Umbrellas' })).toBeVisible();
  history.back();
  await expect.element(row('Umbrellas')).toBeVisible();
  // Stands in for a history entry that names a ticket which no longer exists. pushState fires no
  // popstate event by itself, so it is dispatched by hand.
  history.pushState({ projectTicket: { group: groupId, id: 'gone' } }, '');
  dispatchEvent(new PopStateEvent('popstate'));
  await expect.element(page.getByText('Ticket unavailable')).toBeVisible();
});

// Nothing here presses save: the text has to be stored even though its field goes away right after
// the typing.
test('what is written in a description is kept, also after it was hidden', async () => {
  const { ticket } = await openTickets();
  const description = page.getByRole('textbox', { name: 'Description' });
  // Reads the backend anew on each poll.
  const detail = async () => (await ticket(BARE)).detail;
  await press(row(BARE));
  await press(description);
  await type('Sweep');
  await press(button('Close panel'));
  // With the panel closed, focus goes to the composer and isn't lost with the field that held it.
  await expect.element(page.getByRole('textbox', { name: /^Message/ })).toHaveFocus();
  await expect.poll(detail).toBe('Sweep');
  await press(button(/^Show project panel/));
  // The ticket is still the open one when the panel returns, so its description is there without
  // choosing it again.
  await press(description);
  await pressKeys('Control+End');
  await type(' first');
  // The second way of hiding the field: going back to the list and not closing the panel.
  await press(button('Tickets'));
  await expect.poll(detail).toBe('Sweep first');
});

// A link to a channel stays within the app, and any other address opens through the browser.
test('a link in a description leads where it says', async () => {
  const { serverId, groupId, idOf, ticket } = await openTickets();
  const { key: recordKey, version, title } = await ticket(BARE);
  const garden = linkToChannel(serverId, idOf('garden'));
  const detail = `[Water](${garden}) as [they say](https://example.com/water)`;
  // Saved through the page's own connection and not Bob's, with the version just read.
  await rpc.projects.save({ groupId, recordKey, version, title, detail, status: 'open' });
  // Waits until the page's store has the new text, so the ticket opens with the links already in
  // it.
  await expect
    .poll(() => getProject(groupId).data?.records)
    .toContainEqual(expect.objectContaining({ detail }));
  // Replaces window.open for this test, so no real window appears and the address can be read from
  // the call. It is put back even if the test fails.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  onTestFinished(() => opened.mockRestore());
  await press(row(BARE));
  const description = page.getByRole('textbox', { name: 'Description' });
  await press(description.getByText('they say'));
  // Looks at the latest call, and polls because the press is handled in its own time.
  await expect.poll(() => opened.mock.lastCall?.[0]).toBe('https://example.com/water');
  await press(description.getByText('Water'));
  await expect.element(page.getByRole('heading', { name: 'garden', level: 1 })).toBeVisible();
});

// Begins on the overview, where questions are collected, and follows one of them to its ticket and
// on to the bot's chat.
test('what a bot asks about a ticket stands once, and is answered on the ticket’s page', async () => {
  const title = 'Booking page asks what is broken';
  const { read } = await openProjectPage();
  const work = page.getByRole('region', { name: 'Project work' });
  const asked = work.getByText(`A question on ticket ${title}`);
  await expect.element(asked).toBeVisible();
  const waiting = work.getByRole('region', { name: 'Waiting for you' });
  // Exact, so the longer line about the question, which contains the title as well, isn't counted.
  // What remains has to be a single entry.
  expect(waiting.getByText(title, { exact: true }).elements()).toHaveLength(1);

  await press(asked);
  const question = work.getByRole('region', { name: 'Question' });
  // The bot's state is shown on the ticket's page and must change with the answer, from waiting to
  // working.
  await expect.element(work.getByText('Ledger is waiting for you')).toBeVisible();
  await press(question.getByRole('button', { name: /24, booked ahead/ }));
  await expect.element(work.getByText(/^Ledger is working for ann/)).toBeVisible();
  // The answer now stands where the question was, with the name of the one who gave it.
  await expect.element(question).toHaveTextContent('ann: 24, booked ahead');
  await press(work.getByRole('button', { name: 'Open Ledger chat' }));
  await expect.element(work.getByText(/^Last time: 11 lamps/)).toBeVisible();
  // Collects the responses of all records, so an answer stored twice or on another record would
  // show up as well.
  const answers = (await read()).records.flatMap(({ responses }) => responses);
  expect(answers.map(({ text }) => text)).toEqual(['24, booked ahead']);
});

// Handing a ticket to the coordinator is done by a save with its id as owner, and the board has to
// show the bot's state from there.
test('a ticket that was given to the coordinator shows who works on it, and how that goes', async () => {
  const { ticket, read, groupId } = await openTickets();
  const { key: recordKey, version, title } = await ticket('Umbrellas');
  const { coordinatorId: owner } = await read();
  // Carries a question in the description. The version is the one just read, so the save applies
  // to the ticket as it stands.
  const change = { recordKey, version, title, detail: '- red or blue?', owner } as const;
  await rpc.projects.save({ groupId, ...change, status: 'open' });
  await press(button('Board view'));
  // Another one has long been waiting, on a ticket of its own.
  const umbrellas = page.getByRole('listitem').filter({ hasText: 'Umbrellas' });
  // Looked for within the Umbrellas card alone, as another card could satisfy the same title from
  // the start.
  await expect.element(umbrellas.getByTitle(/: Waiting for you\. Open chat$/)).toBeVisible();
});
