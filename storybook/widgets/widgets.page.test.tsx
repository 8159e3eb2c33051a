/** What holds for every widget on the page, so that a new one is tested by joining it. */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { MotionOnWish } from '#storybook/src/components/app/motion-on-wish.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { Dialog, DialogContent } from '#storybook/src/components/ui/dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import { allExamples } from '#storybook/widgets/example.ts';
import { showExample } from '#storybook/widgets/show-example.tsx';
import { cutTexts } from '#weftkit/testing/cut-texts.ts';
import { settled } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const root = document.documentElement;

// The style sits on the document's root, which outlives what a test mounts, so the next test would
// inherit its theme.
afterEach(() => {
  root.style.colorScheme = '';
});

// Notes how each element looks without focus, then walks through the example with Tab and
// compares. An element passes if its own look, its `::after`, its parent or its first child has
// changed.
test.each(allExamples)('%s shows where the focus is', async (_name, Example) => {
  const { container } = showExample(Example);
  const look = (element: Element | null, part?: string) => {
    if (!element) return '';
    const { outline, boxShadow, backgroundColor, opacity } = getComputedStyle(element, part);
    return [outline, boxShadow, backgroundColor, opacity].join();
  };
  /** Also what is around it or in it may light up. */
  const looks = (element: Element) =>
    [
      look(element),
      look(element, '::after'),
      look(element.parentElement),
      look(element.firstElementChild),
    ].join();
  // What takes the focus by itself would look the same later.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  // Looks noted in the middle of a transition would differ later even without a focus ring, and a
  // missing one would go unnoticed.
  await settled();
  // An element that appears only during the walk has no entry here, so its look never equals the
  // noted one and it isn't reported.
  const seen = new Map<Element, string>();
  for (const element of container.querySelectorAll('*')) seen.set(element, looks(element));
  const unseen: string[] = [];
  const cut: string[] = [];
  // Ends as soon as the focus leaves the example. The bound stops a widget that keeps the focus to
  // itself from looping forever.
  for (let count = 0; count < 60; count++) {
    await pressKeys('Tab');
    const focused = document.activeElement;
    if (!focused || !container.contains(focused)) break;
    await settled();
    if (looks(focused) === seen.get(focused)) unseen.push(focused.outerHTML.slice(0, 200));
    if (isRingCut(focused)) cut.push(focused.outerHTML.slice(0, 200));
  }
  // Compared together, so that one failure names the elements of both kinds.
  expect({ unseen, cut }).toEqual({ unseen: [], cut: [] });
});

/** Whether something around it cuts it off or scrolls. */
function isCutOff({ parentElement }: Element): boolean {
  // The search ends at `main`, whose own overflow isn't asked: what reaches beyond it is what the
  // width test looks for.
  if (!parentElement || parentElement.tagName === 'MAIN') return false;
  return getComputedStyle(parentElement).overflowX !== 'visible' || isCutOff(parentElement);
}

/** Whether something around an element cuts its focus ring off. */
function isRingCut(element: Element) {
  const { outlineStyle, outlineWidth, outlineOffset } = getComputedStyle(element);
  if (outlineStyle === 'none') return false;
  // How far the ring goes beyond the box: a 2px outline with a 2px offset reaches 4px.
  const reach = Number.parseFloat(outlineWidth) + Number.parseFloat(outlineOffset);
  const box = element.getBoundingClientRect();
  // Goes through all ancestors, since a distant one may cut what the nearest lets through. Only
  // the left and right sides are compared.
  for (let around = element.parentElement; around; around = around.parentElement) {
    const { overflowX, overflowClipMargin } = getComputedStyle(around);
    if (overflowX === 'visible') continue;
    // Only `clip` lets something show beyond the edge, by its margin; the other values cut right
    // at it.
    const spare = overflowX === 'clip' ? Number.parseFloat(overflowClipMargin) : 0;
    const edge = around.getBoundingClientRect();
    // Half a pixel is forgiven for rounding. With a box at 10, a reach of 4 and an edge at 8 the
    // ring starts at 6, which is less than 7.5, so it is cut.
    const left = box.left - reach < edge.left - spare - 0.5;
    const right = box.right + reach > edge.right + spare + 0.5;
    if (around.tagName !== 'HTML' && around.tagName !== 'BODY' && (left || right)) return true;
  }
  return false;
}

/**
 * Without a space or hyphen it offers no place to break, so only the styles can keep it inside.
 */
const WORD = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunte';

