/*
 * Checks the Budgets list in a browser: the words for a project with no budget, just below it and
 * at it, then the height of a row before and after it is drawn. Both tests mount one project. The
 * stylesheet import is needed, because the row's size and its skipped drawing come from CSS
 * classes.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { Budgets } from '#storybook/src/components/app/billing/wallet-lists.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('a project says what it used, and that its bots have stopped', async () => {
  const project = { id: 'p1', name: 'Repair café', usedMicros: 5_000_000 };
  const { update } = mount(<Budgets budgets={[project]} onLimit={undefined} />);
  const says = (text: string) => expect.element(page.getByText(text)).toBeVisible();
  await says('$5.00 used · no budget');
  // One micro apart: both budgets print as $5.00, but only 5,000,000 is met by the 5,000,000 used.
  for (const [budgetMicros, text] of [
    [5_000_001, '$5.00 used · budget $5.00'],
    [5_000_000, '$5.00 used · at its $5.00 budget, bots stopped'],
  ] as const) {
    update(<Budgets budgets={[{ ...project, budgetMicros }]} onLimit={undefined} />);
    await says(text);
  }
});

test('a project out of sight has its height already, so that nothing below it moves', async () => {
  const project = { id: 'p1', name: 'Repair café', usedMicros: 0 };
  const { container } = mount(
    <div style={{ paddingTop: '500vh' }}>
      <Budgets budgets={[project]} onLimit={() => {}} />
    </div>,
  );
  const button = page.getByRole('button', { name: "Set Repair café's budget" }).element();
  const isDrawn = () => button.checkVisibility({ contentVisibilityAuto: true });
  await expect.poll(isDrawn).toBe(false);
  // Read while the row is still skipped, so it is the reserved height.
  const height = container.offsetHeight;

  button.scrollIntoView();
  await expect.poll(isDrawn).toBe(true);
  expect(container.offsetHeight).toBe(height);
});
