/*
 * Checks how a toaster's queue changes as toasts are added, updated, refused, closed or tied to a
 * promise. All tests but the last build a fresh toaster with its own list of overlays, so no queue
 * carries over from one to the next. They act through the toaster's calls, or through
 * `toasterInternals` for what a region does, and read the result back from `toasts()`, newest
 * first. The last one loads the modules a second time and compares what both copies hand out.
 */
import { createElement } from 'react';
import { expect, test, vi } from 'vitest';
import { createToaster, toast, toasterInternals } from '#weftkit/core/components/toast/toaster.ts';
import { createOverlays, overlays } from '#weftkit/core/page/overlays/overlays.ts';

/**
 * With overlays of its own, the toaster's request for a region lands in a list that the test can
 * read, not in the page's.
 */
function createQueue() {
  const pageOverlays = createOverlays();
  const toaster = createToaster({ overlays: pageOverlays });
  // Counts notifications, so that a test can also show that none was sent.
  let changes = 0;
  toaster.subscribe(() => changes++);
  return {
    toaster,
    overlays: pageOverlays,
    changes: () => changes,
    newest: () => toaster.toasts()[0],
  };
}

const POLITE = { duration: 5000, priority: 'polite' };

test('a text makes a toast with what its type brings', () => {
  const { toaster, newest } = createQueue();
  toaster('Saved');
  expect(newest()).toMatchObject({ title: 'Saved', type: 'default', version: 1, ...POLITE });
  // The method's type wins over the `info` in the message, because it is spread last.
  toaster.error({ title: 'No answer', type: 'info', data: { icon: 1 } }, { dismissible: false });
  expect(newest()).toMatchObject({
    title: 'No answer',
    type: 'error',
    priority: 'assertive',
    dismissible: false,
    data: { icon: 1 },
  });
  // An element is an object too, but its `$$typeof` keeps it from being read as options, so it
  // becomes the title.
  const element = createElement('b');
  toaster.loading(element);
  expect(newest()).toMatchObject({ title: element, duration: Number.POSITIVE_INFINITY });
});

test('an update keeps the place, and what belongs to the type', () => {
  const { toaster } = createQueue();
  const id = toaster.error('Failed', { duration: 800 });
  toaster('Later');
  // Orders count up from 1, so the fallback of 0 could never match a real toast.
  const [, { order } = { order: 0 }] = toaster.toasts();

  // A bare text names no type, so the toast stays an error and keeps its 800 ms.
  expect(toaster.update(id, 'Failed again')).toBe(true);
  expect(toaster.toasts()[1]).toMatchObject({
    title: 'Failed again',
    duration: 800,
    version: 2,
    order,
  });
  // A known id turns adding into an update. The type goes from error to success, so the 800 ms and
  // the assertive priority give way to 5000 and polite.
  expect(toaster.success('Done', { id })).toBe(id);
  expect(toaster.toasts()[1]).toMatchObject({ title: 'Done', version: 3, order, ...POLITE });
  expect(toaster.toasts()).toHaveLength(2);
  expect(toaster.update('gone', 'x')).toBe(false);
});

test('toasts may take each other along when they close', () => {
  const { toaster } = createQueue();
  const closed: string[] = [];
  for (const id of ['a', 'b']) {
    toaster(id, {
      id,
      // Closing "a" asks "a", whose handler dismisses all. That closes "b", whose own call finds
      // both already being asked and does nothing, so neither handler runs twice.
      onDismiss() {
        closed.push(id);
        toaster.dismiss();
      },
    });
  }
  toaster.dismiss('a');
  expect([toaster.toasts(), closed]).toEqual([[], ['a', 'b']]);
});

test('a toast may refuse to close', () => {
  const { toaster, changes } = createQueue();
  const reasons: string[] = [];
  const stubborn = toaster('Stay', {
    onDismiss(details) {
      reasons.push(`${details.reason} ${details.source}`);
      details.cancel();
    },
  });
  toaster('Go');
  toaster.dismiss();
  expect(toaster.toasts().map(({ id }) => id)).toEqual([stubborn]);
  expect(reasons).toEqual(['imperative programmatic']);

  const before = { list: toaster.toasts(), changes: changes() };
  const { close } = toasterInternals(toaster);
  // A refused close and an unknown id both return before the queue is replaced, hence the
  // identical list and the unchanged count.
  expect([close(stubborn, 'timeout'), close('gone', 'timeout')]).toEqual([false, false]);
  expect(toaster.toasts()).toBe(before.list);
  expect(changes()).toBe(before.changes);
});

test.each([
  { name: 'resolved', work: () => Promise.resolve(3), shown: ['3 files', 'success'] },
  { name: 'rejected', work: () => Promise.reject(new Error('full')), shown: ['full', 'error'] },
  {
    name: 'thrown at once',
    // The throw happens inside a Promise executor, which turns it into a rejection.
    work: () => {
      throw new Error('no disk');
    },
    shown: ['no disk', 'error'],
  },
])('a promise toast tells how its work was $name', async ({ work, shown }) => {
  const { toaster, newest } = createQueue();
  toaster.promise<number>(work, {
    loading: 'Copying',
    success: (count) => `${count} files`,
    error: (error) => (error instanceof Error ? error.message : undefined),
  });
  expect(newest()).toMatchObject({ type: 'loading', duration: Number.POSITIVE_INFINITY });
  await expect.poll(() => [newest()?.title, newest()?.type]).toEqual(shown);
  // No duration was given, so leaving the loading type brings back the usual 5000 in place of
  // infinity.
  expect(newest()?.duration).toBe(5000);
});

test('a promise toast without a message for its outcome closes, and a closed one stays so', async () => {
  const { toaster } = createQueue();
  toaster.promise(Promise.reject(new Error('quiet')), { loading: 'Trying' });
  const dismissed = toaster.promise(Promise.resolve(), { loading: 'Trying', success: 'Done' });
  // The work still settles later, but its update finds no such id and adds nothing.
  toaster.dismiss(dismissed);
  await expect.poll(toaster.toasts).toEqual([]);
});

test('a toaster asks once for a region, where the app has none', () => {
  const { toaster, overlays: entries } = createQueue();
  const { attachRegion, hasPlacedRegion } = toasterInternals(toaster);
  const release = attachRegion(true);
  attachRegion(false)();
  toaster('Seen');
  expect(entries.entries()).toEqual([]);

  release();
  // A second release must not count. At -1 the toaster would still believe it had a region, and
  // the next toast would ask for none.
  release();
  expect(hasPlacedRegion()).toBe(false);
  toaster('Offered');
  toaster('Not again');
  expect(entries.entries()).toMatchObject([{ type: 'toaster', data: { toaster } }]);
});

test('the page has one toaster and one list of overlays, whichever copy of the kit asks', async () => {
  vi.resetModules();
  const copy = await import('#weftkit/core/components/toast/toaster.ts');
  const overlaysCopy = await import('#weftkit/core/page/overlays/overlays.ts');
  expect(copy.createToaster).not.toBe(createToaster);
  expect(copy.toast).toBe(toast);
  expect(copy.toasterInternals(toast)).toBe(toasterInternals(toast));
  expect(overlaysCopy.overlays).toBe(overlays);
  // Internals are looked up by identity, so a function with the same methods isn't enough.
  expect(() => copy.toasterInternals(Object.assign(() => '', toast))).toThrow('Expected a toaster');
});
