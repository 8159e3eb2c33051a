/*
 * Lays out real elements and expects the same box for an item whether its list is scrolled,
 * transformed or neither. The numbers are fractional because whole-pixel offsets alone would lose
 * them.
 */
import { expect, test } from 'vitest';
import { layoutBox } from '#weftkit/core/foundation/platform/layout.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const ITEM = 'position: absolute; left: 30.5px; top: 10px; width: 50.25px; height: 20px';

// The paddings case adds up to the same border box: 30.25 + 2 * 9 + 2 * 1 is 50.25 wide, and 14 +
// 2 * 2 + 2 * 1 is 20 high.
test.each([
  { name: 'as it is', outer: '', item: ITEM, scroll: 0 },
  { name: 'scrolled', outer: '', item: ITEM, scroll: 100 },
  {
    name: 'in a dialog that zooms in',
    outer: 'transform: scale(0.5) rotate(3deg)',
    item: ITEM,
    scroll: 40,
  },
  {
    name: 'with paddings of its own',
    outer: '',
    item: `${ITEM}; width: 30.25px; height: 14px; padding: 2px 9px; border: 1px solid`,
    scroll: 0,
  },
])('the layout box of an item $name', ({ outer, item, scroll }) => {
  const page = placeHtml(`
    <div style="${outer}">
      <ul style="position: relative; width: 200px; height: 90px; margin: 0; padding: 0; border: 3px solid; overflow: auto">
        <div style="width: 500px; height: 80px"></div>
        <li style="${item}"></li>
      </ul>
    </div>`);
  const list = find(page, 'ul');
  list.scrollLeft = scroll;
  const box = layoutBox(find(page, 'li'), list);
  // What is transformed is measured in whole pixels.
  expect(box.left).toBeCloseTo(30.5, outer ? -1 : 2);
  expect(box).toMatchObject({ top: 10, width: 50.25, height: 20 });
  // The filler makes the list scroll to 500px, so right is counted from there and not from the
  // visible edge.
  expect(box.left + box.width + box.right).toBe(500);
});
