/*
 * Tries out menus that open on an area of the page: by the other mouse button, by the ContextMenu
 * key and by a finger that stays. The tests act at fixed points of the page, then look at where
 * the menu stands, what has the focus and which handlers were told. Several share a mount of two
 * message areas with one menu between them, where the payload tells which area was meant.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { Dialog, DialogBackdrop, DialogContent, DialogTitle } from '#weftkit/bindings/dialog.tsx';
import { Menu, MenuContent, MenuContextTrigger, MenuItem } from '#weftkit/bindings/menu.tsx';
import { hold, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const id = () => focused()?.id;
/**
 * Rounded, because the browser may place boxes at fractions of a pixel.
 */
const place = () => {
  const { left, top } = find(document, '[role=menu]').getBoundingClientRect();
  return { x: Math.round(left), y: Math.round(top) };
};

/**
 * A point at y 50 lies in the first area and one at y 200 in the second, which the coordinates in
 * the tests rely on.
 */
function mountMessages() {
  const { container } = mount(
    <Menu>
      {['one', 'two'].map((message) => (
        <MenuContextTrigger key={message} payload={message}>
          <p style={{ height: 100, paddingLeft: 40 }}>
            <button type="button" id={message}>
              {message}
            </button>
          </p>
        </MenuContextTrigger>
      ))}
      <MenuContent id="menu">
        {({ payload }) => <MenuItem id="copy">Copy {String(payload)}</MenuItem>}
      </MenuContent>
    </Menu>,
  );
  return container;
}

test('the other button opens a menu where it is pressed, again and again', async () => {
  const container = mountMessages();
  await press({ x: 300, y: 50 }, { button: 'right' });
  await expect.poll(id).toBe('menu');
  // The menu starts at the x of the press and 4 pixels below it: 50 becomes 54.
  expect(place()).toEqual({ x: 300, y: 54 });
  expect(await heard(find(container, '#menu'))).toMatchObject({ role: 'menu', name: '' });
  expect(find(container, '#copy').textContent).toBe('Copy one');

  // The menu is still open from the first press. It moves to the new place and takes the payload
  // of the other area.
  await press({ x: 500, y: 200 }, { button: 'right' });
  await expect.poll(place).toEqual({ x: 500, y: 204 });
  expect(find(container, '#copy').textContent).toBe('Copy two');
  await pressKeys('ArrowDown');
  expect(id()).toBe('copy');
  await press({ x: 400, y: 220 }, { button: 'right' });
  await expect.poll(place).toEqual({ x: 400, y: 224 });
  // The item had the focus before this press. Opening by pointer starts anew, with the focus on
  // the menu and on no item.
  expect(id()).toBe('menu');
  await press({ x: 600, y: 50 });
  await expect.poll(() => container.querySelector('#menu')).toBeNull();
});

test('the keyboard opens it at what has the focus', async () => {
  const container = mountMessages();
  const button = find(container, '#two');
  button.focus();
  await pressKeys('ContextMenu');
  // Opened by the keyboard, the menu gives the focus to its first item at once, unlike after a
  // press.
  await expect.poll(id).toBe('copy');
  const { left, bottom } = button.getBoundingClientRect();
  // There is no pointer to go by, so the menu hangs from the focused button, with the same gap of
  // 4 pixels.
  expect(place()).toEqual({ x: Math.round(left), y: Math.round(bottom + 4) });
  await pressKeys('Escape');
  expect(id()).toBe('two');
  await pressKeys('ContextMenu');
  await expect.poll(id).toBe('copy');
  // Tabbing out closes the menu and goes on from the button it was opened at: backwards from "two"
  // is "one".
  await pressKeys('Shift+Tab');
  expect([id(), container.querySelector('#menu')]).toEqual(['one', null]);
});

