/*
 * Opens real dialogs in a browser and checks where the keyboard goes, what a screen reader hears,
 * and which presses close what. A test mounts a small page, acts through pointer and keys, then
 * reads the focused id, the open popovers or a list that callbacks have filled. Opening, and often
 * closing, settles after the action, so tests poll for the first focus before they send more keys;
 * keys sent earlier could land on the page behind. Fixed boxes put dialogs at known coordinates,
 * on which presses at bare points depend.
 */
import { StrictMode, useState } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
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
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogShortcut,
  DialogTitle,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import { Menu } from '#weftkit/bindings/menu.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#weftkit/bindings/popover.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { drag, press, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, findSoon } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

const OUTSIDE = 'outside-press';
/**
 * Gives `undefined` when nothing has the focus, so polling can wait for an id to appear.
 */
const id = () => focused()?.id;
/**
 * Asks for an open popover, not just for an element: a content that is rendered but not open
 * counts as not shown.
 */
const shown = (selector: string) => document.querySelector(`${selector}:popover-open`) !== null;

/**
 * Keeps contents at a fixed place 100 pixels from the top, so a test knows which points lie
 * outside them.
 */
const box = (left: number, width: number) =>
  ({ position: 'fixed', top: 100, left, width }) as const;

/** Messages that can be deleted, in a page that is longer than the window. */
function Messages() {
  // Messages are keyed by their text. Deleting one takes away its trigger, its editor and the
  // question inside, all in one update.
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
  // The editor has two stops, the text and the delete button, so two tabs lead back to the text.
  await pressKeys('Tab', 'Tab');
  expect(id()).toBe('text');
  // One step back reaches the delete button and Enter opens the question. Its focus starts on
  // "no", although "yes" comes first in the markup.
  await pressKeys('Shift+Tab', 'Enter');
  await expect.poll(id).toBe('no');

  // Twice round in one direction and twice in the other, ending where it began.
  await pressKeys('Tab', 'Tab', 'Shift+Tab', 'Shift+Tab');
  expect(id()).toBe('no');
  await pressKeys('Escape');
  // One Escape closes one dialog. The editor stays, and the focus is on the button that opened the
  // question.
  expect([shown('#question'), shown('#editor-two'), id()]).toEqual([false, true, 'delete']);
  await pressKeys('Escape');
  expect([shown('#editor-two'), id()]).toEqual([false, 'edit-two']);
});

test('the page behind a dialog stays where it is, unheard but for its news', async () => {
  const { container } = mount(<Messages />);
  const behind = find(container, '#behind');
  await press(find(container, '#edit-two'));
  await expect.poll(() => heard(behind)).toBeUndefined();
  // An element with the role "status" is still heard, although it lies in the same page as the
  // silent button.
  expect(await heard(find(container, '[role=status]'))).toMatchObject({ role: 'status' });
  expect(await heard(find(container, '#text'))).toMatchObject({ role: 'textbox', focused: true });

  // The editor reaches from 400 to 700 pixels, so the pointer at 900 is over the page behind it.
  await turnWheel({ x: 900, y: 600 }, { y: 300 });
  expect(scrollY).toBe(0);
  await pressKeys('Escape');
  await press(behind);
  expect(behind.textContent).toBe('1');
  // The same turn as before now scrolls by 300, which shows that the dialog was what held the page
  // still.
  await turnWheel({ x: 900, y: 600 }, { y: 300 });
  await expect.poll(() => scrollY).toBe(300);
});

test('the focus goes to a neighbour of what opened the dialog and is gone', async () => {
  const { container } = mount(<Messages />);
  await press(find(container, '#edit-two'));
  await press(find(container, '#delete'));
  await press(find(container, '#yes'));
  // The buttons that opened the question and the editor went with message two. The trigger of the
  // next message takes the focus.
  await expect.poll(id).toBe('edit-three');
});

