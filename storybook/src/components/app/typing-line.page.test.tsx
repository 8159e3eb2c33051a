/*
 * Measures the laid-out page to check that the avatars of those typing keep their distance from
 * the field below. The real stylesheet is loaded because the positions depend on it.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { TypingLine } from '#storybook/src/components/app/typing-line.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('whoever types stays clear of what people write in below', async () => {
  const { container } = mount(
    <>
      <TypingLine who={[{ name: 'Ann' }, { name: 'Bob' }]} />
      <input aria-label="Message" />
    </>,
  );
  const field = page.getByLabelText('Message').element();
  const faces = () => [...container.querySelectorAll('[data-slot=avatar]')];
  // Recomputed on each poll, since the faces move.
  const gaps = () =>
    faces().map((face) => field.getBoundingClientRect().top - face.getBoundingClientRect().bottom);

  // The minimum of no gaps is `Infinity`, which would pass. The count afterwards makes sure that
  // both faces were there.
  await expect.poll(() => Math.min(...gaps())).toBeGreaterThanOrEqual(6);
  expect(faces()).toHaveLength(2);
});
