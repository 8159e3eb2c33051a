/*
 * Checks in a real browser what holds a page while a popup is open: inert regions, scroll locks,
 * guards for touches and frames, sheet fields and requests to close. Each of them gives back a
 * release, and the tests call it to see that the page returns to what it was, or that nothing more
 * is heard.
 */
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import { bindSheetInput } from '#weftkit/core/foundation/popups/display/sheet-input.ts';
import { guardFrames } from '#weftkit/core/foundation/popups/focus/frame-guards.ts';
import { watchClose } from '#weftkit/core/foundation/popups/layers/close-watcher.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';
import { inertOutside } from '#weftkit/core/foundation/popups/page-behind/inert-outside.ts';
import { lockScroll } from '#weftkit/core/foundation/popups/page-behind/scroll-lock.ts';
import { guardTouch } from '#weftkit/core/foundation/popups/page-behind/touch-guard.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * Gives the ids in document order, whatever the order in which elements became inert.
 */
const inertIn = (place: ParentNode) => [...place.querySelectorAll('[inert]')].map(({ id }) => id);

test('regions that hold the page inert add up, and leave alone what was inert before', () => {
  const place = placeHtml(`
    <div id="a"><p id="news" aria-live="polite"></p><p id="text"></p></div>
    <div id="b"></div><div id="c"></div><div id="toasts"></div><div id="authored" inert></div>`);
  const toasts = bindPersistentLayer(find(place, '#toasts'));
  const outer = inertOutside([find(place, '#b')]);
  // The live region has to stay usable, so its parent "a" isn't made inert as a whole, only the
  // text beside it. The persistent layer is spared as well.
  expect(inertIn(place)).toEqual(['text', 'c', 'authored']);

  const inner = inertOutside([find(place, '#c')]);
  // Both regions add up, so "c" needs an exception from the outer one, though the inner one
  // already spares it.
  const unkeep = outer.keep(find(place, '#c'));
  expect(inertIn(place)).toEqual(['text', 'b', 'authored']);
  inner();
  // A second call must do nothing: if it counted again, it could lift the hold that the outer
  // region still has on the text.
  inner();
  expect(inertIn(place)).toEqual(['text', 'authored']);
  // Ends the exception, and the outer region, still in force, takes "c" back.
  unkeep();
  expect(inertIn(place)).toEqual(['text', 'c', 'authored']);
  outer();
  toasts();
  expect(inertIn(place)).toEqual(['authored']);
});

test('the page scrolls again when its last lock goes, as somebody else may want it', () => {
  const { style } = document.documentElement;
  style.overflow = 'clip';
  const locks = [lockScroll(), lockScroll()];
  expect(style.overflow).toBe('hidden');
  // Releasing the same lock twice counts once, so the second lock still holds the page.
  locks[0]?.();
  locks[0]?.();
  expect(style.overflow).toBe('hidden');
  locks[1]?.();
  expect(style.overflow).toBe('clip');

  // With only one axis set, the two have to come back separately, and the empty one stays empty.
  style.overflow = '';
  style.overflowY = 'scroll';
  lockScroll()();
  expect([style.overflowX, style.overflowY]).toEqual(['', 'scroll']);

  const lock = lockScroll();
  // Somebody else writes the style during the lock; the release must not overwrite that with the
  // older value.
  style.overflow = 'scroll';
  lock();
  expect(style.overflow).toBe('scroll');
  style.overflow = '';
});

