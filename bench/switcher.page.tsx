/*
 * Mounts the quick switcher over 700 places, waits until it is painted, writes a query into its
 * field letter by letter and unmounts it, round after round. Two lists gather the times for
 * opening and for letters, and become two medians and a maximum at the end.
 */
import { type Figure, median } from '#bench/figure.ts';
import { painted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { QuickSwitcher } from '#storybook/src/components/app/finding/quick-switcher.tsx';
import '#storybook/src/styles.css';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

/**
 * The loop counts from 0 through 10, so eleven rounds run and ten are counted.
 */
const ROUNDS = 10;
/**
 * Its ten characters give 100 times over the ten counted rounds.
 */
const WORD = 'general 12';

const nothing = () => {};

/** A server of 200 channels and 500 people. */
const places = {
  dms: [],
  voice: [],
  servers: [{ id: 's', server: { name: 'Workshop', initials: 'W' } }],
  text: Array.from({ length: 200 }, (_, index) => ({
    id: `c${index}`,
    name: index % 3 ? `general-${index}` : `workshop-${index}`,
    server: 'Workshop',
  })),
  people: Array.from({ length: 500 }, (_, index) => ({
    id: `p${index}`,
    member: { name: `Person ${index}`, initials: 'P', tint: 'oklch(0.65 0.085 200 / 0.3)' },
  })),
};

/** Both have 100 ms before a person feels that they wait. */
export default async function switcher(): Promise<Figure[]> {
  const opened: number[] = [];
  const typed: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const begun = performance.now();
    const { unmount } = mount(<QuickSwitcher {...places} onGo={nothing} onClose={nothing} />);
    await painted();
    const took = performance.now() - begun;
    // The first round warms up.
    if (round) opened.push(took);

    const field = document.querySelector('input');
    if (!field) throw new Error('No field to type into');
    for (let length = 1; length <= WORD.length; length++) {
      const pressed = performance.now();
      // Writes the whole beginning, first "g", then "ge", and waits for the paint before the next
      // one.
      writeValue(field, WORD.slice(0, length), { asUser: true });
      await painted();
      if (round) typed.push(performance.now() - pressed);
    }
    // The field is looked up as the first input of the document, so an earlier switcher mustn't be
    // left standing.
    unmount();
  }
  return [
    { name: 'the switcher over 700 places, painted', ours: median(opened), unit: 'ms' },
    { name: 'a letter in it, painted', ours: median(typed), unit: 'ms' },
    { name: 'the letter that takes longest', ours: Math.max(...typed), unit: 'ms' },
  ];
}