test('a dialog in place of another leads back to where that one was opened from', async () => {
  // The name is the key, so another name unmounts the first dialog and mounts the second in the
  // same update.
  const show = (name?: string) => (
    <>
      <input id="page" aria-label="Page" />
      {name && (
        <Dialog key={name} defaultOpen>
          <DialogContent>
            <button type="button" id={name} />
          </DialogContent>
        </Dialog>
      )}
    </>
  );
  const { update } = mount(show());
  find(document, '#page').focus();
  for (const name of ['settings', 'invite']) {
    update(show(name));
    await expect.poll(id).toBe(name);
  }
  await pressKeys('Escape');
  // The second dialog opened while the focus was in the first, whose button is gone by now. The
  // way back leads past it, to the field on the page.
  await expect.poll(id).toBe('page');
});

test('what opens from a dialog by code can be used, wherever it is rendered', async () => {
  const menu = createPopupController();
  const onAction = vi.fn();
  const { container } = mount(
    <>
      <Dialog defaultOpen>
        <DialogContent>
          <button type="button" id="ann" onClick={() => menu.open()}>
            Ann
          </button>
        </DialogContent>
      </Dialog>
      <main>
        <Menu controller={menu} items={['Mute']} onAction={onAction} />
      </main>
    </>,
  );
  // Waits until the page is inert. Only then does a usable menu inside `main` prove anything.
  await expect.poll(() => find(container, 'main').hasAttribute('inert')).toBe(true);
  await press(find(container, '#ann'));
  await press(await findSoon(container, '[role=menuitem]'));
  expect(onAction).toHaveBeenCalledOnce();
  // Closing the menu leads back into the dialog, to the button whose handler opened it.
  await expect.poll(id).toBe('ann');
});

test('Escape closes a dialog beside the page only for whoever is in it', async () => {
  mount(
    <>
      <input id="page" aria-label="Page" />
      <Dialog defaultOpen modal={false}>
        <DialogContent id="beside">
          <input id="answer" aria-label="Answer" />
        </DialogContent>
      </Dialog>
    </>,
  );
  await expect.poll(() => shown('#beside')).toBe(true);
  // The dialog isn't modal, so the page can take the focus while it is open. Escape pressed there
  // leaves it alone.
  find(document, '#page').focus();
  await pressKeys('Escape');
  expect(shown('#beside')).toBe(true);
  find(document, '#answer').focus();
  await pressKeys('Escape');
  await expect.poll(() => shown('#beside')).toBe(false);
});

test('what opens beside a dialog at once cannot keep the keyboard from it', async () => {
  const dialog = createPopupController();
  const beside = createPopupController();
  mount(
    <>
      <Dialog controller={dialog}>
        <DialogContent>
          <input id="name" aria-label="Name" />
        </DialogContent>
      </Dialog>
      <Dialog controller={beside} modal={false}>
        <DialogContent>
          <input id="beside" aria-label="Answer" />
        </DialogContent>
      </Dialog>
    </>,
  );
  // Both open without a pause, the modal one first. The later one would win if the last to open
  // simply took the focus.
  dialog.open();
  beside.open();
  await expect.poll(id).toBe('name');
});

test('Tab leaves a popover in a dialog, but not the dialog', async () => {
  const { container } = mount(
    <>
      <Dialog defaultOpen>
        <DialogContent>
          <input id="name" aria-label="Name" />
          <Popover>
            <PopoverTrigger id="colour">Colour</PopoverTrigger>
            <PopoverContent>
              <input id="red" aria-label="Red" />
            </PopoverContent>
          </Popover>
        </DialogContent>
      </Dialog>
      <p role="log">
        <a href="#one">One message</a>
      </p>
    </>,
  );
  await press(find(container, '#colour'));
  await expect.poll(id).toBe('red');
  // The trigger is the last stop in the dialog, so going on from the popover wraps round to the
  // first field. The link after the dialog isn't reached.
  await pressKeys('Tab');
  expect(id()).toBe('name');
});

