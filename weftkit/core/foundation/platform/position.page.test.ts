/*
 * Checks in a real page, in viewport pixels, where position puts a popup and when it moves it.
 * Most tests go through open, which shows a 100 by 50 popup beside a 60 by 20 anchor in a
 * scroller, starts the positioning and returns a reader of the rounded place. A transition in the
 * popup's looks makes the script hold it instead of the browser. Expectations after a move mostly
 * poll, since the popup follows some frames later.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Anchor, PlacementOptions } from '#weftkit/core/foundation/platform/anchor.ts';
import { position } from '#weftkit/core/foundation/platform/position.ts';
import type { Side } from '#weftkit/core/foundation/platform/sides.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const LOOKS = 'width: 100px; height: 50px; padding: 0; border: 0; margin: 0; overflow: visible;';

/**
 * Shows the popup before positioning it, so that it has a size to measure. The release runs at the
 * test's end, even after a failed expectation.
 */
function open(html: string, looks: string, options: PlacementOptions = {}, anchor?: Anchor) {
  const place = placeHtml(
    `${html}<div id="popup" popover="manual" style="${LOOKS}${looks}"></div>`,
  );
  const popup = find(place, '#popup');
  popup.showPopover();
  const placed = position(
    () => anchor ?? find(place, '#anchor'),
    popup,
    () => options,
  );
  onTestFinished(placed);
  const at = () => {
    const { x, y } = popup.getBoundingClientRect();
    return { x: Math.round(x), y: Math.round(y) };
  };
  return { place, popup, placed, at };
}

const SCROLLER = `
  <div id="scroller" style="position: fixed; inset: 0; overflow: auto">
    <button id="anchor" style="position: absolute; left: 300px; top: 300px; width: 60px; height: 20px">
    </button><div style="height: 3000px"></div>
  </div>`;

test.each([
  { by: 'the browser', looks: '' },
  { by: 'script', looks: 'transition: opacity 1ms' },
])('a popup held by $by stays at its anchor, on the side with room', async ({ by, looks }) => {
  const { place, popup, at } = open(SCROLLER, looks, { align: 'end' });
  const held = () => popup.style.getPropertyValue('position-anchor') !== '';
  expect(held()).toBe(by === 'the browser');
  // The right edges meet at 300 + 60 - 100 = 260; below the anchor comes a gap of 4: 300 + 20 + 4
  // = 324.
  expect(at()).toEqual({ x: 260, y: 324 });

  find(place, '#scroller').scrollTop = 100;
  await expect.poll(at).toEqual({ x: 260, y: 224 });
  expect(held()).toBe(by === 'the browser');
  // Browsers may stay on a side that no longer has room.
  find(place, '#scroller').scrollTop = 0;
  find(place, '#anchor').style.top = `${innerHeight - 30}px`;
  // Only 10 pixels are left below, so it stands above: innerHeight - 30, less the gap of 4 and its
  // height of 50.
  await expect.poll(at).toEqual({ x: 260, y: innerHeight - 84 });
  expect(popup.dataset.side).toBe('top');
  find(place, '#anchor').style.left = '10px';
  // Lined up, it would start at 10 + 60 - 100 = -30, so it's pushed in to 8 from the edge.
  await expect.poll(at).toEqual({ x: 8, y: innerHeight - 84 });

  const { x, y } = at();
  // Without a box to stand at, the popup lets go of the anchor but keeps its last place.
  find(place, '#anchor').hidden = true;
  await expect.poll(held).toBe(false);
  expect(at()).toEqual({ x, y });
});

test.each([
  { by: 'the browser', looks: '' },
  { by: 'script', looks: 'transition: opacity 1ms' },
])(
  'a popup held by $by changes its side with its anchor, not with its own height',
  async ({ looks }) => {
    const { place, popup, at } = open(SCROLLER, looks);
    const top = innerHeight - 60;
    find(place, '#anchor').style.top = `${top}px`;
    await expect.poll(() => popup.dataset.side).toBe('top');

    // Below the anchor, 40 pixels less the gap of 4 and 8 at the edge leave 28: too few for a
    // height of 50, enough for 20. Still it stays above until the anchor itself moves.
    popup.style.height = '20px';
    const origin = () => popup.style.getPropertyValue('--transform-origin');
    await expect.poll(origin).toBe('0px 20px');
    expect(at()).toEqual({ x: 300, y: top - 24 });
    find(place, '#scroller').scrollTop = 10;
    await expect.poll(at).toEqual({ x: 300, y: top + 14 });
  },
);