/** A log whose messages can be answered only while they have the focus, which the menu takes. */
function Log() {
  // Follows the menu so that the answer button is rendered only while it is closed. On closing,
  // the button that had the focus no longer exists as the same element, and the focus goes to the
  // log around it.
  const [open, setOpen] = useState(false);
  return (
    <Menu items={['Copy']} onOpenChange={setOpen}>
      <MenuContextTrigger>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls */}
        <div id="log" tabIndex={0}>
          {!open && <button type="button" id="answer" />}
        </div>
      </MenuContextTrigger>
      <button type="button" id="after" />
    </Menu>
  );
}

test('the focus stays near a button that is gone once the menu is open', async () => {
  const { container } = mount(<Log />);
  find(container, '#answer').focus();
  await pressKeys('ContextMenu');
  await expect.poll(() => focused()?.role).toBe('menuitem');
  await pressKeys('Escape');
  expect(id()).toBe('log');
});

test('a finger that stays opens it, one that moves on does not', async () => {
  const container = mountMessages();
  const moving = await hold({ x: 300, y: 50 }, { by: 'touch' });
  // Moving 30 pixels makes the touch a scroll and not a hold, so no menu should come of it.
  await moving.moveBy(0, 30);
  await moving.release();
  const staying = await hold({ x: 300, y: 50 }, { by: 'touch' });
  await expect.poll(id).toBe('menu');
  expect(place()).toEqual({ x: 300, y: 54 });
  await staying.release();
  await press(find(container, '#copy'), { by: 'touch' });
  await expect.poll(() => container.querySelector('#menu')).toBeNull();
});

test('of areas in one another, only the innermost opens its menu', async () => {
  const opened: string[] = [];
  // Closing is reported through the same handler, so only calls with `true` are written down.
  const note = (name: string) => (open: boolean) => open && opened.push(name);
  mount(
    <Menu items={['Mute']} onOpenChange={note('channel')}>
      <MenuContextTrigger>
        <Menu items={['Copy']} onOpenChange={note('message')}>
          <MenuContextTrigger style={{ height: 100 }} />
        </Menu>
      </MenuContextTrigger>
    </Menu>,
  );
  await press({ x: 300, y: 50 }, { button: 'right' });
  await pressKeys('Escape');
  // The touch path is tried as well, since it opens by waiting and not by the browser's own event.
  // Both ways have to leave "channel" out.
  const held = await hold({ x: 300, y: 50 }, { by: 'touch' });
  await expect.poll(() => opened.length).toBeGreaterThan(1);
  await held.release();
  expect(opened).toEqual(['message', 'message']);
});

// The area is 100 pixels high. The dialog covers 400 to 600 across and 300 to 400 down, so (450,
// 350) is inside it, and the padding of the backdrop makes a box around (750, 350). Both lie
// outside the area on the screen but are its children in React, whose events bubble along that
// tree.
test.each([
  { name: 'a disabled area', disabled: true, spot: { x: 300, y: 50 } },
  { name: 'a dialog that was opened in the area', disabled: false, spot: { x: 450, y: 350 } },
  { name: 'the backdrop of that dialog', disabled: false, spot: { x: 750, y: 350 } },
])('$name leaves the press to the page', async ({ disabled, spot }) => {
  mount(
    <Menu items={['Copy']}>
      <MenuContextTrigger disabled={disabled} style={{ height: 100 }}>
        <Dialog defaultOpen modal={false}>
          <DialogBackdrop style={{ position: 'fixed', top: 300, left: 700, padding: 50 }} />
          <DialogContent
            style={{ position: 'fixed', top: 300, left: 400, width: 200, height: 100 }}
          >
            <DialogTitle>Edit</DialogTitle>
          </DialogContent>
        </Dialog>
      </MenuContextTrigger>
    </Menu>,
  );
  const prevented: boolean[] = [];
  const note = (event: Event) => {
    prevented.push(event.defaultPrevented);
    // The browser's own menu would keep every other test waiting.
    event.preventDefault();
  };
  // The window comes last as the event bubbles, so `defaultPrevented` tells whether anything in
  // the page has claimed the press by then.
  window.addEventListener('contextmenu', note, { once: true });
  await press(spot, { button: 'right' });
  expect(prevented).toEqual([false]);
  expect(document.querySelector('[role=menu]')).toBeNull();
});
