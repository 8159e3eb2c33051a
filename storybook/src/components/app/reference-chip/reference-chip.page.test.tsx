/*
 * Checks what a reference chip shows, when it can be pressed and what copying it gives. The chip
 * takes its lookups from the context around it, so each test mounts it within a provider of its
 * own and varies only the lookups or the reference.
 */
import { expect, test } from 'vitest';
import type { Reference } from '#common/texts/references.ts';
import { ReferenceChip } from '#storybook/src/components/app/reference-chip/reference-chip.tsx';
import {
  type ReferenceLookups,
  References,
} from '#storybook/src/components/app/reference-chip/references-context.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import '#storybook/src/styles.css';

/**
 * The label stored in the text; a lookup may give a newer one.
 */
const ada: Reference = { kind: 'person', id: 'u1', label: '@Ada' };

/**
 * Mounts one chip and returns its outer element, found by the slot name that the span and the
 * button share.
 */
function showChip(reference: Reference, lookups: ReferenceLookups) {
  const { container } = mount(
    <References value={lookups}>
      <ReferenceChip reference={reference} />
    </References>,
  );
  return find(container, '[data-slot=reference]');
}

// The resolved label wins over the stored one, yet open gets the reference itself and not the
// resolved details.
test('a chip shows the present name and opens what it stands for', async () => {
  const opened: Reference[] = [];
  const chip = showChip(ada, {
    resolve: () => ({ label: '@Ada Lovelace', member: { name: 'Ada', initials: 'A' } }),
    open: (reference) => opened.push(reference),
  });

  expect(chip).toHaveTextContent('@Ada Lovelace');
  // A person with a known member gets a face with initials, which has no svg; the icon would have
  // one.
  expect(chip.querySelector('svg')).toBeNull();
  await press(chip);
  expect(opened).toEqual([ada]);
});

test('a text with chips is copied as one line, without the initials', () => {
  // The initials differ from the label, so they would stand out in the copied text. Without an
  // open function the chip is a plain span here.
  const resolve = () => ({ label: 'Ada', member: { name: 'Ada', initials: 'AL' } });
  const { container } = mount(
    <References value={{ resolve }}>
      hi <ReferenceChip reference={ada} /> there
    </References>,
  );
  getSelection()?.selectAllChildren(container);
  expect(String(getSelection())).toBe('hi Ada there');
});

// Each case breaks one condition for a button. The last two do supply an open function, so it is
// the missing thing or the unknown kind that decides.
test.each([
  { name: 'nobody around it opens anything', reference: ada, lookups: {} },
  {
    name: 'the thing is gone',
    reference: ada,
    lookups: { resolve: () => ({ label: '@Ada', missing: true }), open() {} },
  },
  {
    name: 'its kind is unknown',
    reference: { ...ada, kind: 'user' } as unknown as Reference,
    lookups: { open() {} },
  },
])('a chip is no button where $name', ({ reference, lookups }) => {
  const chip = showChip(reference, lookups);
  expect(chip.tagName).toBe('SPAN');
  expect(chip).toHaveTextContent('@Ada');
  // No case supplies a member, so an icon stands in for the face.
  expect(chip.querySelector('svg')).not.toBeNull();
});
