/*
 * Tests the emoji picker in a real browser, together with search, recent picks and skin tone.
 * `Chat` brings every way of choosing an emoji together and prints the picks, while `Recent`
 * prints only the stored ones. Recent picks and tone live outside React and would leak from one
 * test into the next, so they are reset after each.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { ReactionStrip } from '#storybook/src/components/app/emoji/reaction-strip.tsx';
import { useEmojiSearch } from '#storybook/src/hooks/use-emoji-search.ts';
import { useRecentEmoji } from '#storybook/src/hooks/use-recent-emoji.ts';
import { loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';
import { rememberEmoji, setSkinTone } from '#storybook/src/lib/emoji/emoji-storage.ts';
import { customHits, searchEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';
import { ServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

// Mocks go first, so that a `setItem` made to throw works again by the time the tone is put back.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  setSkinTone('none');
});

/**
 * A data URL, so the picture needs no server.
 */
const OWN = [{ name: 'saw', url: 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>' }];

/** Says what was chosen, by whatever way. */
function Chat() {
  const [picked, setPicked] = useState<string[]>([]);
  const pick = (emoji: string) => setPicked((before) => [...before, emoji]);
  // Nothing is found until the emoji have loaded. The button gets its full name only then, so a
  // test that looks for "Found thumbs up" waits for the data.
  const [found] = useEmojiSearch('thumbs_up');
  return (
    <ServerEmoji value={OWN}>
      <EmojiPopover trigger={<button type="button">Add</button>} onPick={pick} />
      <ReactionStrip emoji={useRecentEmoji(2)} onReact={pick} />
      <button type="button" onClick={() => found && pick(found.emoji)}>
        Found {found?.label}
      </button>
      <output>{picked.join(' ')}</output>
      <Emoji emoji=":saw:" />
    </ServerEmoji>
  );
}

/**
 * Drawn without `ServerEmoji` around it, so the server's own emoji aren't known here.
 */
const Recent = () => <output>{useRecentEmoji(3).join(' ')}</output>;

test('an emoji is the same, however it was found', async () => {
  mount(<Chat />);
  await press(page.getByRole('button', { name: 'Found thumbs up' }));
  // Nothing has been stored before this test, yet 👍 is offered: it is among the emoji that fill up
  // the recent ones.
  await press(page.getByRole('button', { name: 'React with 👍' }));
  await press(page.getByRole('button', { name: 'Add' }));
  await expect.element(page.getByRole('gridcell', { name: 'saw', exact: true })).toBeVisible();
  await expect.element(page.getByRole('combobox', { name: 'Search emoji' })).toHaveFocus();
  await type('thumbs up');
  await expect
    .element(page.getByRole('gridcell', { name: 'thumbs up', exact: true }))
    .toBeVisible();
  await expect.poll(() => page.getByRole('gridcell').elements().length).toBe(1);
  // The search has made its one hit active already, so the arrow has nowhere to go and Enter picks
  // that hit.
  await pressKeys('ArrowDown', 'Enter');
  // One 👍 each from the found button, the strip and the picker. The picker has a status line of
  // its own, so this lookup is clear only once the popover is gone.
  await expect.element(page.getByRole('status')).toHaveTextContent('👍 👍 👍');
  // Closed, and the focus is back where it came from.
  await expect.element(page.getByRole('button', { name: 'Add' })).toHaveFocus();
});

// Left and right swap their meaning in right-to-left text, so the same walk runs with the two keys
// exchanged.
test.each([
  { dir: 'ltr', on: 'ArrowRight', back: 'ArrowLeft' },
  { dir: 'rtl', on: 'ArrowLeft', back: 'ArrowRight' },
])('all emoji are in reach of the keyboard, $dir', async ({ dir, on, back }) => {
  mount(<Chat />).container.dir = dir;
  await press(page.getByRole('button', { name: 'Add' }));
  const field = page.getByRole('combobox', { name: 'Search emoji' });
  const first = page.getByRole('gridcell', { name: 'saw', exact: true });
  await expect.element(first).toBeVisible();
  // The focus never enters the grid, so the active cell is found through the id that the field
  // names.
  const active = () => {
    const cell = document.getElementById(
      field.element().getAttribute('aria-activedescendant') ?? '',
    );
    return cell?.getAttribute('aria-label');
  };

  // One of the server's own, then nine that are recent.
  await pressKeys('ArrowDown', on, on, 'ArrowUp');
  await expect.poll(active).toBe('saw');
  // Back from the very first cell stays there. Down leads to the first recent emoji, and back from
  // there to the end of the row above, which holds only `saw`.
  await pressKeys(back, 'ArrowDown', back);
  await expect.poll(active).toBe('saw');

  // Far enough down that the first row is no longer drawn, as checked below.
  await pressKeys(...Array.from({ length: 40 }, () => 'ArrowDown'));
  await expect.poll(() => active() && active() !== 'saw').toBeTruthy();
  // The parent is what scrolls; the grid itself is as high as all its rows together, so its own
  // edge would prove nothing.
  const grid = page.getByRole('grid').element().parentElement?.getBoundingClientRect();
  const cell = page.getByRole('gridcell', { selected: true });
  expect(cell.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(grid?.bottom ?? 0);
  await expect.element(first).not.toBeInTheDocument();

  // Enter has nothing to pick here and must leave the popover open.
  await type('no such thing');
  await expect.element(page.getByText('No emoji found')).toBeVisible();
  // Escape takes back the search before it closes.
  await pressKeys('Enter', 'Escape');
  await expect.element(first).toBeVisible();
  await pressKeys('Escape');
  await expect.element(field).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Add' })).toHaveFocus();
});

test('picks and skin tone are kept, also where storage refuses them', async () => {
  const { container } = mount(<Recent />);
  // Picking 🔥 again moves it to the front instead of storing it twice.
  for (const emoji of ['🔥', ':saw:', '🪚', '🔥']) rememberEmoji(emoji);
  // `:saw:` is stored but skipped, as no server emoji are known here, and 👍 fills the third place.
  await expect.poll(() => container.textContent).toBe('🔥 🪚 👍');
  expect(localStorage.getItem('plenora/emoji-recent')).toBe('["🔥","🪚",":saw:"]');

  // Another window.
  localStorage.setItem('plenora/emoji-recent', '{"broken');
  // Browsers send this event only to other windows, so the test has to send it itself.
  window.dispatchEvent(new StorageEvent('storage', { key: 'plenora/emoji-recent' }));
  // Text that can't be parsed counts as no picks at all, which leaves the three that fill up.
  await expect.poll(() => container.textContent).toBe('👍 ❤️ 😂');

  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  rememberEmoji('👀');
  // The pick shows although it couldn't be stored, so it must be held in memory as well.
  await expect.poll(() => container.textContent).toBe('👀 👍 ❤️');
});

test('names come before tags, whole ones before beginnings', async () => {
  // `searchEmoji` answers at once and not with a promise, so the data has to be there first.
  await loadEmojiData();
  expect(searchEmoji('cat')[0]).toEqual({ emoji: '🐈', label: 'cat' });
  // The label has an ñ and the query a plain n, so accents don't matter.
  expect(searchEmoji('pinata')[0]).toEqual({ emoji: '🪅', label: 'piñata' });
  expect(searchEmoji('no such thing at all')).toEqual([]);
  setSkinTone('medium');
  // The tone changes the emoji but not its label, and the second argument limits the number of
  // hits.
  expect(searchEmoji('+1', 1)).toEqual([{ emoji: '👍🏽', label: 'thumbs up' }]);

  const own = ['jigsaw', 'saw', 'pot'].map((name) => ({ name, url: '' }));
  // Neither the colon nor capitals count. `saw` matches as a whole and so comes before `jigsaw`,
  // though it is later in the list; `pot` doesn't match.
  expect(customHits(own, ':SAW').map(({ emoji }) => emoji)).toEqual([':saw:', ':jigsaw:']);
});