// The pressed texts have a `tabIndex` of -1: a press focuses them, but Tab never stops there. Each
// lies at an edge of the dialog, where the browser's own next stop would be a link outside.
test.each([
  { from: 'before', keys: 'Shift+Tab', to: 'done' },
  { from: 'after', keys: 'Tab', to: 'name' },
])('$keys from a text that was pressed stays in the dialog', async ({ from, keys, to }) => {
  const { container } = mount(
    <>
      <a href="#one">One message</a>
      <Dialog defaultOpen modal="trap-focus">
        <DialogContent>
          <p id="before" tabIndex={-1}>
            It can be changed later.
          </p>
          <input id="name" aria-label="Name" />
          <DialogClose id="done">Done</DialogClose>
          <p id="after" tabIndex={-1}>
            Everybody will see it.
          </p>
        </DialogContent>
      </Dialog>
      <a href="#two">Another message</a>
    </>,
  );
  await press(find(container, `#${from}`));
  expect(id()).toBe(from);
  await pressKeys(keys);
  expect(id()).toBe(to);
});

/**
 * Ids follow the order of focus, not that of the markup. The alert dialog starts at its first
 * close button, so the field above it is "three", the last stop of the round. Both kinds can then
 * share one list of rules.
 */
const kinds = {
  dialog: (
    <Dialog>
      <DialogTrigger id="open">Rename</DialogTrigger>
      <DialogContent>
        <DialogTitle>Rename it</DialogTitle>
        <DialogDescription>Everybody will see it.</DialogDescription>
        <input id="one" aria-label="Name" />
        <DialogClose id="two">Done</DialogClose>
        <DialogClose id="three">Cancel</DialogClose>
      </DialogContent>
    </Dialog>
  ),
  alertdialog: (
    <AlertDialog>
      <AlertDialogTrigger id="open">Delete</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogTitle>Delete it</AlertDialogTitle>
        <AlertDialogDescription>Everybody will miss it.</AlertDialogDescription>
        <input id="three" aria-label="Reason" />
        <AlertDialogClose id="one">Keep</AlertDialogClose>
        <AlertDialogClose id="two">Delete</AlertDialogClose>
      </AlertDialogContent>
    </AlertDialog>
  ),
};

/**
 * Keys are sent once the dialog is open with the focus on "one". Three tabs go to "two", "three"
 * and back to "one".
 */
const rules = [
  { rule: 'opening it focuses what is needed first', keys: [], focus: 'one' },
  { rule: 'Tab goes on', keys: ['Tab'], focus: 'two' },
  { rule: 'Tab goes round', keys: ['Tab', 'Tab', 'Tab'], focus: 'one' },
  { rule: 'Shift+Tab goes round the other way', keys: ['Shift+Tab'], focus: 'three' },
  { rule: 'Escape closes it and goes back', keys: ['Escape'], focus: 'open' },
  { rule: 'a button closes it and goes back', keys: ['Tab', 'Enter'], focus: 'open' },
];

// Two kinds with six rules each make twelve tests.
test.each(
  (['dialog', 'alertdialog'] as const).flatMap((kind) => rules.map((rule) => ({ kind, ...rule }))),
)('$kind: $rule', async ({ kind, keys, focus }) => {
  const { container } = mount(kinds[kind]);
  find(container, '#open').focus();
  await pressKeys('Enter');
  await expect.poll(id).toBe('one');
  await pressKeys(...keys);
  await expect.poll(id).toBe(focus);
  // The content is the one element with a role in this markup, so finding none means the dialog is
  // gone. That must be so exactly when the focus is back on the trigger.
  expect(container.querySelector('[role]') === null).toBe(focus === 'open');
});

test.each([
  ['dialog', { name: 'Rename it', description: 'Everybody will see it.' }],
  ['alertdialog', { name: 'Delete it', description: 'Everybody will miss it.' }],
] as const)('a screen reader meets a modal %s with its name', async (kind, told) => {
  const { container } = mount(kinds[kind]);
  // The trigger announces "dialog" for both kinds; the content alone tells an alert dialog apart.
  expect(await heard(find(container, '#open'))).toMatchObject({ hasPopup: 'dialog' });
  await press(find(container, '#open'));
  const content = find(container, `[role=${kind}]`);
  expect(await heard(content)).toMatchObject({ role: kind, modal: true, ...told });
});

