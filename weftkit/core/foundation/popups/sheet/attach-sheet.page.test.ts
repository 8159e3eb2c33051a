/*
 * Runs sheets in a real page and checks them by layout, inline styles, focus and running
 * animations. `createSheet` places a host with a sheet in it, attaches the sheet and has it
 * destroyed when the test ends. Most tests begin with `open(false)`, which puts the sheet in place
 * at once, then move it by a drag, touch events or calls. What takes time is polled for, so no
 * test counts on a fixed duration.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { attachSheet } from '#weftkit/core/foundation/popups/sheet/sheet.ts';
import { drag } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

type Options = Partial<Parameters<typeof attachSheet>[1]>;

function createSheet(options: Options, { size = 'width: 300px; height: 300px', dir = 'ltr' } = {}) {
  const place = placeHtml(
    `<main dir="${dir}"><div id="sheet" style="background: white; ${size}">Text</div></main>`,
  );
  const host = find(place, 'main');
  const element = find(place, '#sheet');
  const sheet = attachSheet(element, { host, ...options });
  // Runs also after a test that destroyed its sheet itself, so `destroy` has to bear a second
  // call.
  onTestFinished(sheet.destroy);
  return { sheet, element, host };
}

// `x` and `y` are the pull toward the sheet's edge. From right to left, `start` is the right side,
// hence the positive `x`.
test.each([
  { side: 'top', x: 0, y: -250 },
  { side: 'bottom', x: 0, y: 250 },
  { side: 'left', x: -250, y: 0 },
  { side: 'right', x: 250, y: 0 },
  { side: 'start', dir: 'rtl', x: 250, y: 0 },
  { side: 'end', dir: 'rtl', x: -250, y: 0 },
] as const)(
  'a sheet stands at the $side and is pulled out there',
  async ({ side, x, y, ...at }) => {
    let dismissed = false;
    const { sheet, element } = createSheet(
      {
        side: () => side,
        onDismiss() {
          dismissed = true;
        },
      },
      at,
    );
    sheet.open(false);
    const { left, top, right, bottom } = element.getBoundingClientRect();
    // Only the edge that the sheet stands at is measured. The other entries are `false`, which
    // `Number` turns into 0.
    const gaps = [
      y < 0 && top,
      y > 0 && innerHeight - bottom,
      x < 0 && left,
      x > 0 && innerWidth - right,
    ];
    expect(gaps.map(Number)).toEqual([0, 0, 0, 0]);
    // From its far edge, or the pointer would leave the window on its way.
    const from = {
      x: (left + right) / 2 - Math.sign(x) * 140,
      y: (top + bottom) / 2 - Math.sign(y) * 140,
    };
    // At the bottom, a sheet 300 pixels high is taken 290 above the window's edge (150 to its
    // middle and 140 more) and let go 40 above it, still inside the window.
    await drag(from, { x: from.x + x, y: from.y + y });
    expect([dismissed, sheet.target()]).toEqual([true, null]);
  },
);

test('what goes along with a sheet is where the sheet is, and as before without it', async () => {
  const page = placeHtml(`
    <meta name="theme-color" content="#336699">
    <meta name="theme-color" content="oklch(0.5 0.1 200)">
    <aside style="opacity: 1;"></aside><div id="backdrop"></div>`);
  const outlet = find(page, 'aside');
  const backdrop = find(page, '#backdrop');
  const colors = () => [...page.querySelectorAll('meta')].map(({ content }) => content);
  const before = page.innerHTML;
  const { sheet, element, host } = createSheet(
    {
      snapPoints: () => [200, 400, 600],
      modalAbove: () => 200,
      backdrop: () => backdrop,
      outlets: () => [{ el: outlet, keyframes: { borderRadius: ['0px', '20px'] } }],
      themeColor: () => true,
    },
    { size: 'width: 300px; height: 600px' },
  );
  const seen = () => [
    backdrop.style.opacity,
    element.style.getPropertyValue('--drawer-progress'),
    outlet.style.borderRadius,
    colors()[0],
  ];
  sheet.open(false);
  // 200 of 600 pixels show, so progress is 0.3333. The page isn't dimmed yet, as `modalAbove` is
  // 200 as well, and the outlet keeps its first keyframe.
  expect(seen()).toEqual(['0', '0.3333', '0px', '#336699']);
  expect([200, 400].map(sheet.isInteractiveAt)).toEqual([true, false]);

  sheet.snapTo(600, 'imperative');
  await expect.poll(() => element.getAnimations()).toEqual([]);
  // Fully dimmed, each channel of the color falls to four fifths: 51, 102 and 153 become 41, 82
  // and 122. The `oklch` color stays as it was.
  expect(seen()).toEqual(['1', '1', '20px', 'rgb(41 82 122)']);
  expect(colors()[1]).toBe('oklch(0.5 0.1 200)');
  sheet.destroy();
  // Removing the last inline property can leave an empty `style` attribute behind, which doesn't
  // count as a difference.
  expect(page.innerHTML.replaceAll(' style=""', '')).toBe(before);
  expect([host.style.cssText, element.dataset.driver]).toEqual(['', undefined]);
});

test.each([
  { driver: 'pointer', motion: 'auto' },
  { driver: 'pointer', motion: 'none' },
  { driver: 'scroll-snap', motion: 'none' },
])(
  'a sheet turns back from where it shows: $driver, motion $motion',
  async ({ driver, motion }) => {
    const { sheet, element } = createSheet(
      { driver: () => driver, snapPoints: () => [100, 300], snapPoint: () => 300 },
      { size: `width: 300px; height: 300px; --sheet-motion: ${motion}` },
    );
    sheet.open(true);
    // Its motion begins with the second picture.
    for (let count = 0; count < 2; count++) await new Promise(requestAnimationFrame);
    const now = Number(document.timeline.currentTime);
    // On a busy machine it may be over already, and only what follows the scrolling is left.
    const opening = element.getAnimations().find(({ timeline }) => timeline === document.timeline);
    // Puts the motion 80 milliseconds past its start, however long the frames before took.
    if (opening) opening.startTime = now - 80;
    const { top } = element.getBoundingClientRect();
    expect(top).toBeLessThan(innerHeight - 50);

    // The sheet has to reckon its place for the same moment at which `top` was measured; time
    // passing in between would look like a jump.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
    sheet.snapTo(100, 'imperative');
    clock.mockRestore();
    expect(Math.abs(element.getBoundingClientRect().top - top)).toBeLessThan(2);
  },
);

test('a sheet comes to where it was sent, though the browser goes on to where a finger threw it', async () => {
  const { sheet, element, host } = createSheet({
    driver: () => 'scroll-snap',
    snapPoints: () => [100, 300],
  });
  sheet.open(false);
  sheet.snapTo(300, 'imperative');
  host.scrollTop = 0;
  // Animations that follow a scroll position have another timeline and don't end by themselves, so
  // they're left out.
  const isMoving = () =>
    element.getAnimations().some(({ timeline }) => timeline === document.timeline);
  await expect.poll(isMoving).toBe(false);
  // Left at 100, the sheet would reach 200 pixels below the window.
  expect(element.getBoundingClientRect().bottom).toBe(innerHeight);
});

test('a sheet that grew under a finger shows whole, also when it was on its way by then', async () => {
  const { sheet, element } = createSheet({ driver: () => 'scroll-snap' });
  const touch = (type: string, ...touches: Touch[]) =>
    element.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }));
  sheet.open(false);
  touch('touchstart', new Touch({ identifier: 1, target: element }));
  element.style.height = '400px';
  // The new size has to be noticed while the finger is still down, or the case under test wouldn't
  // arise.
  await expect.poll(() => sheet.snapPoints()[0]?.extent).toBe(400);
  sheet.nudge();
  touch('touchend');
  await expect.poll(() => element.getBoundingClientRect().bottom).toBe(innerHeight);
});

test('on iOS, a field that is touched takes the focus without moving the page', () => {
  // Set before the sheet is attached, so that it also holds for what is read while attaching.
  const platform = vi.spyOn(navigator, 'platform', 'get').mockReturnValue('iPhone');
  onTestFinished(() => platform.mockRestore());
  const { sheet, element } = createSheet({});
  element.innerHTML = '<input id="name"><input type="checkbox" id="all">';
  sheet.open(false);
  const touch = (selector: string) => {
    // Without `cancelable`, `defaultPrevented` would stay false whatever the sheet does.
    const end = new TouchEvent('touchend', { bubbles: true, cancelable: true });
    find(element, selector).dispatchEvent(end);
    return [end.defaultPrevented, document.activeElement?.id];
  };
  expect(touch('#name')).toEqual([true, 'name']);
  // The browser presses what isn't written in, and places the caret in what has the focus.
  expect(touch('#all')).toEqual([false, 'name']);
  expect(touch('#name')).toEqual([false, 'name']);
});
