/*
 * Tries the card board of a server in a browser page: moving cards by mouse and keyboard,
 * selecting, making, opening and searching them. Each test starts with openCards, which waits
 * until a known card is visible. Some then have the backend hold or refuse calls, which sets what
 * the page shows by itself apart from what the backend has confirmed. The watcher of renders is
 * imported first, so that it runs before the modules imported below it.
 */
import '#src/testing/watch-renders.ts';

import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { live, rpc } from '#src/lib/backend/link.ts';
import { button, openProjectPage } from '#src/projects/testing/open-project.ts';
import { notice } from '#src/testing/notice.ts';
import { rendersOf, untilCalm } from '#src/testing/watch-renders.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { drag, hover, press, pressKeys, turnWheel, type } from '#weftkit/testing/gestures.ts';

/**
 * Matches names such as 'Open card AB-12: Umbrellas'. The pattern is open at its end, so 'Coffee'
 * also finds 'Coffee, and who looks after it'. The title is read as a regular expression, so
 * special characters in it count as such.
 */
const card = (title: string) => button(new RegExp(`^Open card [A-Z]+-\\d+: ${title}`));
/**
 * Exact, because a name would otherwise also match as part of a longer one.
 */
const column = (name: string) => page.getByRole('group', { name, exact: true });

async function openCards() {
  const opened = await openProjectPage();
  openPlace({ room: opened.serverId, channelId: CARDS });
  await expect.element(card('Umbrellas')).toBeVisible();
  return opened;
}

test('a card is where it was dropped at once, and one press takes all that moved back', async () => {
  const { backend, ticket } = await openCards();
  // With saving on hold, the cards can stand in the new column only because the page put them
  // there ahead of the answer.
  await backend.misbehave({ to: 'projects.save', how: 'hold' });
  await press(card('Umbrellas'), { keys: ['Shift'] });
  await press(card('Coffee, and who looks after it'), { keys: ['Shift'] });
  await expect.element(page.getByText('2 cards selected.')).toBeVisible();
  await drag(card('Umbrellas'), column('Blocked'));
  // Only one of the two selected cards was dragged; the other must come along, and their order
  // must stay.
  await expect.element(column('Blocked')).toHaveTextContent(/Umbrellas.*Coffee/);
  await backend.behave();
  // The notice stays as long as the mouse is on it.
  await hover(button('Undo'));
  await expect.element(notice('2 cards moved to Blocked')).toBeVisible();
  expect((await ticket('Umbrellas')).status).toBe('blocked');
  await press(button('Undo'));
  // The ticket itself has to go back, not just the card on the board.
  await expect.poll(async () => (await ticket('Umbrellas')).status).toBe('open');
  await expect.element(column('Open')).toHaveTextContent(/Umbrellas.*Coffee/);
});

test('a card leaves a column of another status, which none goes back to', async () => {
  // What the backend sends by itself can't be held back.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend } = await openCards();
  // Keeps a fresh answer from replacing the status that is written into the local copy next.
  await backend.misbehave({ to: 'projects.board', how: 'hold' });
  live.update('projects.board', (groups) =>
    groups.map((group) => ({
      ...group,
      records: group.records.map((record) =>
        record.title === 'Umbrellas' ? { ...record, status: 'shipped' } : record,
      ),
    })),
  );
  // A status without a column of its own gets one that is named after it.
  await expect.element(column('shipped')).toHaveTextContent('Umbrellas');
  (await card('Umbrellas').findElement()).focus();
  // Space picks the card up, the arrow takes it one column to the left, here from 'shipped' to
  // Done, and the second Space drops it.
  await pressKeys('Space', 'ArrowLeft', 'Space');
  await expect.element(notice('Moved to Done')).toBeVisible();
  // Undo would have to put the card back into 'shipped', so none is offered.
  expect(button('Undo').query()).toBeNull();
  await expect.element(column('Done')).toHaveTextContent('Umbrellas');
});

test('a card is picked by its key, but not by a shortcut of the system', async () => {
  await openCards();
  (await card('Umbrellas').findElement()).focus();
  // The shortcut comes first and must leave the selection alone; the plain key after it selects
  // the one card.
  await pressKeys('Control+x');
  await pressKeys('x');
  await expect.element(page.getByText('1 card selected.')).toBeVisible();
  await pressKeys('Escape');
  await expect.element(page.getByText('1 card selected.')).not.toBeInTheDocument();
});

test('a move that is refused puts the card back and says why', async () => {
  const { backend } = await openCards();
  await backend.misbehave({ to: 'projects.save', how: { status: 403, code: 'FORBIDDEN' } });
  (await card('Umbrellas').findElement()).focus();
  await pressKeys('Space', 'ArrowRight', 'Space');
  await expect.element(notice('As told: FORBIDDEN')).toBeVisible();
  // The card had moved ahead of the answer, so the refusal must bring it back to where it was.
  await expect.element(column('Open')).toHaveTextContent('Umbrellas');
});

