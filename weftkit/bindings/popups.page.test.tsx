/*
 * Opens and closes the kit's popups in a browser page and checks what they leave behind in the
 * page, in memory and with the keyboard. Tests of state drive popups through controllers from
 * `mountPopups`, while tests of focus press a real trigger through `openBeside`. The layer stack,
 * the modal registry and the root's style belong to the whole page, so a popup that fails to clean
 * up shows in `traces`. Changes that reach the page later are polled for, and those that must be
 * immediate are checked without waiting.
 */
import { createElement } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { layerCount, layers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { modalRegistry } from '#weftkit/core/foundation/popups/page-behind/modal-registry.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { everyPopup } from '#weftkit/testing/every-popup.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

function mountPopups(...names: string[]) {
  const controllers = names.map(createPopupController);
  const mounted = names.map((name, at) => everyPopup[name]?.(controllers[at] ?? {}));
  // The popups are passed as separate children and not as one array, so two of the same name need
  // no keys.
  mount(createElement('main', undefined, <h1>Page</h1>, ...mounted));
  return controllers;
}

test.each(Object.keys(everyPopup))('nothing about an open %s keeps anybody out', async (name) => {
  const [popup] = mountPopups(name);
  popup?.setOpen(true);
  await expect.poll(() => document.querySelector(':popover-open')).not.toBeNull();
  expect(await faults(document.documentElement)).toEqual([]);
});

/** What popups may have changed in the page. */
const traces = () => ({
  layers: layers.stack.length + layers.listening.size,
  locks: modalRegistry.locks.size,
  inert: modalRegistry.inert.size + document.querySelectorAll('[inert]').length,
  shown: document.querySelectorAll(':popover-open').length,
  overflow: document.documentElement.style.overflow,
});
const NO_TRACES = { layers: 0, locks: 0, inert: 0, shown: 0, overflow: '' };

// Two popups of one kind overlap in each round, so that closing the lower one while the upper is
// open is covered as well.
test.each(Object.keys(everyPopup))('500 times a %s leave nothing behind', async (name) => {
  const [first, second] = mountPopups(name, name);
  // Each change is rendered before the next one is made. Batched together, an opening and its
  // closing could cancel out and test nothing.
  const set = (popup: typeof first, open: boolean) => flushSync(() => popup?.setOpen(open));
  /** The second one opens over the first, which closes beneath it. */
  const round = async (wait?: () => Promise<unknown>) => {
    set(first, true);
    await wait?.();
    set(second, true);
    set(first, false);
    await wait?.();
    set(second, false);
  };
  // A first round before counting, so that whatever is set up once at first use belongs to the
  // starting point and isn't taken for a leftover.
  await round(nextPicture);
  await expect.poll(traces).toEqual(NO_TRACES);
  const left = countLeftovers();

  // Submenus count as well. Mostly too quick to be seen, and sometimes long enough to freeze the page.
  const before = layerCount();
  // Counts layers and not rounds. Where each opening adds one layer, a round adds two and 250
  // rounds are enough, 10 of which wait for a picture: rounds 0, 25, 50 and so on up to 225.
  for (let rounds = 0; layerCount() < before + 500; rounds++) {
    await round(rounds % 25 ? undefined : nextPicture);
  }
  // Polled, since some of the cleaning up may come after the last closing.
  await expect
    .poll(() => ({ ...traces(), ...left() }))
    .toEqual({
      ...NO_TRACES,
      listeners: 0,
      observers: 0,
    });
});

test.each(Object.keys(everyPopup))('a closed %s lets go of what it opened from', async (name) => {
  const [popup] = mountPopups(name);
  const isShown = () => document.querySelector(':popover-open') !== null;
  // A function of its own, so that no variable of the test keeps the button alive: only the weak
  // reference gets out.
  const openOnce = async () => {
    const opener = document.createElement('button');
    document.body.append(opener);
    // The button has the focus when the popup opens, which makes it the element that a popup would
    // remember for giving the focus back.
    opener.focus();
    popup?.setOpen(true);
    await expect.poll(isShown).toBe(true);
    popup?.setOpen(false);
    await expect.poll(isShown).toBe(false);
    opener.remove();
    return new WeakRef(opener);
  };
  const opener = await openOnce();
  const isGone = async () => {
    // Asked for again at each poll, because reading a weak reference keeps its target alive until
    // the current job ends. It goes through the browser's debugging protocol, so it needs a
    // browser that offers one.
    await cdp().send('HeapProfiler.collectGarbage');
    return opener.deref() === undefined;
  };
  await expect.poll(isGone).toBe(true);
});

// Nothing is awaited here, so no frame can come between opening and closing, and `hidden` has to
// follow each call at once.
test('a tooltip that goes before it was drawn leaves nothing to be seen', () => {
  const [tooltip] = mountPopups('tooltip');
  const content = find(document, '[role=tooltip]');
  tooltip?.setOpen(true);
  expect(content.hidden).toBe(false);
  tooltip?.setOpen(false);
  expect(content.hidden).toBe(true);
});

/** These have the focus, and would leave it nowhere. */
const closing = ['menu', 'select', 'combobox with its field in the popup'];

/** Opens one beside a text field and a frame. */
async function openBeside(name: string) {
  const { container } = mount(
    <>
      {everyPopup[name]?.({})}
      <input id="text" style={{ position: 'fixed', left: 500, top: 10 }} />
      <iframe title="Frame" style={{ position: 'fixed', left: 500, top: 60 }} />
    </>,
  );
  const trigger = find(container, 'button');
  await press(trigger);
  await expect.poll(() => trigger.ariaExpanded).toBe('true');
  // The popup takes the focus after it opens. A test that went on earlier would press or blur
  // while the trigger still had it.
  await expect.poll(() => trigger.matches(':focus')).toBe(false);
  return { container, trigger };
}

test.each(closing)('a press into a text closes a %s, and the text is written', async (name) => {
  const { container, trigger } = await openBeside(name);
  // The trigger's text is kept because a select shows its choice there: letters that reached the
  // list instead of the field could change it.
  const [text, before] = [find(container, '#text') as HTMLInputElement, trigger.textContent];
  await press(text);
  await type('name it');
  expect([text.value, trigger.textContent, trigger.ariaExpanded]).toEqual([
    'name it',
    before,
    'false',
  ]);
});

test.each(closing)('a look at another window closes a %s, and the keyboard stays', async (name) => {
  const { trigger } = await openBeside(name);
  // Only the event is sent; the page itself keeps the focus, so the test can see where the popup
  // puts it.
  window.dispatchEvent(new FocusEvent('blur'));
  await expect.poll(focused).toBe(trigger);
  // Proves that the trigger really has the keyboard: Enter opens the popup again.
  await pressKeys('Enter');
  expect(trigger.ariaExpanded).toBe('true');
});

test.each(['menu', 'select'])('a dialog that opens by a shortcut closes a %s', async (name) => {
  const { trigger } = await openBeside(name);
  const dialog = createPopupController();
  mount(everyPopup.dialog?.(dialog));
  dialog.setOpen(true);
  await expect.poll(() => trigger.ariaExpanded).toBe('false');
  // The dialog took over from a popup that was closing, so the focus must end on that popup's
  // trigger and not on an element that is gone.
  await pressKeys('Escape');
  expect(dialog.isOpen()).toBe(false);
  await expect.poll(focused).toBe(trigger);
});

test('a frame that takes the focus from a menu keeps it', async () => {
  const { container, trigger } = await openBeside('menu');
  const frame = find(container, 'iframe') as HTMLIFrameElement;
  await press(frame);
  await expect.poll(() => trigger.ariaExpanded).toBe('false');
  // Leaves time for a late return of the focus to the trigger, which would take it from the frame.
  await nextPicture();
  // For the outer page the frame is the focused element; its own document tells whether the
  // keyboard is really inside. It has no source, so the page may read that document.
  expect([focused(), frame.contentDocument?.hasFocus()]).toEqual([frame, true]);
});

/**
 * A frame callback runs before the drawing, and the timeout set in it runs afterwards.
 */
const nextPicture = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