test.each(['mouse', 'touch'] as const)(
  'a double click opens a dialog, and leaves it open (%s)',
  async (by) => {
    const { container } = mount(
      <Dialog>
        <DialogTrigger id="open">Rename</DialogTrigger>
        <DialogContent id="dialog" style={box(400, 200)}>
          <DialogTitle>Rename it</DialogTitle>
        </DialogContent>
      </Dialog>,
    );
    // Measured beforehand and pressed as a point, because the second click has to hit the same
    // spot whatever lies there once the dialog is open.
    const { x, y } = find(container, '#open').getBoundingClientRect();
    await press({ x: x + 5, y: y + 5 }, { times: 2, by });
    await expect.poll(() => shown('#dialog')).toBe(true);
  },
);

test('after a press that only closes a dialog, the next one counts, however quick', async () => {
  const presses: string[] = [];
  const { container } = mount(
    <>
      <button
        type="button"
        style={{ ...box(200, 400), height: 100 }}
        onClick={() => presses.push('beneath')}
      />
      <Dialog defaultOpen>
        <DialogContent style={{ ...box(100, 100), inset: '0 auto auto 0', margin: 0 }}>
          <button type="button" id="inside" onClick={() => presses.push('inside')}>
            Inside
          </button>
        </DialogContent>
      </Dialog>
    </>,
  );
  // A press inside comes first, so the press that closes the dialog isn't the first one it has
  // seen.
  await press(find(container, '#inside'));
  // The button beneath covers 200 to 600 pixels across and 100 to 200 down, while the dialog sits
  // in the corner, 100 wide. The first press only closes the dialog, the second reaches the
  // button: one "beneath", not two.
  await press({ x: 300, y: 110 }, { times: 2 });
  expect(presses).toEqual(['inside', 'beneath']);
});

test('the second click on what closes a dialog presses nothing beneath it', async () => {
  const presses: string[] = [];
  const { container } = mount(
    <>
      <button
        type="button"
        style={box(400, 200)}
        onClick={() => presses.push('beneath')}
        onDoubleClick={() => presses.push('twice')}
      >
        Leave
      </button>
      <Dialog defaultOpen>
        <DialogContent style={box(400, 200)}>
          <DialogClose id="done" onClick={() => void presses.push('done')}>
            Done
          </DialogClose>
        </DialogContent>
      </Dialog>
    </>,
  );
  const { x, y } = find(container, '#done').getBoundingClientRect();
  // Eight pixels into the close button, which is also over the page button: both boxes have the
  // same place and width.
  const spot = { x: x + 8, y: y + 8 };
  await press(spot, { times: 2 });
  // The second click belongs to the first, so it gives the page neither a click nor a double
  // click.
  expect(presses).toEqual(['done']);
  // A press of its own at the same spot does count, so the page isn't blocked for longer than the
  // double click.
  await press(spot);
  expect(presses).toEqual(['done', 'beneath']);
});

