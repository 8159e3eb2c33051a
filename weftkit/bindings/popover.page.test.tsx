/*
 * Drives the popover's React parts in a browser page with keys, presses and hovering, and checks
 * what a user meets: the announced name and state, where the focus stands and whether the dialog
 * is open. The two helpers read the whole document, not the mounted container, so they suit pages
 * with one popover. Steps within a test build on each other, since keys go to whatever has the
 * focus at that moment.
 */
import { expect, test } from 'vitest';
import {
  Popover,
  PopoverClose,
  PopoverContent,
  PopoverDescription,
  PopoverTitle,
  PopoverTrigger,
} from '#weftkit/bindings/popover.tsx';
import { ToastRegion } from '#weftkit/bindings/toast-parts.tsx';
import { createToaster } from '#weftkit/core/components/toast/toaster.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

const id = () => focused()?.id;
/**
 * Asks for the browser's own popover state, so a dialog that is rendered but not shown counts as
 * closed.
 */
const isOpen = () => document.querySelector('[role=dialog]:popover-open') !== null;

test('a popover says what it is, takes the focus, and gives it back', async () => {
  const { container } = mount(
    <Popover>
      <PopoverTrigger id="filter">Filter</PopoverTrigger>
      <PopoverContent>
        <PopoverTitle>Messages</PopoverTitle>
        <PopoverDescription>Shows fewer of them</PopoverDescription>
        <input id="from" aria-label="From" />
        <PopoverClose id="done">Done</PopoverClose>
      </PopoverContent>
    </Popover>,
  );
  const trigger = find(container, '#filter');
  expect(await heard(trigger)).toMatchObject({
    name: 'Filter',
    hasPopup: 'dialog',
    expanded: false,
  });
  trigger.focus();
  await pressKeys('Enter');
  // The focus may move in after the key press is over, so it's polled for. The Tab further down
  // counts from this field.
  await expect.poll(id).toBe('from');
  expect(await heard(trigger)).toMatchObject({ expanded: true });
  expect(await heard(find(container, '[role=dialog]'))).toMatchObject({
    name: 'Messages',
    description: 'Shows fewer of them',
    modal: false,
  });
  // Tab goes from the field to the close button, and Enter presses that.
  await pressKeys('Tab', 'Enter');
  expect([isOpen(), id()]).toEqual([false, 'filter']);

  // Space opens the popover again only because the trigger has got the focus back.
  await pressKeys('Space');
  await expect.poll(id).toBe('from');
  await pressKeys('Escape');
  expect([isOpen(), id()]).toEqual([false, 'filter']);
});

test('Tab leads on from where a popover was opened at, though no trigger stands there', async () => {
  const controller = createPopupController();
  // The popover stands after all three buttons and has no trigger part. Its only link to `face` is
  // the anchor given on opening.
  mount(
    <>
      <button
        type="button"
        id="face"
        onClick={({ currentTarget }) => void controller.open({ anchor: currentTarget })}
      />
      <button type="button" id="next" />
      <button type="button" id="last" />
      <Popover controller={controller}>
        <PopoverContent>
          <input id="in" />
        </PopoverContent>
      </Popover>
    </>,
  );
  // Tab from the only field goes to what follows the anchor, and Shift+Tab to the anchor itself.
  // By plain document order Shift+Tab would lead to `last`.
  for (const [keys, then] of [
    ['Tab', 'next'],
    ['Shift+Tab', 'face'],
  ] as const) {
    find(document, '#face').focus();
    await pressKeys('Enter');
    await expect.poll(id).toBe('in');
    await pressKeys(keys);
    await expect.poll(id).toBe(then);
    // The next round has to open the popover afresh, whether or not moving the focus out has
    // closed it already.
    controller.close();
  }
});

test('the shortcut of its trigger opens and closes a popover', async () => {
  const reasons: string[] = [];
  const { container } = mount(
    <Popover onOpenChange={(_open, { reason }) => reasons.push(reason)}>
      <PopoverTrigger shortcut="mod+j">Jump</PopoverTrigger>
      <PopoverContent>
        <input id="to" />
      </PopoverContent>
    </Popover>,
  );
  expect(find(container, 'button').ariaKeyShortcuts).toBe('Control+J');
  await pressKeys('Control+j');
  await expect.poll(id).toBe('to');
  // This time the keys are pressed inside the popover's field, and the shortcut has to work from
  // there too. One reason is noted for opening and one for closing.
  await pressKeys('Control+j');
  expect([isOpen(), ...reasons]).toEqual([false, 'shortcut', 'shortcut']);
});

test('a popover that the pointer opened stays once its trigger was pressed', async () => {
  const { wait, soon } = holdTime();
  const { container } = mount(
    <Popover openOnHover>
      <PopoverTrigger>People</PopoverTrigger>
      <PopoverContent>3 of them</PopoverContent>
    </Popover>,
  );
  const trigger = find(container, 'button');
  const elsewhere = { x: 600, y: 600 };
  // The round without a press goes first because it ends closed, which the second needs to start
  // from. In that one the press on the open popover's trigger keeps it open instead of closing it.
  for (const pressed of [false, true]) {
    await hover(trigger);
    wait(300);
    await soon(isOpen).toBe(true);
    if (pressed) await press(trigger);
    await hover(elsewhere);
    wait(1000);
    await soon(isOpen).toBe(pressed);
  }
});

test('toasts can be used beside a popover, which stays', async () => {
  const toaster = createToaster();
  const { container } = mount(
    <>
      <Popover>
        <PopoverTrigger>Filter</PopoverTrigger>
        <PopoverContent>
          <input id="from" />
        </PopoverContent>
      </Popover>
      <ToastRegion toaster={toaster} />
    </>,
  );
  await press(find(container, 'button'));
  await expect.poll(id).toBe('from');
  let undone = 0;
  // `dismiss: false` keeps the toast after its action, so that the same button can be used by
  // pointer and then by key, which makes 2.
  toaster('Sent', { action: { label: 'Undo', dismiss: false, onAction: () => undone++ } });
  await expect.poll(() => container.querySelector('li')).not.toBeNull();
  await press(find(container, 'li button'));
  // F6 leads out of the toasts and in again, then Tab reaches the button and Enter presses it.
  await pressKeys('F6', 'F6', 'Tab', 'Enter');
  expect([isOpen(), undone]).toEqual([true, 2]);
  await pressKeys('F6');
  expect(id()).toBe('from');
});

test('a trigger without a popover is a plain button', async () => {
  const { container } = mount(<PopoverTrigger disabled>Filter</PopoverTrigger>);
  expect(await heard(find(container, 'button'))).toMatchObject({ role: 'button', disabled: true });
});
