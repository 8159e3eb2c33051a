/*
 * Mounts the strip of made files in a frame 300 pixels wide and checks where it scrolls and where
 * it is cut. Both tests measure real layout, so they need a browser and the app's styles.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { ProjectMade } from '#storybook/src/components/app/project/files/project-made.tsx';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * Names go from newest to oldest, as the strip takes its first item for the newest.
 */
const made = (...names: string[]) => (
  <div style={{ width: 300 }}>
    <ProjectMade
      items={names.map((name) => ({ id: name, name, type: 'text/plain', at: 0 }))}
      onOpen={() => {}}
    />
  </div>
);

test('the newest file shows as it comes, unless somebody looks at others', async () => {
  const { container, update } = mount(made('c', 'b', 'a'));
  const strip = find(container, 'ul');
  const frame = () => new Promise(requestAnimationFrame);
  await frame();
  update(made('d', 'c', 'b', 'a'));
  await frame();
  await frame();
  expect(strip.scrollLeft).toBe(0);

  // One card on: 148 pixels for its width and 10 for the gap.
  strip.scrollLeft = 158;
  await frame();
  update(made('e', 'd', 'c', 'b', 'a'));
  await frame();
  await frame();
  expect(strip.scrollLeft).toBeGreaterThan(0);
});

test('what there is no room for is cut at the edge of the panel, not before', () => {
  const { container } = mount(made('d', 'c', 'b', 'a'));
  const { right, top, height } = find(container, 'ul').getBoundingClientRect();
  // The strip's negative end margin carries it 8 pixels beyond its section.
  expect(right).toBe(find(container, 'section').getBoundingClientRect().right + 8);
  expect(document.elementFromPoint(right - 2, top + height / 4)?.closest('button')).not.toBeNull();
});
