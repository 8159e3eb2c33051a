/*
 * Tries the toast region in a browser, for the most part on a held clock. `mountRegion` gives a
 * test its own toaster and region next to an input; the test then calls the toaster, moves time
 * with `wait` and polls with `soon` until the page has followed. `titles` reads the toasts that
 * are on the page, while `toaster.toasts()` reads the toaster's own list, which also holds those
 * beyond `maxVisible`. The timing tests count on a toast lasting 5000 ms unless it is given a
 * duration.
 */
import { renderToString } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { Dialog, DialogContent, DialogTitle } from '#weftkit/bindings/dialog.tsx';
import {
  type RegionProps,
  Toast,
  ToastRegion,
  ToastTitle,
} from '#weftkit/bindings/toast-parts.tsx';
import { createToaster } from '#weftkit/core/components/toast/toaster.ts';
import { drag, hold, hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/** At the top, since the mouse of the tests rests in the other corner. */
function mountRegion(props: RegionProps = {}) {
  const toaster = createToaster();
  const { container, ...mounted } = mount(
    <>
      <input aria-label="Message" />
      <ToastRegion toaster={toaster} side="top" {...props} />
    </>,
  );
  const region = find(container, 'section');
  // Takes the whole text of each toast in document order, so a button's label runs into the title:
  // Sent with an Undo button reads "SentUndo".
  const titles = () => [...region.querySelectorAll('li')].map((toast) => toast.textContent);
  return { ...mounted, container, toaster, region, titles };
}

test('toasts above a modal dialog are read, reached and pressed, and wait meanwhile', async () => {
  const { wait, soon } = holdTime();
  const { container, toaster, region, titles } = mountRegion();
  const said = hearAnnouncements();
  mount(
    <Dialog defaultOpen>
      <DialogContent>
        <DialogTitle>Rename</DialogTitle>
        <input aria-label="Name" />
      </DialogContent>
    </Dialog>,
  );
  const name = find(document.body, '[aria-label=Name]');
  // The dialog must have made the page inert before the toasts come. It's the input itself that is
  // matched, not an element around it, as an inert parent would take the region with it.
  await soon(() => container.querySelector('input[inert]')).not.toBeNull();
  const undone: string[] = [];
  for (const title of ['Sent', 'Moved']) {
    toaster(title, { action: { label: 'Undo', onAction: ({ source }) => undone.push(source) } });
  }
  await soon(titles).toEqual(['MovedUndo', 'SentUndo']);
  expect(await heard(region)).toMatchObject({ role: 'region', name: 'Notifications' });
  wait(100);
  wait(100);
  // Both toasts are spoken in one announcement, the newest first.
  await soon(() => said).toEqual(['Moved. Sent']);

  await pressKeys('F6');
  expect(await heard(focused() ?? region)).toMatchObject({ role: 'listitem', name: 'Moved' });
  // Far longer than a toast lasts if left alone. Both are still there for the next keys, which
  // shows that focus inside the region stops the time.
  wait(60_000);
  await pressKeys('Tab', 'Enter');
  await soon(titles).toEqual(['SentUndo']);
  await press(find(region, 'button'));
  await soon(titles).toEqual([]);
  expect(undone).toEqual(['keyboard', 'mouse']);
  // With the last toast gone, the focus is in the dialog again and not lost to the body.
  expect(focused()).toBe(name);
});

test('a toast waits while the pointer is on it, then closes in the time it had left', async () => {
  const { wait, soon } = holdTime();
  const { toaster, region, titles } = mountRegion();
  toaster('Saved');
  await soon(titles).toEqual(['Saved']);
  wait(3000);
  await hover(find(region, 'li'));
  // The region has to notice the pointer before the clock moves on, or the next ten seconds would
  // close the toast.
  await soon(() => region.hasAttribute('data-expanded')).toBe(true);
  wait(10_000);
  await hover({ x: 1, y: 1 });
  await soon(() => region.hasAttribute('data-expanded')).toBe(false);
  // Of 5000 ms, 3000 were used before the pointer came and the 10 000 under it don't count. So
  // 1999 more leave the toast open, and one further millisecond closes it.
  wait(1999);
  expect(toaster.toasts()).toHaveLength(1);
  wait(1);
  await soon(titles).toEqual([]);
});

test('the newest are shown and spoken, errors first; an older one comes back with its time', async () => {
  const { wait, soon } = holdTime();
  const { toaster, region, titles } = mountRegion({ maxVisible: 2 });
  const said = hearAnnouncements();
  toaster('One');
  wait(1000);
  await soon(() => said).toEqual(['One']);
  const two = toaster('Two');
  // The long duration keeps this one open to the end, so that only One can run out in the last
  // steps.
  const three = toaster.error('Three', { duration: 60_000 });
  await soon(titles).toEqual(['Three', 'Two']);
  wait(100);
  wait(100);
  // Three is an error and goes before Two, though Two was added first. One isn't repeated.
  await soon(() => said).toEqual(['One', 'Three', 'Two']);
  // The region's stack height is expected to be the plain sum of the heights of the toasts shown,
  // with no gaps added.
  const heights = [...region.querySelectorAll('li')].map((toast) => toast.offsetHeight);
  expect(region.style.getPropertyValue('--toast-stack-height')).toBe(
    `${heights.reduce((sum, height) => sum + height)}px`,
  );

  toaster.dismiss(two);
  await soon(titles).toEqual(['Three', 'One']);
  wait(3999);
  expect(toaster.toasts()).toHaveLength(2);
  // One had used 1000 ms before the newer two pushed it out. The 200 ms that passed meanwhile
  // don't count, so it closes 4000 ms after its return: 3999 and this one.
  wait(1);
  expect(toaster.toasts().map(({ id }) => id)).toEqual([three]);
});

test('the focus goes on from toast to toast, and back by the shortcut or by Tab', async () => {
  const { soon } = holdTime();
  const { container, toaster, titles } = mountRegion();
  const input = find(container, 'input');
  input.focus();
  // With no toast to go to, the shortcut leaves the focus where it is.
  await pressKeys('F6');
  expect(focused()).toBe(input);

  for (const title of ['One', 'Two', 'Three']) toaster(title, { dismissible: title !== 'One' });
  await soon(titles).toEqual(['Three', 'Two', 'One']);
  // F6 lands on Three, the newest, and Tab goes on to Two. Escape closes Two, and the focus moves
  // on to One instead of being lost.
  await pressKeys('F6', 'Tab', 'Escape');
  expect(focused()?.textContent).toBe('One');
  // One isn't dismissible, so Escape leaves it open, as the titles then show.
  await pressKeys('Escape');
  await soon(titles).toEqual(['Three', 'One']);
  // One is the last toast, so Tab leads out of the region, back to the input that had the focus
  // before F6.
  await pressKeys('Tab');
  expect(focused()).toBe(input);
  await pressKeys('F6');
  expect(focused()?.textContent).toBe('Three');
  await pressKeys('F6');
  expect(focused()).toBe(input);
});

test('where nothing had the focus, the shortcut and Tab lead out of the toasts all the same', async () => {
  const { soon } = holdTime();
  const { toaster, titles } = mountRegion();
  toaster('Saved');
  await soon(titles).toEqual(['Saved']);
  for (const way of ['F6', 'Tab']) {
    await pressKeys('F6');
    expect(focused()?.textContent).toBe('Saved');
    await pressKeys(way);
    // There is no earlier place to return to here, so it's only checked that the focus has left
    // the toast.
    expect(focused()?.textContent).not.toBe('Saved');
  }
});

test('a press that takes its time keeps its toast, and a failure can be tried again', async () => {
  const { wait, soon } = holdTime();
  const { toaster, region, titles } = mountRegion();
  const said = hearAnnouncements();
  // Each try leaves its promise here, so that the test decides when it ends and whether it fails.
  const tries: PromiseWithResolvers<void>[] = [];
  const onAction = () => {
    const next = Promise.withResolvers<void>();
    tries.push(next);
    return next.promise;
  };
  toaster('Not sent', { action: { label: 'Retry', href: '#retry', onAction } });
  await soon(titles).toEqual(['Not sentRetry']);
  wait(100);
  wait(100);
  await soon(() => said).toEqual(['Not sent']);
  const link = find(region, 'a');
  await press(link);
  // The second press comes while the first try is pending and must not start another, so `tries`
  // still has one entry.
  await press(link);
  await hover({ x: 1, y: 1 });
  expect(tries).toHaveLength(1);
  expect(await heard(link)).toMatchObject({ role: 'link', busy: 1, disabled: true });
  // The pointer is already away. With the focus gone too, only the pending action can keep the
  // toast open through the next 20 seconds.
  link.blur();
  wait(20_000);
  wait(100);
  await soon(() => said).toEqual(['Not sent', 'Loading']);

  // A failed try ends the pending state but leaves the toast and its link, so the next press makes
  // a second try. Only when that one succeeds does the toast close.
  tries[0]?.reject(new Error('offline'));
  await soon(() => link.hasAttribute('data-pending')).toBe(false);
  await press(link);
  expect([tries.length, titles()]).toEqual([2, ['Not sentRetry']]);
  tries[1]?.resolve();
  await soon(titles).toEqual([]);
});

/** Wide enough to be pulled by a finger, and slow to leave once they were swiped off. */
function mountWideToasts() {
  placeHtml('<style>[data-swipe-direction=right] { opacity: 0; transition: opacity 60s }</style>');
  return mountRegion({
    children: () => (
      <Toast style={{ width: 300, padding: 30, background: 'Canvas' }}>
        <ToastTitle />
      </Toast>
    ),
  });
}

test('a toast is swiped off, unless its text is being selected', async () => {
  const { soon } = holdTime();
  const { toaster, region, titles } = mountWideToasts();
  const reasons: string[] = [];
  const swipe = async (x: number, by?: 'touch') => {
    const toast = find(region, 'li');
    const text = find(toast, 'div').getBoundingClientRect();
    // Starts just inside the title, where dragging with a mouse selects text.
    const from = { x: text.left + 5, y: text.top + 5 };
    await drag(from, { x: from.x + x, y: from.y }, { by });
    return [toast.style.getPropertyValue('--toast-swipe-x'), toast.dataset.swipeDirection];
  };
  const id = toaster('Saved', {
    onDismiss: ({ reason, source }) => reasons.push(`${reason} ${source}`),
  });
  await soon(titles).toEqual(['Saved']);
  // The same 60 pixels give three results: a mouse on the text doesn't swipe, a finger to the left
  // springs back, and a finger to the right sends the toast off, leaving its offset and direction
  // on the element.
  expect(await swipe(60)).toEqual(['', undefined]);
  expect(await swipe(-60, 'touch')).toEqual(['', undefined]);
  expect(await swipe(60, 'touch')).toEqual(['60px', 'right']);
  expect(reasons).toEqual(['swipe touch']);

  // Wanted again before it's gone, it's back in its place.
  const leaving = find(region, 'li');
  toaster('Saved', { id });
  await soon(() => leaving.inert).toBe(false);
  expect(leaving.dataset.swipeDirection).toBeUndefined();
  expect(leaving.style.getPropertyValue('--toast-swipe-x')).toBe('');
});

test('time goes on for the others when a toast closes under the finger', async () => {
  const { wait, soon } = holdTime();
  const { toaster, region, titles } = mountWideToasts();
  toaster('Sent');
  const moved = toaster('Moved');
  await soon(titles).toEqual(['Moved', 'Sent']);
  // The first item is the newest toast, Moved, which is the one dismissed below while the finger
  // is still on it.
  const finger = await hold(find(region, 'li'), { by: 'touch' });
  await finger.moveBy(20, 0);
  expect(find(region, 'li').hasAttribute('data-swiping')).toBe(true);
  toaster.dismiss(moved);
  await soon(titles).toEqual(['Sent']);
  await finger.release();
  // This is the whole time of Sent. If the hold outlived the toast under the finger, Sent would
  // still be open afterwards.
  wait(5000);
  await soon(titles).toEqual([]);
});

test('nothing of a region stays behind', async () => {
  const { soon } = holdTime();
  // Begins counting before anything is mounted, so that what the region adds is included.
  const left = countLeftovers();
  const { toaster, titles, unmount } = mountRegion();
  toaster('Saved');
  await soon(titles).toEqual(['Saved']);
  // Leaves the pointer on the toast, so the region is unmounted while in use and not only at rest.
  await press(find(document.body, 'li'));
  unmount();
  await soon(left).toEqual({ listeners: 0, observers: 0 });
  await soon(vi.getTimerCount).toBe(0);
});

test('the parts of a toast say where they belong', () => {
  // Rendering to a string needs no page and throws straight to the caller, so the message can be
  // checked directly.
  expect(() => renderToString(<ToastTitle />)).toThrow(
    'ToastTitle must be used inside <Toast>, in a <ToastRegion>.',
  );
});