// `attempts` lists the reasons passed to `onDismissAttempt`. Refused presses are reported for the
// two dialogs that are modal by default. They aren't for the one beside the page, nor for the one
// with `modal` set to "pointer", although that one refuses them too.
test.each([
  { name: 'modal', closes: true, attempts: [] },
  { name: 'that keeps still', closeOnOutsidePress: false, closes: false, attempts: [OUTSIDE] },
  { name: 'that stays', dismissible: false, closes: false, attempts: [OUTSIDE] },
  { name: 'beside the page', modal: false, closes: false, attempts: [] },
  { name: 'that only keeps the focus', modal: 'trap-focus', closes: true, attempts: [] },
  {
    name: 'that only takes the press',
    modal: 'pointer',
    closeOnOutsidePress: false,
    closes: false,
    attempts: [],
  },
] as const)(
  'a press outside a dialog $name: closes $closes',
  async ({ closes, attempts, ...given }) => {
    const tried: string[] = [];
    const { container } = mount(
      <Dialog defaultOpen onDismissAttempt={({ reason }) => tried.push(reason)} {...given}>
        <DialogContent style={box(400, 200)}>Text</DialogContent>
      </Dialog>,
    );
    const content = find(container, '[role=dialog]');
    // Neither the right button nor a drag that ends on the content is a press outside. Both come
    // first, while the dialog must still be open and nothing reported.
    await press({ x: 300, y: 300 }, { button: 'right' });
    await drag({ x: 300, y: 300 }, content);
    expect([content.isConnected, tried]).toEqual([true, []]);
    await press({ x: 300, y: 300 });
    // Follows the element found earlier, so a dialog that had closed and opened anew wouldn't pass
    // for one that stayed.
    await expect.poll(() => content.isConnected).toBe(!closes);
    expect(tried).toEqual(attempts);
  },
);

test.each(['left', 'middle', 'right'] as const)(
  'the %s button takes the keyboard out of no dialog that stays',
  async (button) => {
    mount(
      <Dialog defaultOpen dismissible={false}>
        <DialogBackdrop style={{ position: 'fixed', inset: 0 }} />
        <DialogContent style={box(400, 200)}>
          <input id="name" aria-label="Name" />
        </DialogContent>
      </Dialog>,
    );
    // The field must have the focus first, or the check after the press would say nothing about
    // keeping it.
    await expect.poll(id).toBe('name');
    // The point is left of the content and on the backdrop, which fills the window.
    await press({ x: 300, y: 300 }, { button });
    expect(id()).toBe('name');
  },
);

test('a button may work first: the dialog waits for it, and shows what went wrong', async () => {
  const said = hearAnnouncements();
  // Keeps the handle of every try, so the test decides when each one ends and can count them.
  const tries: PromiseWithResolvers<void>[] = [];
  const save = () => {
    const work = Promise.withResolvers<void>();
    tries.push(work);
    return work.promise;
  };
  const controller = createPopupController();
  const { container } = mount(
    <Dialog controller={controller}>
      <DialogContent>
        <DialogClose id="save" value="saved" action={save}>
          {({ error }) => (error instanceof Error ? error.message : 'Save')}
        </DialogClose>
        <DialogClose id="cancel">Cancel</DialogClose>
      </DialogContent>
    </Dialog>,
  );
  // The promise from `open` is kept and awaited at the end, when it tells how the dialog was
  // closed.
  const closed = controller.open();
  const saveButton = await findSoon(container, '#save');
  const cancel = find(container, '#cancel');
  await press(saveButton);
  expect(saveButton.ariaBusy).toBe('true');
  expect(cancel.ariaDisabled).toBe('true');
  // Neither the other button nor Escape may close the dialog while the work is going on. The list
  // of announcements then shows a single "Loading".
  await press(cancel);
  await pressKeys('Escape');
  await expect.poll(() => said).toEqual(['Loading']);

  // A rejection leaves the dialog open and reaches the button's children as `error`. Pressing the
  // same button starts the second try.
  tries[0]?.reject(new Error('No room left'));
  await expect.poll(() => saveButton?.textContent).toBe('No room left');
  await press(saveButton ?? container);
  tries[1]?.resolve();
  // `returnValue` is the `value` of the button whose action succeeded, and `source` tells that the
  // last press came from a mouse.
  expect(await closed).toEqual({ reason: 'action', source: 'mouse', returnValue: 'saved' });
  expect(tries).toHaveLength(2);
});

test('what went wrong is forgotten when the owner opens the dialog again', async () => {
  // Throws at once instead of returning a promise that rejects; the button must show the failure
  // either way.
  const fail = () => {
    throw new Error('No room left');
  };
  const show = (open: boolean) => (
    <Dialog open={open}>
      <DialogContent>
        <DialogClose id="save" action={fail}>
          {({ error }) => (error ? 'Failed' : 'Save')}
        </DialogClose>
      </DialogContent>
    </Dialog>
  );
  const { container, update } = mount(show(true));
  await press(find(container, '#save'));
  expect(find(container, '#save').textContent).toBe('Failed');
  // The owner closes and opens through the prop, with no press on the dialog that could have
  // cleared the error.
  update(show(false));
  update(show(true));
  expect(find(container, '#save').textContent).toBe('Save');
});

