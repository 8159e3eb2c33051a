/*
 * Checks in a real browser that evidence is never shown as more than it is. Most tests mount the
 * whole `ProjectPrSnapshot` with a record from `pullRecord` and read the page's text, so they
 * cover judging, wording and refreshing together. The last two go straight to `Moment` and
 * `reviewLabels`, where single values matter.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Moment } from '#storybook/src/components/app/project/evidence/moment.tsx';
import { ProjectPrSnapshot } from '#storybook/src/components/app/project/evidence/pull-snapshot.tsx';
import { reviewLabels } from '#storybook/src/components/app/project/evidence/review-labels.ts';
import { pullRecord } from '#storybook/widgets/pull-request.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * The button's name changes with its state: “Refresh from GitHub”, “Refreshing…” or, after a
 * failure, “Try again”. The pattern finds it in all three.
 */
const refreshButton = () => page.getByRole('button', { name: /Refresh|Try again/ });

/** Holds the clock by which evidence grows old. */
function holdClock() {
  // Only these three are faked. Animation frames and intervals go on as usual.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  // Registered at once, so the real clock also returns when an assertion fails halfway.
  onTestFinished(() => void vi.useRealTimers());
}

/** Also while the clock is held. */
const shows = (text: string) =>
  expect.poll(() => document.body.textContent, { interval: 0 }).toContain(text);

// 299 seconds are still within `FRESH_MS`; one more makes exactly 300,000 ms, and the strict
// comparison in `isFresh` already calls that old.
test('what was seen is current for five minutes, and never again', async () => {
  holdClock();
  const record = pullRecord(Date.now());
  const { update } = mount(<ProjectPrSnapshot record={record} canEdit canManage />);
  expect(document.body.textContent).toContain('Observed current');
  vi.advanceTimersByTime(299_000);
  expect(document.body.textContent).toContain('Observed current');
  vi.advanceTimersByTime(1_000);
  await shows('Stale observation');
  // Whoever sets the clock back doesn't make it new.
  vi.useRealTimers();
  // The real clock is about five minutes behind the held one here, so by the time alone the
  // observation would be fresh again. The copied record makes the component render with a new
  // object.
  update(<ProjectPrSnapshot record={{ ...record }} canEdit canManage />);
  await shows('Current status unconfirmed.');
  expect(document.body.textContent).not.toMatch(/Observed current|Current head/);
});

test('what belongs to another link is hidden', async () => {
  const record = { ...pullRecord(Date.now()), url: 'https://github.com/harbour-lane/boat/pull/1' };
  mount(<ProjectPrSnapshot record={record} canEdit={false} canManage={false} />);
  await expect.element(page.getByText('Linked source changed')).toBeVisible();
  await expect.element(page.getByText('Snapshot may be out of date')).toBeVisible();
  // The dot matters: the closing note of the section mentions “Check runs” too, but only a
  // collection's label has the dot after it.
  expect(document.body.textContent).not.toContain('Check runs ·');
});

test('a refresh runs once, and counts only for who still looks at it', async () => {
  // Each call leaves its promise here, so the test settles the first, second and third refresh by
  // index, when it wants to.
  const answers: PromiseWithResolvers<{ version: number }>[] = [];
  const onRefresh = vi.fn(() => {
    const answer = Promise.withResolvers<{ version: number }>();
    answers.push(answer);
    return answer.promise;
  });
  const record = pullRecord(Date.now());
  const pane = (hidden: boolean) => (
    <>
      <div hidden={hidden}>
        <ProjectPrSnapshot record={record} canEdit canManage onRefresh={onRefresh} />
      </div>
      <input aria-label="Elsewhere" />
    </>
  );
  const { update } = mount(pane(false));
  await press(refreshButton(), { times: 3 });
  expect(onRefresh).toHaveBeenCalledOnce();
  answers[0]?.reject(new Error('No'));
  await expect.element(page.getByText('Couldn’t confirm activity')).toBeVisible();

  await press(refreshButton());
  // The pane is hidden before the second answer arrives. That answer ends the busy state but
  // confirms nothing, so the saved-observation text is still there once the pane is visible again.
  update(pane(true));
  answers[1]?.resolve({ version: record.version });
  await expect.poll(() => document.querySelector('[aria-busy=true]')).toBeNull();
  update(pane(false));
  await expect.element(page.getByText(/^A saved observation/)).toBeVisible();

  await press(refreshButton());
  const elsewhere = page.getByRole('textbox', { name: 'Elsewhere' });
  // Focus moves away while the third refresh is under way; its success must be reported without
  // taking the focus back.
  await press(elsewhere);
  answers[2]?.resolve({ version: record.version });
  await expect.element(page.getByText('Checks and reviews updated.')).toBeVisible();
  // Whoever has gone on isn't called back by a later frame either.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  await expect.element(elsewhere).toHaveFocus();
});

// A fraction needs exactly three digits, so “.5” is refused. 30 February has the right form but
// doesn't survive the way through `Date` unchanged.
test.each([
  { at: '2026-02-28T10:00:00Z', known: true },
  { at: '2026-02-28T10:00:00.000Z', known: true },
  { at: '2026-02-28T10:00:00.5Z', known: false },
  { at: '2026-02-30T10:00:00Z', known: false },
])('a review at $at has a time: $known', ({ at, known }) => {
  const { container } = mount(<Moment at={at} />);
  expect(container.querySelector('time') !== null).toBe(known);
});

test('only the last verdict of each reviewer counts, for the commit that it was given for', () => {
  const review = (userId: number, state: string, commitId = 'head') => ({
    ...{ id: Math.random(), userId, state, commitId, user: '', url: '', submittedAt: '' },
  });
  // Later in the list means later in time. Reviewer 1's comment leaves the approval standing,
  // whereas reviewer 2's second verdict replaces the first.
  const reviews = [
    review(1, 'APPROVED'),
    review(1, 'COMMENTED'),
    review(2, 'APPROVED'),
    review(2, 'CHANGES_REQUESTED'),
    review(3, 'APPROVED', 'old'),
    review(4, 'DISMISSED'),
  ];
  expect(reviewLabels(reviews, 'head')).toEqual([
    'Published approval for observed head',
    'Comment',
    'Superseded published review',
    'Published changes requested for observed head',
    'Earlier head',
    'Dismissed',
  ]);
});
