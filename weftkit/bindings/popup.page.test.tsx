/*
 * Tests what popups have in common, on a bare primitive put together here from the shared options,
 * state and slots. Many of the tests mount the same page, with two triggers for one popup, fields
 * around them and a text further down, and then press, hover or type and look at the open state
 * and the focus. The others mount their own trees for controllers, containers and forms. Opening
 * and moving the focus can take a moment, so tests poll for them before they go on to steps that
 * depend on them.
 */
import { Activity, type FormEvent, type ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { useControllerEntry } from '#weftkit/bindings/controller-target.ts';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { Connected, renderPopup, usePopupContainer } from '#weftkit/bindings/popup.tsx';
import { useNearest } from '#weftkit/bindings/scope.tsx';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';
import { modalAttribute } from '#weftkit/core/foundation/popups/popup/modal-attribute.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { popoverPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import {
  popupClose,
  popupContent,
  popupTrigger,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import {
  dismissOptions,
  openOptions,
  popupState,
} from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import { hover, press, pressKeys, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, findSoon, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/** The plainest popup that the shared parts make. */
const panel = definePrimitive({
  name: 'panel',
  options: {
    ...openOptions,
    ...dismissOptions,
    modal: modalAttribute,
    openOnHover: 'boolean',
    closeDelay: 'number',
    delay: 'number',
    presentation: 'string',
  },
  state: popupState,
  // An `open` that the owner leaves out changes nothing, so the popup keeps its own state. Passing
  // on `undefined` would overwrite it.
  sync: ({ open }) => (open === undefined ? {} : { open }),
  api: (context) => createPopup(context, { preset: popoverPreset }),
  slots: (slot) => ({
    trigger: popupTrigger(slot),
    content: popupContent(slot),
    close: popupClose(slot),
  }),
});
const Panel = createParts(panel, { trigger: 'button', content: 'div', close: 'button' });
type Options = Parameters<typeof Panel.Root>[0];

/**
 * The slot is named after the primitive and its part, `panel` and `content`. If either is renamed,
 * this finds nothing and reports every popup as closed.
 */
const isOpen = () => document.querySelector('[data-slot=panel-content]:popover-open') !== null;
const id = () => focused()?.id;

/**
 * Builds the common page and gives a lookup by selector within it. The content is 80 high and the
 * text stands 300 further down, so an open popup doesn't cover the text and a press there lands
 * outside.
 */
function mountPanel(options: Options = {}, content: ReactNode = <input id="inside" />) {
  const { container } = mount(
    <>
      <button type="button" id="before" />
      <Panel.Root {...options}>
        <Panel.Trigger id="one" payload="first">
          One
        </Panel.Trigger>
        <Panel.Trigger id="two" payload="second">
          Two
        </Panel.Trigger>
        <input id="after" />
        <Panel.Content id="content" style={{ width: 200, height: 80 }}>
          {content}
        </Panel.Content>
      </Panel.Root>
      <p id="text" style={{ marginTop: 300 }}>
        Text
      </p>
    </>,
  );
  return (selector: string) => find(container, selector);
}

test('a popup stands at the trigger that was pressed, and closes by it', async () => {
  const payloads: unknown[] = [];
  const place = mountPanel({ onPayloadChange: (payload) => payloads.push(payload) });
  await press(place('#two'));
  const content = place('#content');
  const trigger = place('#two').getBoundingClientRect();
  // The popup stands 4 below its trigger. With 0 digits the comparison allows for less than half a
  // pixel of rounding.
  expect(content.getBoundingClientRect().top).toBeCloseTo(trigger.bottom + 4, 0);
  expect(content.getAttribute('aria-labelledby')).toBe('two');
  await expect.poll(id).toBe('inside');

  // Pressing the other trigger moves the open popup there instead of closing it: the payload
  // changes from `second` to `first`, and only the new trigger counts as expanded. A further press
  // on that same trigger closes it.
  await press(place('#one'));
  expect([isOpen(), payloads]).toEqual([true, ['second', 'first']]);
  expect(place('#one').ariaExpanded).toBe('true');
  expect(place('#two').ariaExpanded).toBe('false');
  await press(place('#one'));
  expect([isOpen(), id()]).toEqual([false, 'one']);
});

test('Tab goes through a popup as if it stood after its trigger', async () => {
  const place = mountPanel();
  await press(place('#one'));
  await expect.poll(id).toBe('inside');
  await pressKeys('Shift+Tab');
  // Going back to its own trigger leaves the popup open, so that the next Tab can enter it again.
  expect([id(), isOpen()]).toEqual(['one', true]);
  await pressKeys('Tab');
  expect(id()).toBe('inside');
  // Tab from the only field leads to `two`, which follows the trigger in the page, and leaving in
  // that direction closes the popup.
  await pressKeys('Tab');
  expect([id(), isOpen()]).toEqual(['two', false]);
});

// With `modal: false` the press reaches the page, so a field keeps the focus it got, while text
// can't take any and the focus returns to the trigger. With `pointer` the press only closes the
// popup, and the focus returns to the trigger even if a field was pressed.
test.each([
  { name: 'text', at: '#text', modal: false, focus: 'one' },
  { name: 'a field', at: '#after', modal: false, focus: 'after' },
  { name: 'a field by touch', at: '#after', modal: false, focus: 'after', by: 'touch' },
  { name: 'text that it keeps the press from', at: '#text', modal: 'pointer', focus: 'one' },
  { name: 'a field that it keeps the press from', at: '#after', modal: 'pointer', focus: 'one' },
] as const)('a press on $name closes a popup', async ({ at, modal, focus, ...options }) => {
  const place = mountPanel({ modal });
  await press(place('#one'));
  await expect.poll(id).toBe('inside');
  const clicks = vi.fn();
  place(at).addEventListener('click', clicks);
  await press(place(at), options);
  await expect.poll(isOpen).toBe(false);
  await expect.poll(id).toBe(focus);
  expect(clicks).toHaveBeenCalledTimes(modal ? 0 : 1);

  // The popup is closed by now, so this press arrives in either case: 0 + 1 clicks if the first
  // was kept back, 1 + 1 if not. The page must not stay blocked after closing.
  await press(place(at), options);
  expect(clicks).toHaveBeenCalledTimes(modal ? 1 : 2);
});

test('a press that scrolls, or on what stays above all popups, closes nothing', async () => {
  const place = mountPanel();
  const scroller = find(
    placeHtml('<div id="scroller" style="width: 100px">Long</div>'),
    '#scroller',
  );
  // The browser of the tests shows no scrollbars.
  Object.defineProperty(scroller, 'clientWidth', { value: 85 });
  // A manual popover is shown above the page like the popup itself, and the browser doesn't close
  // it when another one opens.
  const toasts = find(placeHtml('<div id="toasts" popover="manual">Saved</div>'), '#toasts');
  toasts.showPopover();
  const release = bindPersistentLayer(toasts);
  await press(place('#one'));
  // The element is 100 wide and claims a `clientWidth` of 85, which leaves 15 for a scrollbar. A
  // press 8 from the right edge, at 92, falls into that strip.
  const { right, top } = scroller.getBoundingClientRect();
  await press({ x: right - 8, y: top + 5 });
  await press(toasts);
  expect(isOpen()).toBe(true);

  const { x, y } = place('#content').getBoundingClientRect();
  // Moves the toasts over the popup's corner and makes sure that they are on top there. A press on
  // them has to be judged by the element it hits, not by its position.
  Object.assign(toasts.style, { inset: 'auto', margin: 0, left: `${x}px`, top: `${y}px` });
  expect(document.elementFromPoint(x + 5, y + 5)).toBe(toasts);
  // Once released, the same element is like any other outside the popup, and a press on it closes
  // the popup.
  release();
  await press(toasts);
  expect(isOpen()).toBe(false);
});

test('a finger on what changes beneath it closes nothing', async () => {
  const place = mountPanel({}, <p id="inside" />);
  await press(place('#one'));
  const inside = place('#inside');
  const show = (icon: string) => {
    // Replaces the `b` element instead of changing its text, which is what the test depends on.
    inside.innerHTML = `<b>${icon}</b>`;
  };
  show('hidden');
  // The pressed element leaves the page as the press begins. Whoever looks up its ancestors after
  // that no longer finds the popup around it, though the finger never left the popup.
  inside.addEventListener('pointerdown', () => show('shown'));
  await press(place('b'), { by: 'touch' });
  expect([isOpen(), inside.textContent]).toEqual([true, 'shown']);
});

test('an Escape that ends an unfinished word closes nothing', async () => {
  const place = mountPanel();
  await press(place('#one'));
  await expect.poll(id).toBe('inside');
  // The word is still being composed, so the Escape belongs to the input method.
  await typeThroughInputMethod(['に']);
  await pressKeys('Escape');
  expect(isOpen()).toBe(true);
  // Ends the word, after which an Escape is meant for the popup again.
  await typeThroughInputMethod([], 'に');
  await pressKeys('Escape');
  expect(isOpen()).toBe(false);
});

test('a popup opens for a pointer that rests, and waits for one on its way', async () => {
  const place = mountPanel({ openOnHover: true, delay: 1 });
  await hover(place('#one'));
  await expect.poll(isOpen).toBe(true);
  // A popup that opens by hovering leaves the focus alone, so nothing has it here.
  expect(id()).toBeUndefined();
  // The gap between trigger and popup is 4, so 2 below the trigger the pointer is over neither.
  // The popup has to stay open while the pointer crosses it.
  const { left, bottom } = place('#one').getBoundingClientRect();
  await hover({ x: left + 5, y: bottom + 2 });
  await hover(place('#inside'));
  expect(isOpen()).toBe(true);
  await hover(place('#text'));
  await expect.poll(isOpen).toBe(false);

  await hover(place('#one'));
  await expect.poll(isOpen).toBe(true);
  // The press turns a popup that came by hovering into one that stays when the pointer leaves.
  await press(place('#one'));
  await hover(place('#text'));
  expect(isOpen()).toBe(true);
});

test('without the code of bottom sheets, a popup that wants to be one opens as usual', async () => {
  const block = (urls: string[]) => cdp().send('Network.setBlockedURLs', { urls });
  await cdp().send('Network.enable');
  // Has to come before the panel asks for the sheet, since a module that was loaded once isn't
  // fetched again.
  await block(['*present-sheet*']);
  // The block would otherwise outlast this test and reach later ones in the same page.
  onTestFinished(async () => void (await block([])));
  const place = mountPanel({ presentation: 'sheet' });
  await press(place('#one'));
  await expect.poll(isOpen).toBe(true);
  // The popup is modal although no `modal` was given, and it stays open while its presentation
  // falls back to `popover`.
  expect(place('#content').ariaModal).toBe('true');
  await expect.poll(() => place('#content').dataset.presentation).toBe('popover');
});

test('an owner may refuse to open, to close and to be dismissed', async () => {
  const attempts: string[] = [];
  let refuses = true;
  const place = mountPanel({
    dismissible: false,
    onDismissAttempt: ({ reason }) => attempts.push(reason),
    // Cancelling in the callback keeps the state from changing, so the first press on the trigger
    // opens nothing.
    onOpenChange(_open, details) {
      if (refuses) details.cancel();
    },
  });
  await press(place('#two'));
  expect([isOpen(), place('#one').id]).toEqual([false, 'one']);
  refuses = false;
  await press(place('#two'));
  // With `dismissible: false` Escape and presses outside are only reported, one attempt for each
  // of the three.
  await pressKeys('Escape');
  await press(place('#text'));
  await press(place('#before'));
  expect([isOpen(), attempts]).toEqual([true, ['escape-key', 'outside-press', 'outside-press']]);
  // The trigger isn't a way of dismissing, so it still closes the popup.
  await press(place('#two'));
  expect(isOpen()).toBe(false);
});

test('opening gives how it closed, once for all who opened it', async () => {
  const controller = createPopupController();
  const { container, unmount } = mount(
    <Panel.Root controller={controller}>
      <Panel.Content>
        <form method="dialog">
          <button type="submit" value="sent">
            Send
          </button>
        </form>
      </Panel.Content>
    </Panel.Root>,
  );
  // A signal that is aborted beforehand still gives a result, the one of a popup closed by code,
  // so a caller needn't handle a rejection.
  const aborted = controller.open({ signal: AbortSignal.abort() });
  expect(await aborted).toEqual({ reason: 'imperative', source: 'programmatic' });
  // Opening again before it has closed gives the same promise, so both callers get the one result.
  const [first, second] = [controller.open(), controller.open()];
  expect(second).toBe(first);
  await press(await findSoon(container, 'button'));
  // The return value is the `value` of the button that submitted the form, as with a native
  // dialog.
  expect(await first).toEqual({ reason: 'close-press', source: 'mouse', returnValue: 'sent' });

  const abort = new AbortController();
  const third = controller.open({ signal: abort.signal });
  abort.abort();
  expect(await third).toMatchObject({ reason: 'imperative' });
  const last = controller.open();
  // Unmounting settles the promise too. Otherwise whoever awaits it would wait forever.
  unmount();
  expect(await last).toEqual({ reason: 'unmount', source: 'programmatic' });
});

test('a form closes its popup, unless its owner keeps it from that', async () => {
  const submit = vi.fn<(event: FormEvent) => void>();
  // Only the first submit is prevented. The second goes through and closes the popup, so both
  // cases run on the same form.
  submit.mockImplementationOnce((event) => event.preventDefault());
  const form = (
    <form method="dialog" onSubmit={submit}>
      <button type="submit" id="inside" />
    </form>
  );
  const place = mountPanel({}, form);
  await press(place('#one'));
  await press(place('#inside'));
  expect([isOpen(), submit.mock.calls.length]).toEqual([true, 1]);
  await press(place('#inside'));
  expect([isOpen(), submit.mock.calls.length]).toEqual([false, 2]);
});

/**
 * A popup that names no container of its own, so it depends on the one inherited from the popup
 * around it.
 */
function Elsewhere() {
  return renderPopup(<div id="elsewhere" popover="manual" />, usePopupContainer(undefined));
}

test('a popup in a container takes those inside along, and hides with its owner', async () => {
  const container = find(placeHtml('<section></section>'), 'section');
  const render = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <div>{renderPopup(<div id="popup">{<Elsewhere />}</div>, container)}</div>
    </Activity>
  );
  const { update } = mount(render('visible'));
  const popup = find(container, '#popup');
  // The inner popup becomes a direct child of the section, beside the outer one and not within its
  // element.
  expect(find(container, '#elsewhere').parentElement).toBe(container);
  // The popup's element stands in the section, outside the `div` that is hidden here, so hiding
  // that `div` alone would leave it visible.
  update(render('hidden'));
  expect(popup.checkVisibility()).toBe(false);
  update(render('visible'));
  expect(popup.checkVisibility()).toBe(true);
});

/**
 * Enters the panel around it under the controller, where a trigger elsewhere can find it. It has
 * to stand inside the panel's root, since it takes the handle from the scope.
 */
function Published({ controller }: { controller: object }) {
  useControllerEntry(controller, useNearest(panel));
  return undefined;
}

test('a trigger finds its popup through a controller, as soon as it is there', async () => {
  const controller = createPopupController();
  // The trigger stands outside the root and before it, so only the controller connects them, and
  // it's rendered before there is a popup to find.
  const render = (isThere: boolean) => (
    <>
      <Connected primitive={panel} controller={controller} fallback={() => 'Nothing to open'}>
        <Panel.Trigger>Open</Panel.Trigger>
      </Connected>
      {isThere && (
        <Panel.Root controller={controller}>
          <Published controller={controller} />
          <Panel.Content>Text</Panel.Content>
        </Panel.Root>
      )}
    </>
  );
  const { container, update } = mount(render(false));
  expect(container.textContent).toBe('Nothing to open');
  update(render(true));
  await press(find(container, 'button'));
  expect(isOpen()).toBe(true);
  // The root goes away while its popup is open. The trigger has to return to its fallback and not
  // hold on to a handle that is gone.
  update(render(false));
  expect(container.textContent).toBe('Nothing to open');
});