test.each(allExamples)('%s keeps its width with words that have no end', (_name, Example) => {
  const { container } = showExample(Example);
  const main = container.firstElementChild;
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  // Changes the text in place, so the walker keeps its position. Three letters in a row make a
  // word: "Save" is replaced, "12:30" and "OK" stay.
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // Nobody writes times by hand.
    if (/\p{L}{3}/u.test(text.data) && !text.parentElement?.closest('time')) text.data = WORD;
  }
  const edge = main?.getBoundingClientRect().right ?? 0;
  // A pixel is forgiven: with the edge at 384, an element ending at 384.8 passes and one at 385.5
  // counts. What an ancestor cuts off or scrolls can't widen the page and is left out.
  const wide = [...container.querySelectorAll('main *')].filter(
    (element) => element.getBoundingClientRect().right > edge + 1 && !isCutOff(element),
  );
  expect(wide.map(({ outerHTML }) => outerHTML.slice(0, 160))).toEqual([]);
});

test.each([480, 1400])('at %i px every word shows, also in the dialogs', async (width) => {
  const before = { width: innerWidth, height: innerHeight };
  // The viewport stays changed after a test, so its size is put back even when this one fails.
  onTestFinished(() => page.viewport(before.width, before.height));
  await page.viewport(width, 900);
  const cut: string[] = [];
  for (const [name, Example] of allExamples) {
    // Mounted without `showExample`, whose fixed width would hide the difference between the two
    // viewports.
    const { container, unmount } = mount(
      <main className="bg-background px-4 text-foreground">
        <MotionOnWish>
          <Example />
        </MotionOnWish>
      </main>,
    );
    // An example that is nothing but one button is taken for the opener of something, and pressed
    // so that its words are examined too.
    const opener = container.querySelector('main > button:only-child');
    if (opener) {
      await press(opener);
      await settled();
    }
    cut.push(...cutTexts(container).map((words) => `${name}: ${words}`));
    // Each example goes before the next one comes, so an open dialog can't lie over it.
    unmount();
  }
  expect(cut).toEqual([]);
});

test('a dialog, a menu in it and a notice change their theme together', async () => {
  // Starts from a set theme, so the result doesn't depend on what the system prefers.
  root.style.colorScheme = 'light';
  mount(
    <>
      <Dialog defaultOpen>
        <DialogContent aria-label="Channel">
          <DropdownMenu defaultOpen>
            <DropdownMenuTrigger>More</DropdownMenuTrigger>
            <DropdownMenuContent>
              <DropdownMenuItem>Pins</DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        </DialogContent>
      </Dialog>
      <Toaster />
    </>,
  );
  toast('Saved');
  const floating = '[data-slot="dialog-content"], [data-slot="menu-content"], .toaster-toast';
  // Reads the page anew at each call, so the same question serves before and after the change.
  const grounds = () =>
    [...document.querySelectorAll(floating)].map(
      (element) => getComputedStyle(element).backgroundColor,
    );
  // Notices of other tests may still be there.
  await expect.poll(() => grounds().length).toBeGreaterThanOrEqual(3);
  const [light] = grounds();
  // A set drops duplicates, so it equals a set of one only if all the grounds have the same
  // colour.
  expect(new Set(grounds())).toEqual(new Set([light]));

  root.style.colorScheme = 'dark';
  const [dark] = grounds();
  // Without this, grounds that ignore the theme would pass, being equal among themselves. They are
  // read at once, without polling, so a ground that is still fading fails as well.
  expect(dark).not.toBe(light);
  expect(new Set(grounds())).toEqual(new Set([dark]));
});

test('where the system gives the colours, edges and what is chosen still show', async () => {
  const force = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  // The emulation belongs to the browser's page and not to the mounted elements, so it is taken
  // back even after a failure.
  onTestFinished(async () => void (await force('')));
  const { container } = mount(
    <>
      <Input aria-label="Name" />
      <Button variant="outline">Save</Button>
      <Checkbox aria-label="Off" />
      <Checkbox aria-label="On" defaultChecked />
      <Switch aria-label="Off" />
      <Switch aria-label="On" defaultChecked />
    </>,
  );
  const edgeless = () =>
    [...container.querySelectorAll('button, [data-slot="input"]')].filter(
      (control) => getComputedStyle(control).outlineStyle !== 'solid',
    );
  // Shows that some controls lack an outline at first; otherwise the empty list below would prove
  // nothing about forced colours.
  expect(edgeless()).not.toEqual([]);
  await force('active');
  await expect.poll(edgeless).toEqual([]);
  for (const role of ['checkbox', 'switch']) {
    // Relies on the order above, where the one that is off comes first for each role.
    const [off, on] = [...container.querySelectorAll(`[role="${role}"]`)].map(
      (control) => getComputedStyle(control).backgroundColor,
    );
    expect(on).not.toBe(off);
  }
});
