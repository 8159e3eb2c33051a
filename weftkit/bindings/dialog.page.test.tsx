import { useState } from 'react';
import { expect, test } from 'vitest';
import {
  AlertDialog,
  AlertDialogClose,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#weftkit/bindings/alert-dialog.tsx';
import {
  Dialog,
  DialogBackdrop,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import { press, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const id = () => focused()?.id;
const shown = (selector: string) => document.querySelector(`${selector}:popover-open`) !== null;

const box = (left: number, width: number) =>
  ({ position: 'fixed', top: 100, left, width }) as const;

/** Messages that can be deleted, in a page that is longer than the window. */
function Messages() {
  const [messages, setMessages] = useState(['one', 'two', 'three']);
  const [presses, setPresses] = useState(0);
  return (
    <main style={{ height: 3000 }}>
      <button type="button" id="behind" onClick={() => setPresses(presses + 1)}>
        {presses}
      </button>
      <p role="status">3 messages</p>
      {messages.map((message) => (
        <li key={message}>
          <Dialog>
            <DialogTrigger id={`edit-${message}`}>Edit {message}</DialogTrigger>
            <DialogBackdrop />
            <DialogContent id={`editor-${message}`} style={box(400, 300)}>
              <DialogTitle>Edit {message}</DialogTitle>
              <input id="text" aria-label="Text" defaultValue={message} />
              <AlertDialog>
                <AlertDialogTrigger id="delete">Delete</AlertDialogTrigger>
                <AlertDialogContent id="question" style={box(450, 200)}>
                  <AlertDialogTitle>Delete {message}?</AlertDialogTitle>
                  <AlertDialogDescription>It can't be brought back.</AlertDialogDescription>
                  <button
                    type="button"
                    id="yes"
                    onClick={() => setMessages(messages.filter((other) => other !== message))}
                  >
                    Delete
                  </button>
                  <AlertDialogClose id="no">Keep</AlertDialogClose>
                </AlertDialogContent>
              </AlertDialog>
            </DialogContent>
          </Dialog>
        </li>
      ))}
    </main>
  );
}

test('a dialog opened from a dialog: each keeps the keyboard, and gives it back', async () => {
  const { container } = mount(<Messages />);
  await press(find(container, '#edit-two'));
  await expect.poll(id).toBe('text');
  await pressKeys('Tab', 'Tab');
  expect(id()).toBe('text');
  await pressKeys('Shift+Tab', 'Enter');
  await expect.poll(id).toBe('no');

  await pressKeys('Tab', 'Tab', 'Shift+Tab', 'Shift+Tab');
  expect(id()).toBe('no');
  await pressKeys('Escape');
  expect([shown('#question'), shown('#editor-two'), id()]).toEqual([false, true, 'delete']);
  await pressKeys('Escape');
  expect([shown('#editor-two'), id()]).toEqual([false, 'edit-two']);
});

test('the page behind a dialog stays where it is, unheard but for its news', async () => {
  const { container } = mount(<Messages />);
  const behind = find(container, '#behind');
  await press(find(container, '#edit-two'));
  await expect.poll(() => heard(behind)).toBeUndefined();
  expect(await heard(find(container, '[role=status]'))).toMatchObject({ role: 'status' });
  expect(await heard(find(container, '#text'))).toMatchObject({ role: 'textbox', focused: true });

  await turnWheel({ x: 900, y: 600 }, { y: 300 });
  await pressKeys('Escape');
  await press(behind);
  expect([scrollY, behind.textContent]).toEqual([0, '1']);
  await turnWheel({ x: 900, y: 600 }, { y: 300 });
  await expect.poll(() => scrollY).toBe(300);
});

test('the focus goes to a neighbour of what opened the dialog and is gone', async () => {
  const { container } = mount(<Messages />);
  await press(find(container, '#edit-two'));
  await press(find(container, '#delete'));
  await press(find(container, '#yes'));
  await expect.poll(id).toBe('edit-three');
});
