/*
 * Puts real popups on a page as sheets, moves them by mouse, finger and keys, and checks where
 * they come to rest, what is reported and where the focus goes. A typical run calls useHand before
 * it mounts anything, opens the popup, waits in resting() for the sheet to lie still at the lower
 * edge, and only then pulls at a point measured from that sheet. Positions are read from the
 * document anew at each poll, since a sheet may be moving, growing or gone. Whatever a run changes
 * for the whole page is handed to onTestFinished, so that a failure doesn't carry it into the next
 * run.
 */
import type { CSSProperties, ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { Combobox, ComboboxContent, ComboboxInput } from '#weftkit/bindings/combobox.tsx';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import {
  Menu,
  MenuContent,
  MenuItem,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#weftkit/bindings/popover.tsx';
import { Select, SelectContent, SelectTrigger } from '#weftkit/bindings/select.tsx';
import { Slider, SliderControl, SliderThumb, SliderTrack } from '#weftkit/bindings/slider.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import {
  hold,
  type Point,
  type PointerOptions,
  press,
  pressKeys,
} from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * With border-box, a height given here is the whole height of the sheet, so one of 200 rests with
 * its top at innerHeight - 200. Heights beyond 80vh are cut off, so a fixed height in a check
 * needs a window tall enough for it.
 */
const BOX: CSSProperties = { boxSizing: 'border-box', background: 'white', maxHeight: '80vh' };
/**
 * At least 180 px, so that a pull by a third of the height is 60 px or more and can't be taken for
 * a tremble.
 */
const TALL: CSSProperties = { ...BOX, minHeight: 180 };
/**
 * The sheet itself is what scrolls here, which is why its own scrollTop tells where the list
 * stands.
 */
const LONG: CSSProperties = { ...BOX, overflowY: 'auto' };
const NAMES = Array.from({ length: 60 }, (_, index) => `Name ${index}`);

/** What moves the sheets: our rules for a mouse or a finger, or the browser where there's only touch. */
const HANDS = [
  { hand: 'a mouse', by: 'mouse', only: false },
  { hand: 'a finger', by: 'touch', only: false },
  { hand: 'a finger on a screen without a mouse', by: 'touch', only: true },
] as const;

/**
 * Speaks the DevTools protocol, so it needs a browser that offers it, such as Chromium. The
 * setting holds for the page and not for a single element.
 */
async function emulateTouch(enabled: boolean) {
  await cdp().send('Emulation.setTouchEmulationEnabled', { enabled, maxTouchPoints: 1 });
}

async function useHand({ only }: { readonly only: boolean }) {
  if (!only) return;
  await emulateTouch(true);
  // Registered only after the emulation is on, and run even if an expectation fails; otherwise
  // later runs with a mouse would still find a touch screen.
  onTestFinished(() => emulateTouch(false));
}

/**
 * A new array on each call, in document order, so it can be polled and its last entry is the sheet
 * that came last. An element that stays mounted drops out as soon as it loses the attribute.
 */
const sheets = () => [...document.querySelectorAll<HTMLElement>('[data-driver]')];
/**
 * NaN without a sheet makes each comparison false, so a poll for "less than" goes on waiting until
 * there is a sheet. Rounding keeps fractions of a pixel out of exact comparisons.
 */
const topOf = (sheet: Element | undefined) =>
  Math.round(sheet?.getBoundingClientRect().top ?? Number.NaN);

/** The uppermost sheet, once it rests at the lower edge. */
async function resting(count = 1) {
  // Looked up at each poll, as the element may be replaced in the meantime. The count comes first:
  // without a sheet, the two polls after it would have nothing to measure.
  const last = () => sheets().at(-1);
  await expect.poll(() => sheets().length).toBe(count);
  await expect.poll(() => last()?.getAnimations().filter(isTimed)).toEqual([]);
  // No running animation isn't enough: a sheet that hasn't started yet has none either, but its
  // lower edge isn't at the window's.
  await expect
    .poll(() => Math.round(last()?.getBoundingClientRect().bottom ?? 0))
    .toBe(innerHeight);
  return last() as HTMLElement;
}

/**
 * An animation tied to a scroll position doesn't end as time passes, so waiting for it could take
 * forever. Only those on the document's own clock count as movement.
 */
const isTimed = ({ timeline }: Animation) => timeline === document.timeline;

/** Pulls from a point and keeps still before the end, so that nothing is thrown. */
async function pull(from: Point, by: number, options: PointerOptions, seen?: () => void) {
  const held = await hold(from, options);
  // Five equal steps, as a pull of 60 gives five moves of 12, so that the sheet sees a drag under
  // way and not a single jump.
  for (let step = 0; step < 5; step++) await held.moveBy(0, by / 5);
  await new Promise((done) => setTimeout(done, 80));
  // A move by nothing after the pause adds a last position without any distance, so a speed taken
  // from the latest moves is close to zero.
  await held.moveBy(0, 0);
  // Runs while the sheet is still held: after the release it would already be on its way back.
  seen?.();
  await held.release();
}

/**
 * A point just inside the sheet's upper right corner: with the top at 600, y is 606. It's measured
 * once, so a sheet that has moved or grown needs a new one.
 */
const upperEdge = (sheet: HTMLElement): Point => ({ x: innerWidth - 6, y: topOf(sheet) + 6 });

/**
 * Each entry builds a closed popup and passes the presentation on to its root. Looking up a name
 * may yield undefined for the type checker, hence the optional calls.
 */
const popups: Record<string, (shown: { readonly presentation: string }) => ReactNode> = {
  menu: (shown) => (
    <Menu {...shown}>
      <MenuTrigger>Open</MenuTrigger>
      <MenuContent style={TALL}>
        <MenuItem style={{ height: 60 }}>Copy</MenuItem>
        <MenuSub>
          <MenuSubTrigger style={{ height: 60 }}>Share</MenuSubTrigger>
          <MenuSubContent>
            <MenuItem style={{ height: 60 }}>Mail</MenuItem>
          </MenuSubContent>
        </MenuSub>
      </MenuContent>
    </Menu>
  ),
  dialog: (shown) => (
    <Dialog {...shown}>
      <DialogTrigger>Open</DialogTrigger>
      <DialogBackdrop style={{ position: 'fixed', inset: 0, background: 'gray' }} />
      <DialogContent aria-label="Rename" style={TALL}>
        <p>Rename it</p>
        <DialogClose>Done</DialogClose>
      </DialogContent>
    </Dialog>
  ),
  popover: (shown) => (
    <Popover {...shown}>
      <PopoverTrigger>Open</PopoverTrigger>
      <PopoverContent style={TALL}>
        <p>Connected</p>
        <button type="button">Again</button>
      </PopoverContent>
    </Popover>
  ),
  select: (shown) => (
    <Select {...shown} items={['Name', 'Age', 'Size']}>
      <SelectTrigger aria-label="Sort by">Open</SelectTrigger>
      <SelectContent style={{ ...TALL, lineHeight: 3 }} />
    </Select>
  ),
  // The only one that opens from an input and not from a button, so whoever opens these by
  // selector has to look for both.
  combobox: (shown) => (
    <Combobox {...shown} items={['Ada', 'Ali', 'Ann']}>
      <ComboboxInput aria-label="Person" style={{ marginRight: 40 }} />
      <ComboboxContent style={{ ...TALL, lineHeight: 3 }} />
    </Combobox>
  ),
};

/**
 * Taken by position, so the order of HANDS matters here.
 */
const [mouse, finger, touchOnly] = HANDS;

// A selection and not all fifteen pairs: each kind of popup comes up at least once, and each hand
// too.
test.each([
  { popup: 'menu', ...mouse },
  { popup: 'menu', ...touchOnly },
  { popup: 'dialog', ...finger },
  { popup: 'dialog', ...touchOnly },
  { popup: 'popover', ...touchOnly },
  { popup: 'select', ...finger },
  { popup: 'combobox', ...touchOnly },
])('$hand springs a $popup back, and sends it away', async ({ popup, by, only }) => {
  await useHand({ only });
  const { container } = mount(popups[popup]?.({ presentation: 'sheet' }));
  await press(find(container, 'button, input'), { by });
  const sheet = await resting();
  const { width, height, top } = sheet.getBoundingClientRect();
  expect(width).toBe(innerWidth);

  // Filled in while the hand still holds the sheet, and checked only after the release.
  let pulled = 0;
  await pull(upperEdge(sheet), height / 3, { by }, () => {
    pulled = topOf(sheet) - top;
  });
  // Well below the distance pulled, since a hand may have to travel a little before the sheet goes
  // along.
  expect(pulled).toBeGreaterThan(10);
  await expect.poll(() => topOf(sheet)).toBe(Math.round(top));
  // The next pull must start from a sheet at rest; otherwise it would catch one that is still
  // springing back.
  await resting();
  await pull(upperEdge(sheet), height, { by });
  await expect.poll(sheets).toEqual([]);
});

test.each(HANDS)('$hand catches a sheet on its way', async ({ by, only }) => {
  await useHand({ only });
  const controller = createPopupController();
  mount(
    <Dialog presentation="sheet" controller={controller}>
      <DialogContent style={{ ...BOX, height: 400 }}>Text</DialogContent>
    </Dialog>,
  );
  controller.open();
  // More than 20 px have to show before the hold, which lands 5 px above the window's lower edge
  // and would otherwise miss the sheet.
  await expect.poll(() => topOf(sheets()[0])).toBeLessThan(innerHeight - 20);
  const held = await hold({ x: 600, y: innerHeight - 5 }, { by });
  const caught = topOf(sheets()[0]);
  // Long enough for a sheet that wasn't caught to travel much further than the 3 px allowed below.
  await new Promise((done) => setTimeout(done, 200));
  expect(Math.abs(topOf(sheets()[0]) - caught)).toBeLessThan(3);
  await held.release();
});

test.each(HANDS)('a sheet that $hand may not close comes back', async ({ by, only }) => {
  await useHand({ only });
  const refused: string[] = [];
  const controller = createPopupController();
  // Two ways to refuse: with `dismissible` the close is asked for and cancelled in onOpenChange,
  // without it only onDismissAttempt is told. Both add their reason to the same list.
  const show = (dismissible: boolean) => (
    <Dialog
      presentation="sheet"
      controller={controller}
      dismissible={dismissible}
      onDismissAttempt={({ reason }) => refused.push(reason)}
      onOpenChange={(open, details) => {
        // Opening is reported here too, and must be neither counted nor cancelled.
        if (open) return;
        refused.push(details.reason);
        details.cancel();
      }}
    >
      <DialogContent style={{ ...BOX, height: 200 }}>Text</DialogContent>
    </Dialog>
  );
  const { update } = mount(show(true));
  controller.open();
  const sheet = await resting();
  await pull(upperEdge(sheet), 195, { by });
  await expect.poll(() => refused).toEqual(['swipe']);
  await resting();

  // Changes while the sheet is open. Where the browser scrolls it, the next touch lays it out
  // again with its first snap point as the start; the scroll position then stays at 0 and the pull
  // counts as an attempt, being longer than 16 px.
  update(show(false));
  await pull(upperEdge(sheet), 195, { by });
  await expect.poll(() => refused).toEqual(['swipe', 'swipe']);
  await resting();
});

test.each(HANDS)('$hand scrolls a long list back before its sheet follows', async (hand) => {
  await useHand(hand);
  const { container } = mount(
    <Select presentation="sheet" items={NAMES} defaultValue="Name 59">
      <SelectTrigger aria-label="Person" />
      <SelectContent style={LONG} />
    </Select>,
  );
  await press(find(container, 'button'), hand);
  const sheet = await resting();
  const top = topOf(sheet);
  // The last name is selected, so opening has to scroll down to it. Setting scrollTop before that
  // has happened could be overwritten.
  await expect.poll(() => sheet.scrollTop).toBeGreaterThan(0);
  sheet.scrollTop = 60;
  const from = { x: 600, y: top + 40 };
  // 40 of the 60 px are used up, so the list still has room and the sheet must not move yet.
  await pull(from, 40, hand, () => expect(topOf(sheet)).toBe(top));
  expect(sheet.scrollTop).toBeLessThan(60);
  // More than the list has left, so it ends at 0. Even so the sheet has to stay open, and only the
  // next pull, which starts with the list at its top, may take it away.
  await pull(from, 300, hand);
  await expect.poll(() => sheet.scrollTop).toBe(0);
  await resting();
  await pull(from, 580, hand);
  await expect.poll(sheets).toEqual([]);
});

test.each(HANDS)('what is pressed in a sheet has $hand to itself', async (hand) => {
  await useHand(hand);
  const { by } = hand;
  const clicks = vi.fn();
  const controller = createPopupController();
  mount(
    <Popover presentation="sheet" controller={controller}>
      <PopoverContent style={{ ...BOX, height: 300 }}>
        <button type="button" onClick={clicks} style={{ height: 60 }}>
          Press
        </button>
        <input aria-label="Name" />
        <Slider defaultValue={50} style={{ width: 300 }}>
          <SliderControl style={{ display: 'block', height: 30, touchAction: 'none' }}>
            <SliderTrack style={{ display: 'block', height: 30 }}>
              <SliderThumb aria-label="Volume" style={{ width: 30, height: 30 }} />
            </SliderTrack>
          </SliderControl>
        </Slider>
        <p>Text</p>
      </PopoverContent>
    </Popover>,
  );
  controller.open();
  const sheet = await resting();
  const top = topOf(sheet);
  // Measured at each call, and in the middle, so that the press hits the element itself.
  const middleOf = (selector: string) => {
    const { x, y, width, height } = find(sheet, selector).getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  };
  const still = () => expect(topOf(sheet)).toBe(top);
  // A finger on a button may still mean the sheet; where the browser scrolls, also one on a field.
  const held = by === 'mouse' ? ['button', 'input', '[role=slider]'] : ['[role=slider]'];
  // An input keeps its presses from any drag that asks mayDrag, while a button and a slider are
  // refused only to a mouse, by isDragSurface.
  for (const selector of held) await pull(middleOf(selector), 60, { by }, still);
  await press(find(sheet, 'button'), { by });
  expect(clicks).toHaveBeenCalledTimes(1);

  // Counts clicks anywhere on the page from here on. The pull that starts on the text must not end
  // in one, so the total stays at 1.
  document.addEventListener('click', clicks);
  onTestFinished(() => document.removeEventListener('click', clicks));
  await pull(middleOf('p'), 60, { by }, () => expect(topOf(sheet)).toBeGreaterThan(top));
  await resting();
  expect(clicks).toHaveBeenCalledTimes(1);
});

test('by keys, the upper sheet closes first, and the page behind is out of reach', async () => {
  const { container } = mount(
    <>
      <button type="button" id="behind" />
      <Dialog presentation="sheet">
        <DialogTrigger id="trigger">Open</DialogTrigger>
        <DialogContent style={{ ...BOX, height: 300 }}>
          <Select presentation="sheet" items={NAMES.slice(0, 4)}>
            <SelectTrigger id="select" aria-label="Person" />
            <SelectContent style={BOX} />
          </Select>
          <DialogClose id="close">Done</DialogClose>
        </DialogContent>
      </Dialog>
    </>,
  );
  const id = () => focused()?.id;
  find(container, '#trigger').focus();
  await pressKeys('Enter');
  await expect.poll(id).toBe('select');
  const below = await resting();
  // Polled, since it may be set only after the sheet has come to rest. `closest` finds it on the
  // button or on anything around it.
  await expect.poll(() => find(container, '#behind').closest('[inert]')).not.toBeNull();
  const around: (string | undefined)[] = [];
  for (let press = 0; press < 3; press++) {
    await pressKeys('Tab');
    around.push(id());
  }
  // Starting from the select, three steps go to the close button, around to the select and to the
  // close button again, without reaching the button behind or the browser.
  expect(around).toEqual(['close', 'select', 'close']);

  await pressKeys('Shift+Tab', 'Enter');
  const above = await resting(2);
  expect(above.contains(focused() ?? null)).toBe(true);
  // Tells the lower sheet how many lie above it: 1 here, and 0 again once the upper one has
  // closed.
  expect(getComputedStyle(below).getPropertyValue('--drawer-stack')).toBe('1');
  await pressKeys('Escape');
  await expect.poll(sheets).toEqual([below]);
  expect(id()).toBe('select');
  expect(getComputedStyle(below).getPropertyValue('--drawer-stack')).toBe('0');
  await pressKeys('Escape');
  await expect.poll(sheets).toEqual([]);
  expect(id()).toBe('trigger');
});

test('keys scroll no sheet away where the browser moves it', async () => {
  await useHand(touchOnly);
  const { container } = mount(popups.dialog?.({ presentation: 'sheet' }));
  await press(find(container, 'button'), { by: 'touch' });
  const sheet = await resting();
  const top = topOf(sheet);
  // Each of these scrolls upwards, which for a sheet that lies in a scrolling host would mean
  // towards closed.
  await pressKeys('ArrowUp', 'PageUp', 'Home', 'Shift+Space');
  // Scrolling by keys takes a moment, so a check made at once would pass even if the sheet were
  // about to leave.
  await new Promise((done) => setTimeout(done, 300));
  expect([sheets(), topOf(sheet)]).toEqual([[sheet], top]);
});

test('a submenu takes the place of the items around its own', async () => {
  const { container } = mount(popups.menu?.({ presentation: 'sheet' }));
  await press(find(container, 'button'));
  const sheet = await resting();
  // Hidden items may remain in the document, so only those that can be seen count.
  const shown = () =>
    [...sheet.querySelectorAll('[role=menuitem]')]
      .filter((item) => item.checkVisibility())
      .map((item) => item.firstChild?.textContent);
  const share = find(sheet, '[aria-haspopup]');
  await press(share);
  await expect.poll(shown).toEqual(['Share', 'Mail']);
  await press(share);
  await expect.poll(shown).toEqual(['Copy', 'Share']);
  await resting();
});

test.each([{ only: false }, { only: true }])(
  'a sheet ends where it belongs, whatever comes between (touch only: $only)',
  async (hand) => {
    await useHand(hand);
    const controller = createPopupController();
    const show = (height: number) => (
      <Dialog presentation="sheet" controller={controller}>
        <DialogContent style={BOX}>
          <div style={{ height }}>Text</div>
        </DialogContent>
      </Dialog>
    );
    const { update, unmount } = mount(show(200));
    // Returns a function for polling: true once more than `limit` px of the sheet show, false
    // while there is none.
    const isUnder = (limit: number) => () => topOf(sheets()[0]) < innerHeight - limit;

    controller.open();
    await expect.poll(isUnder(20)).toBe(true);
    controller.close();
    await expect.poll(sheets).toEqual([]);

    controller.open();
    await resting();
    controller.close();
    // Waits until at most 190 of the 200 px show, so that the reopening meets a sheet on its way
    // out. The new height then arrives while it turns round.
    await expect.poll(isUnder(190)).toBe(false);
    controller.open();
    update(show(300));
    const sheet = await resting();
    expect(sheet.offsetHeight).toBe(300);

    // The content grows while the finger is down. A sheet under a finger isn't laid out again
    // until the finger has lifted, so the new height has to be caught up on after the release.
    await pull(upperEdge(sheet), 60, { by: 'touch' }, () => update(show(400)));
    await resting();
    expect(topOf(sheet)).toBe(innerHeight - 400);

    const last = await hold(upperEdge(sheet), { by: 'touch' });
    await last.moveBy(0, 60);
    // The sheet goes while a finger still holds it; the release that follows must neither fail nor
    // bring it back.
    unmount();
    await last.release();
    expect(sheets()).toEqual([]);
    await expect.poll(() => document.querySelector('[inert]')).toBeNull();
  },
);

test.each([{ only: false }, { only: true }])(
  'a hundred openings leave nothing behind (touch only: $only)',
  async (hand) => {
    await useHand(hand);
    const controller = createPopupController();
    const { container } = mount(
      <Dialog presentation="sheet" controller={controller}>
        <DialogBackdrop />
        <DialogContent keepMounted style={BOX}>
          <div style={{ height: 100 }}>Text</div>
        </DialogContent>
      </Dialog>,
    );
    // Openings 0, 25, 50 and 75 come to rest first. The short polling interval lets the others be
    // closed soon after the sheet appears.
    const openOnce = async (opening = 0) => {
      controller.open();
      await expect.poll(() => sheets().length, { interval: 1 }).toBe(1);
      // Most close while they open.
      if (opening % 25 === 0) await resting();
      controller.close();
      await expect.poll(() => sheets().length, { interval: 1 }).toBe(0);
    };
    // One full round before the counting starts, so that what is set up once and kept isn't taken
    // for something left behind.
    await openOnce();
    const styles = () =>
      [...container.querySelectorAll<HTMLElement>('*')]
        .map(({ style }) => style.cssText)
        .join('\n');
    const left = countLeftovers();
    for (let opening = 0; opening < 100; opening++) await openOnce(opening);
    await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
    await expect.poll(() => document.getAnimations()).toEqual([]);
    // The content stays mounted, so inline styles that weren't taken back would still be on it.
    expect(styles()).not.toMatch(/translate|drawer|sheet|will-change|opacity|inset/);
  },
);

test('for who wants no motion, a sheet comes and goes where it stands', async () => {
  const wish = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-reduced-motion', value }],
    });
  await wish('reduce');
  onTestFinished(async () => void (await wish('')));
  const controller = createPopupController();
  mount(
    <Dialog presentation="sheet" controller={controller}>
      <DialogContent style={{ ...BOX, height: 200 }}>Text</DialogContent>
    </Dialog>,
  );
  const seen = new Set<number>();
  // Polling does the sampling: each call notes where an animated sheet stands and returns the
  // number of sheets for the poll to check.
  const watch = () => {
    const [sheet] = sheets();
    if (sheet?.getAnimations().length) seen.add(topOf(sheet));
    return sheets().length;
  };
  controller.open();
  await expect.poll(watch, { interval: 1 }).toBe(1);
  await resting();
  controller.close();
  await expect.poll(watch, { interval: 1 }).toBe(0);
  // A single place, the open one. A slide would have added others, and an empty list would mean
  // that no animation was seen at all.
  expect([...seen]).toEqual([innerHeight - 200]);
});

test('a sheet stays when its content arrives under a finger that has hardly moved', async () => {
  const onOpenChange = vi.fn();
  const sheet = (height: number) => (
    <Dialog defaultOpen presentation="sheet" onOpenChange={onOpenChange}>
      <DialogContent aria-label="Loading" style={{ ...BOX, height }} />
    </Dialog>
  );
  const { update } = mount(sheet(150));
  const shown = await resting();
  const finger = await hold(upperEdge(shown), { by: 'touch' });
  await finger.moveBy(0, 15);
  await finger.moveBy(0, 15);
  // After 30 px of pulling, 120 of the 150 px show. Against the new height of 500 that is less
  // than a quarter, but it must not count as a swipe that closes.
  update(sheet(500));
  await new Promise((done) => setTimeout(done, 80));
  await finger.moveBy(0, 0);
  await finger.release();
  await expect.poll(() => topOf(shown)).toBe(innerHeight - 500);
  // The sheet is open from the start, so not even an opening is reported.
  expect(onOpenChange).not.toHaveBeenCalled();
});
