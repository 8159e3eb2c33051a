/*
 * Measures how long the emoji picker takes to open and to answer a search letter, each up to the
 * paint that shows it. Both go through timeToPaint, which acts and then waits for paints until a
 * condition on the number of grid cells holds. Each round closes the picker again and waits until
 * its cells are gone, so the next one starts from a closed picker.
 */
import { type Bench, median } from '#bench/figure.ts';
import { painted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

const ROUNDS = 10;

/** From an act until the browser has painted what follows from it. */
async function timeToPaint(act: () => void, isThere: () => boolean) {
  // Waits for at least one paint before it looks. There is no time limit, so the condition has to
  // come true.
  const begun = performance.now();
  act();
  do await painted();
  while (!isThere());
  return performance.now() - begun;
}

/**
 * Counts in the whole document, so it doesn't matter where the popover puts its content.
 */
const cells = () => document.querySelectorAll('[role="gridcell"]').length;

const bench: Bench = async () => {
  const { container, unmount } = mount(
    <EmojiPopover trigger={<button type="button">Add</button>} onPick={() => {}} />,
  );
  const trigger = container.querySelector('button');
  const opening: number[] = [];
  const typing: number[] = [];
  // The first opening loads all emoji, and doesn't count.
  for (let round = 0; round <= ROUNDS; round++) {
    const opened = await timeToPaint(
      () => trigger?.click(),
      () => cells() > 20,
    );
    const field = document.querySelector<HTMLInputElement>('[aria-label="Search emoji"]');
    if (!field) throw new Error('The picker has no field');
    // The search is done when this number changes, so the letter must find another number of emoji
    // than were shown before.
    const before = cells();
    const typed = await timeToPaint(
      () => writeValue(field, 'q', { asUser: true }),
      () => cells() !== before,
    );
    trigger?.click();
    while (cells()) await painted();
    if (!round) continue;
    opening.push(opened);
    typing.push(typed);
  }
  unmount();
  return [
    { name: 'from the press to the painted emoji picker', ours: median(opening), unit: 'ms' },
    { name: 'from a letter to what its search found', ours: median(typing), unit: 'ms' },
  ];
};

export default bench;
