/*
 * Runs the question cards in a real browser against a workspace where bots ask. Each test first
 * has openQuestions save tickets and wait for their decisions, then acts on the cards by mouse and
 * keys. What was answered is read back from the backend, not from the screen. Since a card ignores
 * presses just after it changed, presses are repeated until their effect shows.
 */
import { expect, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const cards = page.getByRole('region', { name: 'Decisions waiting on you' });

/** A project whose bots ask, besides what they have asked for long, each of these. */
async function openQuestions(...asked: string[]) {
  const { bob, serverId, idOf } = await openWorkspace();
  const groupId = idOf('Repair café, March');
  const read = async () => (await rpc.projects.get({ groupId }))?.records ?? [];
  const owner = (await rpc.projects.get({ groupId }))?.coordinatorId;
  for (const detail of asked) {
    const ticket = { groupId, recordKey: detail, version: 0, title: detail, detail, owner };
    await bob.projects.save({ ...ticket, status: 'open' });
    // They come one after another.
    await expect.poll(async () => (await read()).length).toBeGreaterThan(0);
    // The next ticket waits for this one's decision, so the questions get the order of the
    // arguments; the cards show the oldest first.
    await expect
      .poll(async () =>
        (await read()).some(({ kind, title }) => kind === 'decision' && title === detail),
      )
      .toBe(true);
  }
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(cards).toBeVisible();
  // Reads anew with each call, so version, status and responses are those of the moment.
  const question = async (title: string) => {
    const found = (await read()).find((each) => each.kind === 'decision' && each.title === title);
    if (!found) throw new Error(`Nobody asked "${title}"`);
    return found;
  };
  return { bob, groupId, question };
}

const shown = (title: string) => cards.getByRole('heading', { name: title });

/** Right after a card has changed, a press doesn't count: then it is pressed again. */
const pressUntil = (button: Locator, title: string, times = 1) =>
  expect
    .poll(async () => {
      // Looked up before the press: once the title is there, nothing more is pressed, and the card
      // just reached stays untouched.
      const isThere = shown(title).query() !== null;
      // The very button: another one may have taken its place by then.
      const found = button.query();
      if (!isThere && found) await press(found, { times });
      return isThere;
    })
    .toBe(true);

test('an answer reaches the question that it was written for, and no other', async () => {
  const { bob, groupId, question } = await openQuestions(
    'oak or pine?',
    'Which glue?',
    'Which nails?',
  );
  // This question is there before those asked here, so it comes first.
  await expect.element(shown('How many repairs can one afternoon take?')).toBeVisible();
  // The second click comes when the next question stands there.
  await pressUntil(cards.getByRole('button', { name: /24, booked ahead/ }), 'oak or pine?', 2);
  const first = await question('How many repairs can one afternoon take?');
  expect(first.responses.map(({ text }) => text)).toEqual(['24, booked ahead']);
  // Still pending, so the second click answered nothing.
  expect((await question('oak or pine?')).status).toBe('pending');
  await pressUntil(cards.getByRole('button', { name: 'Skip' }), 'Which glue?');

  await press(cards.getByRole('textbox'));
  await type('Bone glue');
  const { id: recordId, version } = await question('Which glue?');
  // Bob is faster, while "Bone glue" is only a draft. It was never sent, so the notice comes from
  // the card letting go of a closed question, not from a refused answer.
  await bob.projects.answer({ groupId, recordId, version, text: 'Wood glue' });
  await expect.element(shown('Which nails?')).toBeVisible();
  // What she was writing isn't lost.
  await expect.element(notice('bob has answered this already.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Copy what you wrote' })).toBeVisible();
  // Pressed just as the card has changed: it must not answer "Which nails?", whose field has to be
  // empty because drafts are kept by question.
  await pressKeys('Enter');
  await expect.element(cards.getByRole('textbox')).toHaveValue('');
  expect((await question('Which nails?')).status).toBe('pending');

  // What is written in one place stands in all others.
  await press(cards.getByRole('textbox'));
  await type('Long ones');
  const there = page.getByRole('group', { name: /asks$/ }).getByRole('textbox');
  await expect
    .poll(async () => {
      await press(cards.getByRole('button', { name: 'View thread' }));
      return there.query();
    })
    .not.toBeNull();
  // Card and thread read the same draft from one store.
  await expect.element(there).toHaveValue('Long ones');
  await press(there);
  await expect
    .poll(async () => {
      // Enter may be pressed several times, yet one response is expected below: send refuses while
      // an answer is on its way or done. With the last question answered, the whole region goes.
      await pressKeys('Enter');
      return cards.query();
    })
    .toBeNull();
  const { responses } = await question('Which nails?');
  expect(responses.map(({ text }) => text)).toEqual(['Long ones']);
});

test('cards are stepped through and answered by keys, and put aside for good', async () => {
  const { question } = await openQuestions('red or green?');
  // The second is the question that the workspace already has.
  await expect.element(page.getByText('Decision 1 of 2')).toBeInTheDocument();
  const skip = cards.getByRole('button', { name: 'Skip' });
  // It can't be pressed yet, and says so: whoever waits for that presses once.
  await expect.element(skip).toBeEnabled();
  await press(skip);
  await expect.element(shown('red or green?')).toBeVisible();
  // With one question left there is nothing to count.
  await expect.element(page.getByText(/^Decision \d/)).not.toBeInTheDocument();
  const skipped = Object.keys(localStorage).find((key) => key.includes('skipped-decisions'));
  // Exactly one entry, such as ["q7@1"]: a second one would break the match.
  expect(localStorage.getItem(skipped ?? '')).toMatch(/^\["[^"]+@\d+"\]$/);

  // Focus has to be on the card but outside its text field, where "b" would be typed instead of
  // picking the second choice, green.
  (await cards.getByRole('button', { name: 'View thread' }).findElement()).focus();
  await expect
    .poll(async () => {
      // A press right after the card has changed doesn't count.
      await pressKeys('b');
      return (await question('red or green?')).responses.map(({ text }) => text);
    })
    .toEqual(['green']);
});