// `scrolls` is compared with `defaultPrevented`: true means that the move would reach the page
// behind, so the guard cancels it. Lists, sliders and gestures with two fingers keep their
// default.
test.each([
  { name: 'text', on: '#text', scrolls: true },
  { name: 'a list that scrolls', on: '#row', scrolls: false },
  { name: 'a slider', on: 'input', scrolls: false },
  { name: 'text with a second finger', on: '#text', fingers: 2, scrolls: false },
])('a finger on $name scrolls the page behind: $scrolls', ({ on, fingers = 1, scrolls }) => {
  const place = placeHtml(`<p id="text">Text</p><input type="range">
    <div style="height: 20px; overflow: auto"><p id="row" style="height: 90px"></p></div>`);
  const release = guardTouch(find(place, 'div'));
  const target = find(place, on);
  const touches = Array.from(
    { length: fingers },
    (_, identifier) => new Touch({ identifier, target }),
  );
  const move = () => {
    const event = new TouchEvent('touchmove', { bubbles: true, cancelable: true, touches });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };
  target.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches }));
  expect(move()).toBe(scrolls);
  release();
  // After the release the same move goes through, and the guard's marker is gone.
  expect([move(), place.querySelector('[data-scroll-guard]')]).toEqual([false, null]);
});

test('Tab comes back from a frame to the popup around it', async () => {
  const place = placeHtml(`<button id="outside"></button><div id="popup">
    <button id="first"></button><iframe srcdoc="<button>in</button>"></iframe></div>`);
  const popup = find(place, '#popup');
  const frame = find(place, 'iframe');
  // The `srcdoc` loads asynchronously; before that there's no button in the frame to focus.
  await new Promise((done) => frame.addEventListener('load', done, { once: true }));
  const release = guardFrames(popup, () => true);
  find(place, '#first').focus();
  frame.contentDocument?.querySelector('button')?.focus();
  // The two guards appear only once the focus is in the frame, and not at once, hence the polling.
  await expect.poll(() => popup.querySelectorAll('span').length).toBe(2);
  await pressKeys('Tab');
  expect([focused()?.id, popup.querySelectorAll('span').length]).toEqual(['first', 0]);
  release();
});

test('a field that opens a sheet brings up no keyboard, and has the focus again inside', async () => {
  const place = placeHtml('<input id="outer"><input id="inner"><button></button>');
  const store = createStore({ open: false, mounted: false, presentation: 'sheet' as const });
  const opened: Event[] = [];
  const presentation = { resolve: () => 'sheet' as const };
  const bind = (id: string) =>
    bindSheetInput(find(place, id), {
      store,
      presentation,
      open: (event) => opened.push(event),
    });
  const release = bind('#outer');
  const outer = find(place, '#outer');
  // It has to be cancelable, or `defaultPrevented` would stay false whatever the handler does.
  const touch = new TouchEvent('touchend', { cancelable: true });
  outer.dispatchEvent(touch);
  expect([touch.defaultPrevented, opened]).toEqual([true, [touch]]);

  // The first field has the focus when it's released, so the next one to be bound takes it over.
  outer.focus();
  release();
  const releaseInner = bind('#inner');
  await expect.poll(() => focused()?.id).toBe('inner');
  // Here the focus has moved on before the release, so binding another field must not pull it
  // back.
  find(place, 'button').focus();
  releaseInner();
  bind('#outer')();
  await Promise.resolve();
  expect(focused()?.localName).toBe('button');
});

test('each back gesture of a touch system is one request to close', async () => {
  const { userAgent } = navigator;
  const requests = vi.fn();
  const stop = watchClose(requests);
  // Without a touch system Escape isn't taken as a back gesture, and the watcher stays silent.
  await pressKeys('Escape');
  expect(requests).not.toHaveBeenCalled();
  stop();
  // Set before the next `watchClose`, so that it starts on what looks like a touch system.
  await cdp().send('Emulation.setUserAgentOverride', { userAgent: 'Android' });
  const release = watchClose(requests);
  // Where there's no such gesture, Escape asks for the same.
  await pressKeys('Escape');
  // A second press shows that the watcher goes on after its first request.
  await pressKeys('Escape');
  expect(requests).toHaveBeenCalledTimes(2);
  release();
  await pressKeys('Escape');
  expect(requests).toHaveBeenCalledTimes(2);
  // The override belongs to the browser and not to this test, so it's put back by hand.
  await cdp().send('Emulation.setUserAgentOverride', { userAgent });
});