test('a card that somebody else moves draws itself and two columns', async () => {
  const { bob, groupId, ticket } = await openCards();
  // Key and version are read from the ticket as it stands, so that the save changes this ticket
  // and doesn't make a new one.
  const { key: recordKey, version, title, detail } = await ticket('Umbrellas');
  // Drawing left over from opening the page must have ended, or it would be counted as well.
  await untilCalm();
  const drawn = await rendersOf(async () => {
    const moved = { groupId, recordKey, version, title, detail, status: 'blocked' } as const;
    await bob.projects.save(moved);
    await expect.element(column('Blocked')).toHaveTextContent('Umbrellas');
    // Waits inside the measured part, so that late drawing caused by the move is still counted.
    await untilCalm();
  });
  // The two columns are the one the card leaves, Open, and the one it enters, Blocked. Higher
  // numbers mean that the change also redraws cards or columns it doesn't touch.
  expect(drawn).toMatchObject({ Column: 2, Card: 1, KanbanCard: 1 });
});

test('a new card belongs to no project unless told so, and opens with its coordinator', async () => {
  await openCards();
  await press(button('New card'));
  const project = page.getByRole('dialog').getByRole('combobox');
  await expect.element(project).toHaveTextContent('No project');
  // Kept to be compared below: the very same element must still be there after a card is added,
  // which shows that its neighbours weren't built anew.
  const other = card('Umbrellas').element();
  // The title must have the focus without a click, as the typing that follows goes to wherever the
  // focus is.
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  await type('Oil the hinges');
  await pressKeys('Enter');
  await expect.element(card('Oil the hinges')).toBeVisible();
  expect(card('Umbrellas').element()).toBe(other);
  await press(card('Oil the hinges'));
  await expect.element(page.getByRole('dialog')).toHaveTextContent('No project');
  await press(button('Open with its coordinator'));
  await expect.element(page.getByRole('heading', { name: 'Oil the hinges' })).toBeVisible();
});

test('a card is made in the project that was chosen, and lets go of a thread', async () => {
  const { read, ticket } = await openCards();
  await press(button('New card'));
  await press(page.getByRole('dialog').getByRole('combobox'));
  await press(page.getByRole('option', { name: 'Repair café, March' }));
  await page.getByRole('textbox', { name: 'Title' }).fill('Oil the hinges');
  await pressKeys('Enter');
  await expect.element(card('Oil the hinges')).toBeVisible();
  expect(await ticket('Oil the hinges')).toMatchObject({ status: 'open' });

  // Reads the project anew at each call, so that polling can notice the change.
  const cardOf = async (id?: string) => (await read()).threads.find((each) => each.id === id)?.card;
  const { threads, records } = await read();
  // It doesn't matter which thread this is, as long as it is on a card and not archived; the card
  // to open is then found by the id that the thread holds.
  const thread = threads.find((each) => each.card && !each.archived);
  await press(card(records.find(({ id }) => id === thread?.card)?.title ?? ''));
  const off = page.getByRole('dialog').getByRole('button', { name: /^Take .* off this card$/ });
  await press(off);
  await expect.element(off).not.toBeInTheDocument();
  // It isn't enough that the button has gone from the dialog: the thread itself must have lost its
  // card.
  await expect.poll(() => cardOf(thread?.id)).toBeFalsy();
});

test('an open card tells by name whom its words speak of', async () => {
  const { groupId, ticket } = await openCards();
  const { key: recordKey, version, title } = await ticket('Umbrellas');
  const change = { groupId, recordKey, version, title, status: 'open' } as const;
  // The detail holds a mention with a person's id behind the name, and a line break; the open card
  // must show the bare name and keep the break.
  await rpc.projects.save({ ...change, detail: 'Ask [@Ada](person:u42)\nor Bob' });
  await press(card('Umbrellas'));
  const words = page.getByRole('dialog').getByText('@Ada');
  // Compares the raw text, because a check that evens out white space would not notice a lost line
  // break.
  await expect.poll(() => words.element().textContent).toBe('Ask @Ada\nor Bob');
});

test('the board moves sideways also under a hand that rests on a card', async () => {
  await openCards();
  // The wheel turns over a card and not over the free part of the board, and the card must not
  // swallow the sideways movement.
  await turnWheel(card('Umbrellas'), { x: 200 });
  const board = page.getByRole('region', { name: 'Card board' }).element();
  await expect.poll(() => board.scrollLeft).toBeGreaterThan(0);
});

test('cards are found by what they say and by their project, in plain letters', async () => {
  await openCards();
  const search = page.getByRole('searchbox', { name: 'Search cards' });
  await search.fill('COFFEE');
  await expect.element(card('Umbrellas')).not.toBeInTheDocument();
  await expect.element(card('Coffee')).toBeVisible();
  // Finds the project 'Repair café, March' without its accent and capital. Umbrellas comes back
  // through its project, as its own title has none of these words.
  await search.fill('repair cafe');
  await expect.element(card('Umbrellas')).toBeVisible();
});