test('an action that ends after its dialog closed does nothing more', async () => {
  const work = Promise.withResolvers<void>();
  const controller = createPopupController();
  const { container } = mount(
    <Dialog controller={controller}>
      <DialogContent>
        <DialogClose action={() => work.promise}>Save</DialogClose>
      </DialogContent>
    </Dialog>,
  );
  controller.open();
  await press(await findSoon(container, 'button'));
  // Closed and opened again while the first work is pending, so its end falls into the second
  // opening.
  controller.close();
  controller.open();
  work.resolve();
  await work.promise;
  await expect.poll(() => find(container, 'button').ariaBusy).toBe(null);
  // The late end must not close the new opening, which never started any work.
  expect(controller.isOpen()).toBe(true);
});

test('closing a dialog closes those that were opened from it', async () => {
  // Logs a reason only when the dialog closes, since `open ||` stops at `true`.
  const reasons: string[] = [];
  const outer = createPopupController();
  const { container } = mount(
    <Dialog controller={outer}>
      <DialogTrigger id="outer">Open</DialogTrigger>
      <DialogContent id="under">
        <Dialog onOpenChange={(open, { reason }) => open || reasons.push(reason)}>
          <DialogTrigger id="inner">Open</DialogTrigger>
          <DialogContent id="over">Text</DialogContent>
        </Dialog>
      </DialogContent>
    </Dialog>,
  );
  await press(find(container, '#outer'));
  await press(find(container, '#inner'));
  const under = find(container, '#under');
  // One dialog lies over this one, hence "1". The two attributes below mark the same relation from
  // either side.
  expect(under.style.getPropertyValue('--dialog-stack')).toBe('1');
  expect(under.hasAttribute('data-nested-open')).toBe(true);
  expect(find(container, '#over').hasAttribute('data-nested')).toBe(true);
  outer.close();
  // Read straight after `close`, without polling: the inner dialog has to be told in the same
  // call.
  expect(reasons).toEqual(['parent-close']);
  await expect.poll(id).toBe('outer');
});

test('dialogs that are open from the start lie as if one had opened the other', async () => {
  mount(
    <StrictMode>
      <Dialog defaultOpen>
        <DialogContent id="under">
          <button type="button" id="first" />
          <Dialog defaultOpen>
            <DialogContent id="over" style={box(0, 100)}>
              <button type="button" id="second" />
            </DialogContent>
          </Dialog>
        </DialogContent>
      </Dialog>
    </StrictMode>,
  );
  await expect.poll(id).toBe('second');
  expect(find(document, '#under').hasAttribute('data-nested-open')).toBe(true);
  // The upper dialog begins at 0 across and 100 down, so this point is just inside it. What the
  // browser finds there shows which of the two is on top.
  expect(document.elementFromPoint(5, 105)?.closest('[role=dialog]')?.id).toBe('over');
  await pressKeys('Escape');
  // No trigger opened the upper dialog, so the focus goes to the content of the lower one itself,
  // not to the button in it.
  expect([shown('#over'), shown('#under'), id()]).toEqual([false, true, 'under']);
});

test('a dialog forgets one above it that was taken away while it was open', async () => {
  const show = (above: boolean) => (
    <Dialog defaultOpen>
      <DialogContent id="under">
        {above && (
          <Dialog defaultOpen>
            <DialogContent>Text</DialogContent>
          </Dialog>
        )}
      </DialogContent>
    </Dialog>
  );
  const { update } = mount(show(true));
  const isCovered = () => find(document, '#under').hasAttribute('data-nested-open');
  await expect.poll(isCovered).toBe(true);
  // Taken out of the tree without having been closed, so no close could have told the lower dialog
  // that it is uncovered.
  update(show(false));
  await expect.poll(isCovered).toBe(false);
});

