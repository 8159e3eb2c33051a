/*
 * Checks that four places tell the same story about three tickets: the thread list, the pill for
 * running work, the cards and the inbox. One ticket keeps its bot busy, one makes it ask and one
 * makes it fail. After each act from the project's menu, expectTold visits the places in turn,
 * compares them with a Told, and goes back to the project, where the next act finds its menu
 * button.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { button, openProjectPage, tab } from '#src/projects/testing/open-project.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

/** What keeps a bot at work, has it ask, and lets it fail. */
const JOBS = {
  Busy: '- sweep\n'.repeat(400),
  Asks: '- now or later?',
  Fails: '- fail',
};

/**
 * Sets the order that the lists in Told follow: index 0 is Busy, 1 is Asks, 2 is Fails. A job
 * added to JOBS needs an entry at the same position in each of those lists.
 */
const titles = Object.keys(JOBS);

/** What all places say of the three, each where people look for it. */
type Told = {
  /** Under which heading each thread stands. */
  threads: (string | null | undefined)[];
  /**
   * Whether a button tells of running work. It concerns the project as a whole, so one busy bot is
   * enough.
   */
  pill: boolean;
  /** What each card shows of its thread, if it is there. */
  cards: (string | undefined)[];
  /** The question waits for an answer in the inbox. */
  asked: boolean;
};

const AT_WORK: Told = {
  threads: ['Working', 'Waiting for you', 'Waiting for you'],
  pill: true,
  cards: ['at work', 'asks', 'rests'],
  asked: true,
};

const PAUSED: Told = {
  threads: ['Paused', 'Waiting for you', 'Waiting for you'],
  pill: false,
  cards: ['rests', 'asks', 'rests'],
  asked: true,
};

/**
 * Spread after another Told, this replaces its cards, since the later spread wins. An undefined
 * entry stands for a card that isn't on the board.
 */
const NO_CARDS = { cards: [undefined, undefined, undefined] };
/**
 * Works out to the threads of PAUSED, no pill, three absent cards and no question in the inbox.
 */
const PUT_AWAY: Told = { ...PAUSED, ...NO_CARDS, asked: false };

/**
 * Each act starts from the state the previous one left, so the rows can't be reordered freely.
 * Resuming, for instance, is tried on an archived project because the row before has archived it.
 */
const STEPS: [act: string, told: Told][] = [
  ['Pause bot work', PAUSED],
  ['Resume bot work', AT_WORK],
  ['Restart coordinator', AT_WORK],
  ['Archive project', PUT_AWAY],
  ['Bring project back', AT_WORK],
  ['Archive project', PUT_AWAY],
  // It stays where it was put, but what its bots ask reaches people.
  ['Resume bot work', { ...AT_WORK, ...NO_CARDS }],
  ['Bring project back', AT_WORK],
];

/**
 * Gives one entry per title, in the order of titles, and null where no button fits. Only start and
 * end of the label are compared, which leaves room for whatever stands between them.
 */
const find = (name: string) =>
  titles.map((title) =>
    document.querySelector(`button[aria-label^="${name}"][aria-label$="${title}"]`),
  );

/**
 * The spinner is looked for first, so a card with both a spinner and a question counts as "at
 * work". A missing card gives undefined, as NO_CARDS expects.
 */
function cardLook(card: Element | null) {
  if (!card) return;
  if (card.querySelector('.animate-spin')) return 'at work';
  return card.textContent?.includes('Question for you') ? 'asks' : 'rests';
}

test('threads, pills, cards and the inbox agree, whatever is done while bots work, ask and have failed', async () => {
  const { serverId, groupId, read } = await openProjectPage();
  const { coordinatorId: owner } = await read();
  for (const [title, detail] of Object.entries(JOBS)) {
    const ticket = { recordKey: title, version: 0, title, detail, status: 'open' } as const;
    await rpc.projects.save({ groupId, ...ticket, owner });
  }

  async function expectTold(act: string, { threads, pill, cards, asked }: Told) {
    // Reads the heading from the section around each row. A missing row gives undefined, a section
    // without a label gives null.
    const sections = () =>
      find('Open thread ').map((row) => row?.closest('section')?.getAttribute('aria-label'));
    // Polled, as the bots and the page take their time to follow an act. The message names the
    // act, for the same checks run after each of them.
    await expect.poll(sections, { message: act }).toEqual(threads);
    const working = page.getByRole('button', { name: /working. Open threads$/ });
    await expect.poll(() => working.query() !== null, { message: act }).toBe(pill);

    openPlace({ room: serverId, channelId: CARDS });
    await expect.element(button('New card')).toBeVisible();
    await expect.poll(() => find('Open card ').map(cardLook), { message: act }).toEqual(cards);

    await press(button('Inbox'));
    await press(tab('Attention'));
    const question = page.getByText('asks: now or later?');
    await expect.poll(() => question.query() !== null, { message: act }).toBe(asked);
    // Closes the inbox before the project is opened again, so that the next round begins where
    // this one did.
    await pressKeys('Escape');
    openPlace({ room: serverId, channelId: groupId });
  }

  await expectTold('at first', AT_WORK);
  for (const [act, told] of STEPS) {
    await press(button('Repair café, March, project actions'));
    await press(page.getByRole('menuitem', { name: act }));
    await expectTold(act, told);
  }
});
