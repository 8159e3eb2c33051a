/*
 * Checks in a real browser that titles in the card list line up, since this depends on layout.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { CardList } from '#storybook/src/components/app/project/board/card-list.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('the titles of cards stand in one column, however long their numbers are', () => {
  // Five characters against eight: if each row sized its own number, the second title would start
  // further right.
  const cards = ['REP-9', 'REP-1000'].map((ref) => ({
    ...{ id: ref, ref, title: `Card ${ref}`, status: 'open', at: 0 },
    ...{ questions: 0, threads: 0, working: false, pulls: 0, project: undefined },
  }));
  mount(<CardList columns={[{ status: 'open', cards }]} isPrivate={false} onOpen={() => {}} />);
  // Whole pixels, so that fractions don't count.
  const [short, long] = cards.map(({ title }) =>
    Math.round(page.getByText(title, { exact: true }).element().getBoundingClientRect().left),
  );
  expect(short).toBe(long);
});