test('a popup that grows above its anchor is never seen over it', async () => {
  const { popup, at } = open(SCROLLER, 'transition: opacity 1ms', { side: 'top' });
  // A message posted in a frame callback arrives after that frame's layout and resize observers,
  // so a test then measures what was drawn.
  const drawn = () =>
    new Promise<void>((resolve) => {
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve();
        port2.postMessage('');
      });
    });
  // Until it rests, it is looked at before each frame.
  for (let frame = 0; frame < 10; frame++) await drawn();
  expect(at()).toEqual({ x: 300, y: 246 });

  popup.style.height = '90px';
  await drawn();
  expect(at()).toEqual({ x: 300, y: 206 });
});

test('a popup stays at its anchor when another one leaves it', () => {
  const { popup, place, at } = open(SCROLLER, '', { align: 'end' });
  const tooltip = popup.cloneNode() as HTMLElement;
  place.append(tooltip);
  tooltip.showPopover();
  // The last call releases the tooltip at once, which must not take away the anchor name that the
  // popup still needs.
  position(
    () => find(place, '#anchor'),
    tooltip,
    () => ({ side: 'top' }),
  )();
  expect(popup.style.getPropertyValue('position-anchor')).not.toBe('');
  expect(at()).toEqual({ x: 260, y: 324 });
});

test('a popup that opens again keeps no side from the last time', async () => {
  const place = placeHtml(`${SCROLLER}<div id="popup" popover="manual"></div>`);
  const popup = find(place, '#popup');
  const top = () => popup.getBoundingClientRect().y;
  async function show(side: Side, scrolled: number) {
    find(place, '#scroller').scrollTop = scrolled;
    popup.style.cssText = LOOKS;
    popup.showPopover();
    const placed = position(
      () => find(place, '#anchor'),
      popup,
      () => ({ side }),
    );
    onTestFinished(placed);
    // The browser remembers a side, and goes back to it, only as it draws.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return placed;
  }

  // Scrolled by 295, the anchor stands at y 5 with no room above, so the popup goes below, to 5 +
  // 20 + 4 = 29.
  const placed = await show('top', 295);
  expect(top()).toBe(29);
  placed();
  popup.hidePopover();
  await show('bottom', 0);
  await expect.poll(top).toBe(324);
});

test('its place is that of its full size, however it enters', () => {
  const { popup } = open(SCROLLER, 'transform: scale(0.5); transition: all 1s', { align: 'end' });
  // The transform halves what is seen of the popup, but its place is worked out from the full 100
  // by 50.
  expect([popup.style.left, popup.style.top]).toEqual(['260px', '324px']);
  expect(popup.style.getPropertyValue('--available-height')).toBe(`${innerHeight - 332}px`);
});

test.each(['zoom: 1.5', 'transform: scale(1.5)'])('it meets its anchor in "%s"', (around) => {
  const { place, popup, placed } = open(SCROLLER, 'transition: opacity 1ms');
  place.style.cssText = around;
  placed.place();
  const anchor = find(place, '#anchor').getBoundingClientRect();
  const { x, y } = popup.getBoundingClientRect();
  // Zoom reaches the popup and widens the gap to 6. A transform around it doesn't reach the top
  // layer, so there the gap stays 4.
  expect([x, y]).toEqual([anchor.x, anchor.bottom + 4 * popup.currentCSSZoom]);
});

test('a caret is followed though it tells nothing', async () => {
  let x = 40;
  const caret = { getBoundingClientRect: () => new DOMRect(x, 40, 1, 16) };
  const { at } = open('', '', {}, caret);
  expect(at()).toEqual({ x: 40, y: 60 });
  // No event tells of this change, so position has to find it by looking again.
  x = 90;
  await expect.poll(at).toEqual({ x: 90, y: 60 });
});

test('an arrow points at the anchor as long as it can', async () => {
  const { popup, placed, place } = open(SCROLLER, '', {
    align: 'center',
    arrow: () => find(document, '#popup').querySelector('i') ?? undefined,
  });
  popup.innerHTML = '<i style="width: 10px; height: 5px"></i>';
  placed.follow();
  const arrow = find(place, 'i');
  await expect.poll(() => arrow.style.left).toBe('45px');
  // The anchor's centre moves to -20 while the popup stops at 8, so the arrow is held 6 inside the
  // popup's edge.
  find(place, '#anchor').style.left = '-50px';
  await expect.poll(() => arrow.hasAttribute('data-arrow-clamped')).toBe(true);
  expect(arrow.style.left).toBe('6px');
});

test('nothing listens once the last popup is gone', () => {
  const left = countLeftovers();
  const { placed, place } = open(SCROLLER, '');
  expect(left().listeners).toBeGreaterThan(0);
  placed();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
  expect(find(place, '#anchor').style.getPropertyValue('anchor-name')).toBe('');
});