// Pressing the shortcut again closes a dialog beside the page but leaves a modal one open.
test.each([
  { modal: true, open: true },
  { modal: false, open: false },
])(
  'a shortcut opens a dialog; again, with modal $modal, open is $open',
  async ({ modal, open }) => {
    const { container } = mount(
      <Dialog modal={modal}>
        <DialogTrigger shortcut="mod+k">
          Search <DialogShortcut />
        </DialogTrigger>
        <DialogContent>Text</DialogContent>
      </Dialog>,
    );
    const trigger = find(container, 'button');
    // The two escapes are Unicode marks that isolate the text between them as left-to-right, so
    // the keys keep their order in right-to-left text as well.
    await expect.poll(() => trigger.textContent).toBe('Search \u2066Ctrl+K\u2069');
    // The attribute wants the key's full name, "Control", where the visible text has "Ctrl".
    expect(trigger.getAttribute('aria-keyshortcuts')).toBe('Control+K');
    await pressKeys('Control+k');
    expect(container.querySelector('[role=dialog]')).not.toBeNull();
    await pressKeys('Control+k');
    expect(container.querySelector('[role=dialog]') !== null).toBe(open);
  },
);

test('parts outside a dialog: a trigger is a button, others say where they belong', () => {
  const { container } = mount(
    <DialogTrigger disabled focusableWhenDisabled shortcut="k">
      Open <DialogShortcut />
    </DialogTrigger>,
  );
  // Without a dialog the trigger has no `aria-keyshortcuts`, and its shortcut renders nothing,
  // which leaves the space after "Open". `focusableWhenDisabled` gives `aria-disabled` in place of
  // the `disabled` attribute that would stop the focus.
  expect(container.innerHTML).toBe('<button type="button" aria-disabled="true">Open </button>');
  // `renderToString` passes the error of a component on to its caller, so it can be caught here
  // without a root.
  expect(() => renderToString(<DialogShortcut />)).toThrow(
    'Dialog parts must be used inside <Dialog>.',
  );
});

test('an owner who holds the state decides', async () => {
  const asked: boolean[] = [];
  const render = (open: boolean) => (
    <Dialog open={open} onOpenChange={(next) => asked.push(next)}>
      <DialogContent>
        <input id="field" />
      </DialogContent>
    </Dialog>
  );
  const { container, update } = mount(render(true));
  await expect.poll(id).toBe('field');
  await pressKeys('Escape');
  // Escape only asks. The owner was told `false` and didn't act on it, so the dialog stays.
  expect([asked, shown('[role=dialog]')]).toEqual([[false], true]);
  update(render(false));
  // Once the owner says so, nothing of the dialog is left in the container, and opening it again
  // starts with the focus in the field.
  expect(container.innerHTML).toBe('');
  update(render(true));
  await expect.poll(id).toBe('field');
});

test('a text that is being written keeps its selection while a dialog is open', async () => {
  const { container } = mount(
    <>
      <p id="text" contentEditable suppressContentEditableWarning>
        Hello
      </p>
      <Dialog>
        <DialogTrigger shortcut="mod+k">Link</DialogTrigger>
        <DialogContent>
          <input id="link" />
        </DialogContent>
      </Dialog>
    </>,
  );
  const text = find(container, '#text');
  text.focus();
  // From the end of "Hello", two steps to the left select "lo", with the moving end on the left.
  await pressKeys('End', 'Shift+ArrowLeft', 'Shift+ArrowLeft', 'Control+k');
  await expect.poll(id).toBe('link');
  await pressKeys('Escape');
  expect([id(), getSelection()?.toString()]).toEqual(['text', 'lo']);
  // Shows that the direction came back too: a selection restored the other way round would shrink
  // to "l" instead of growing to "llo".
  await pressKeys('Shift+ArrowLeft');
  expect(getSelection()?.toString()).toBe('llo');
});
