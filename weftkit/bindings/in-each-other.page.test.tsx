/** Components that stand in each other, where each is right alone. */
import { type ReactNode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import { Field, FieldDescription, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Input } from '#weftkit/bindings/input.tsx';
import { Label } from '#weftkit/bindings/label.tsx';
import {
  Menu,
  MenuContent,
  MenuContextTrigger,
  MenuItem,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#weftkit/bindings/popover.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#weftkit/bindings/select.tsx';
import { Toolbar, ToolbarButton } from '#weftkit/bindings/toolbar.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';
import { holdKey, hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

// The popover is written inside the field, yet its content counts as outside it: the field's
// label, description and name all stop at the popup. Otherwise the search input would pass for the
// one that holds the owner.
test('a field in a popup is not the field around its trigger', async () => {
  const { container } = mount(
    <Field name="owner">
      <FieldLabel>Owner</FieldLabel>
      <Popover defaultOpen>
        <PopoverTrigger>Nobody</PopoverTrigger>
        <PopoverContent>
          <Input aria-label="Search" required />
          <FieldDescription>Somebody of this server</FieldDescription>
        </PopoverContent>
      </Popover>
      <Input id="own" />
    </Field>,
  );
  const search = find(container, '[aria-label=Search]');
  expect(await heard(search)).toMatchObject({ name: 'Search', description: '' });
  // With the name `owner` it would be sent along with the form beside the input that really
  // belongs to the field.
  expect(search.getAttribute('name')).toBeNull();
  // This input comes after the popover in the same field and still gets the label, so it is the
  // popup that draws the border, not the order of the inputs.
  expect(await heard(find(container, '#own'))).toMatchObject({ name: 'Owner' });
});

// The popup stands inside the outer label, so presses in it bubble up to that label. Taken for
// presses on the label, they would be passed on to the trigger and close the list that somebody is
// using.
test('what is pressed in a popup is no press on the label around its trigger', async () => {
  const { container } = mount(
    <Label>
      Owner
      <Select>
        <SelectTrigger id="owner" />
        <SelectContent>
          <p id="hint">Owners can delete the server.</p>
          <SelectItem value="Ann">Ann</SelectItem>
          <label>
            <input type="checkbox" /> <b>Show all</b>
          </label>
        </SelectContent>
      </Select>
    </Label>,
  );
  const owner = find(container, '#owner');
  await press(owner);
  await press(find(container, '#hint'));
  // The inner label must keep its own effect. The press on the bold words checks the box beside
  // them, and the list stays open all the same.
  await press(find(container, 'b'));
  expect([owner.ariaExpanded, find(container, '[type=checkbox]')]).toMatchObject([
    'true',
    { checked: true },
  ]);
  // Only choosing an option closes the list. The trigger then shows `Ann` and has the focus.
  await press(find(container, '[role=option]'));
  await expect.poll(() => [owner.ariaExpanded, owner.textContent]).toEqual(['false', 'Ann']);
  expect(focused()).toBe(owner);
});

// A key that is held repeats its keydown, and the repeats go to whatever has the focus by then.
// Here the first press opens a dialog and moves the focus to a button that deletes, so a repeat
// that counted as a press would delete without being asked.
test('a key that stays down presses once, wherever the focus goes meanwhile', async () => {
  const remove = vi.fn();
  const submit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const { container } = mount(
    <>
      <Dialog>
        <DialogTrigger>Delete</DialogTrigger>
        <DialogContent>
          <DialogClose onClick={remove}>Delete for good</DialogClose>
        </DialogContent>
      </Dialog>
      <form onSubmit={submit}>
        <input id="line" />
        <textarea />
        <button type="submit">Send</button>
      </form>
    </>,
  );
  find(container, 'button').focus();
  // Enter and Space are both tried, since a button answers to either. Escape then closes the
  // dialog, and the focus is back on `Delete` for the next round.
  for (const key of ['Enter', 'Space']) {
    const release = await holdKey(key, 3);
    await release();
    await expect.poll(() => focused()?.textContent).toBe('Delete for good');
    expect(remove).not.toHaveBeenCalled();
    await pressKeys('Escape');
    await expect.poll(() => focused()?.textContent).toBe('Delete');
  }
  // This press is released before the next one begins, so holding Enter afterwards is a new press
  // on the button in the dialog. It has to count, but once, despite its repeats.
  await pressKeys('Enter');
  await expect.poll(() => focused()?.textContent).toBe('Delete for good');
  const release = await holdKey('Enter', 3);
  await release();
  expect(remove).toHaveBeenCalledOnce();

  // Enter in a line of text submits the form, and so does Enter on the submit button. Each is held
  // in turn, and the count is cleared between them so that one cannot hide the other's extra
  // submits.
  for (const spot of ['#line', '[type=submit]']) {
    submit.mockClear();
    find(container, spot).focus();
    const end = await holdKey('Enter', 3);
    await end();
    expect(submit).toHaveBeenCalledOnce();
  }
  const text = find(container, 'textarea');
  text.focus();
  await (await holdKey('Enter', 3))();
  // In a text area repeating is what the key is held for: the first press and three repeats make
  // four line breaks.
  expect(text.value).toBe('\n\n\n\n');

  const chosen = vi.fn((event: Event) => event.preventDefault());
  // Now something takes the first press by preventing its default. The repeats belong to that same
  // press, so they neither reach this listener nor write more lines.
  text.addEventListener('keydown', chosen);
  await (await holdKey('Enter', 3))();
  expect(chosen).toHaveBeenCalledOnce();
});

// React passes events from a popup on to whatever its trigger stands in. A toolbar and a menu both
// use arrows, Home and End, and a menu also finds items by typed letters, so each of them could
// steal keys from an input in a popup.
test('what is typed in a popup is no key of what stands around it', async () => {
  const chosen = vi.fn();
  const { container } = mount(
    <>
      <Toolbar>
        <ToolbarButton>Bold</ToolbarButton>
        <Popover>
          <PopoverTrigger render={<ToolbarButton id="link" />}>Link</PopoverTrigger>
          <PopoverContent>
            <input aria-label="Address" />
          </PopoverContent>
        </Popover>
      </Toolbar>
      <Menu>
        <MenuTrigger id="menu">More</MenuTrigger>
        <MenuContent>
          <input aria-label="Find" />
          <MenuItem onSelect={chosen}>New</MenuItem>
          <Dialog>
            <DialogTrigger id="rename">Rename</DialogTrigger>
            <DialogContent>
              <input aria-label="Name" />
              <DialogClose>Done</DialogClose>
            </DialogContent>
          </Dialog>
        </MenuContent>
      </Menu>
    </>,
  );
  const field = () => focused() as HTMLInputElement;
  await press(find(container, '#link'));
  await expect.poll(() => field()?.ariaLabel).toBe('Address');
  await type('ab');
  // The caret goes from 2 to 0 and with End back to 2, so the `c` lands behind `ab`. A toolbar
  // that took these keys would have moved the focus to a button instead.
  await pressKeys('ArrowLeft', 'ArrowLeft', 'Home', 'End');
  await type('c');
  expect([field().ariaLabel, field().value]).toEqual(['Address', 'abc']);
  await pressKeys('Escape');

  await press(find(container, '#menu'));
  await press(find(container, '#rename'));
  await expect.poll(() => field()?.ariaLabel).toBe('Name');
  // The space matters as much as the letters: it would choose an item if the menu around the
  // dialog heard it.
  await type('new name');
  await pressKeys('ArrowDown', 'Home');
  expect([field().ariaLabel, field().value]).toEqual(['Name', 'new name']);
  // Tab too belongs to the dialog, and goes from its input to its button rather than leaving the
  // menu.
  await pressKeys('Tab');
  expect(focused()?.textContent).toBe('Done');
  await pressKeys('Escape');

  // This input stands in the menu itself, not in a popup of its own. Typing `a new` must not jump
  // to the item `New`, though the letters fit.
  find(container, '[aria-label=Find]').focus();
  await type('a new');
  // A pointer that moves over an item, or away from the menu, must not take the focus from
  // somebody who is typing. The three pieces add up to `a new one` only if each lands in the
  // input.
  await hover(find(container, '[role=menuitem]'));
  await type(' on');
  await hover({ x: 900, y: 600 });
  await type('e');
  expect([field().ariaLabel, field().value]).toEqual(['Find', 'a new one']);
  // An up arrow has no use in a single line of text, so here it does lead from the input to an
  // item.
  await pressKeys('ArrowUp');
  expect(focused()?.textContent).toBe('New');
  expect(chosen).not.toHaveBeenCalled();
});

// An element that is taken out of the document or hidden loses its focus, and a popover that is
// taken out is closed by the browser. Whoever has a dialog open should notice none of this when
// the list around it changes.
test.each(['moved', 'hidden'])('what is open stays when its row is %s', async (how) => {
  const rows = (ids: string[], hidden = false) =>
    ids.map((id) => (
      <li key={id} hidden={hidden && id === 'a'}>
        <Dialog>
          <DialogTrigger id={id}>{id}</DialogTrigger>
          <DialogBackdrop id={`${id}-behind`} />
          <DialogContent id={`${id}-dialog`}>
            <input id={`${id}-name`} />
            <Popover>
              <PopoverTrigger id={`${id}-more`}>More</PopoverTrigger>
              <PopoverContent id={`${id}-popover`}>
                <input id={`${id}-search`} />
              </PopoverContent>
            </Popover>
          </DialogContent>
        </Dialog>
      </li>
    ));
  const { container, update } = mount(rows(['a', 'b']));
  await press(find(container, '#a'));
  await press(find(container, '#a-more'));
  await expect.poll(() => focused()?.id).toBe('a-search');
  await type('an');
  // The ids come in document order. Both dialog and popover stay within their row, so moving the
  // row keeps their order and the lists can be compared.
  const shown = () => [...document.querySelectorAll(':popover-open')].map(({ id }) => id);
  const before = shown();

  if (how === 'moved') {
    // Both rows keep their keys, so React moves elements instead of making new ones. It leaves `b`
    // where it is and puts `a` behind it, which makes the row with the open dialog the one that is
    // moved.
    update(rows(['b', 'a']));
  } else {
    update(rows(['a', 'b'], true));
    // While the row is hidden nobody can see or close the dialog, so it must not block the rest of
    // the page. Waiting for this also makes sure that the hiding took effect before the row is
    // shown again.
    await expect.poll(() => container.querySelector('[inert]')).toBeNull();
    update(rows(['a', 'b']));
  }
  await expect.poll(shown).toEqual(before);
  await expect.poll(() => focused()?.id).toBe('a-search');
  // With the dialog back, the other row is blocked again.
  await expect.poll(() => find(container, '#b').closest('[inert]')).not.toBeNull();
  // The text goes from `an` to `ann`, so it is the same input with what was typed before, and the
  // focus really is in it.
  await type('n');
  expect(find(container, '#a-search')).toMatchObject({ value: 'ann' });
  const { x, y } = find(container, '#a-search').getBoundingClientRect();
  // Reopened in the wrong order, the dialog or its backdrop would lie over the popover. Looking up
  // what is at a point inside the input shows that the popover is on top.
  expect(document.elementFromPoint(x + 2, y + 2)?.id).toBe('a-search');
  // One Escape closes one layer, the innermost first, and each gives the focus back to its own
  // trigger.
  await pressKeys('Escape');
  await expect.poll(() => focused()?.id).toBe('a-more');
  await pressKeys('Escape');
  await expect.poll(() => focused()?.id).toBe('a');
  expect(shown()).toEqual([]);
});

/**
 * The dialog has no trigger of its own and stands beside the menu, not in it. The item that opens
 * it goes away with the menu, so the focus cannot return to the element that had it when the
 * dialog opened.
 */
function Renaming({ trigger }: { readonly trigger: ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Menu>
        {trigger}
        <MenuContent>
          <MenuItem onSelect={() => setOpen(true)}>Rename…</MenuItem>
        </MenuContent>
      </Menu>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <input id="name" />
        </DialogContent>
      </Dialog>
      <button type="button" id="after">
        After
      </button>
    </>
  );
}

// The focus should go back to where the menu was opened. A plain area cannot take it, so there it
// goes to the next element that can, the button after it.
test.each([
  { from: 'a button', trigger: <MenuTrigger id="trigger">More</MenuTrigger>, back: 'trigger' },
  {
    from: 'an area that cannot take the focus',
    trigger: <MenuContextTrigger id="trigger">A message</MenuContextTrigger>,
    back: 'after',
  },
])('a dialog that a menu of $from opened gives the focus back', async ({ trigger, back }) => {
  const { container } = mount(<Renaming trigger={trigger} />);
  // A context menu opens with the right button, an ordinary one with the left.
  const button = back === 'trigger' ? 'left' : 'right';
  await press(find(container, '#trigger'), { button });
  await pressKeys('ArrowDown', 'Enter');
  await expect.poll(() => focused()?.id).toBe('name');
  await pressKeys('Escape');
  await expect.poll(() => focused()?.id).toBe(back);
});

/** A message that goes together with its menu, and with the question that the menu asked. */
function Message() {
  // Choosing the item sets `asks`, which opens the question. The answer resolves to `false`, which
  // goes straight to `setThere`, and menu, trigger and dialog all leave the page in one go.
  const [asks, setAsks] = useState(false);
  const [there, setThere] = useState(true);
  if (!there) return undefined;
  return (
    <>
      <Menu>
        <MenuTrigger id="more">More</MenuTrigger>
        <MenuContent>
          <MenuItem onSelect={() => setAsks(true)}>Delete</MenuItem>
        </MenuContent>
      </Menu>
      <Dialog open={asks} onOpenChange={setAsks}>
        <DialogBackdrop />
        <DialogContent>
          <DialogClose id="yes" action={() => Promise.resolve(false).then(setThere)} />
        </DialogContent>
      </Dialog>
    </>
  );
}

// The dialog would give the focus back to the menu's trigger, but that is deleted together with
// the dialog. Without a place to go on, somebody at the keyboard would have to start again at the
// top of the page.
test('the focus goes on to the next message from one that was deleted after a question', async () => {
  const { container } = mount(
    <>
      <Message />
      <button type="button" id="next" />
    </>,
  );
  find(container, '#more').focus();
  // The first Enter opens the menu with its item focused, the second chooses that item.
  await pressKeys('Enter', 'Enter');
  await expect.poll(() => focused()?.id).toBe('yes');
  await pressKeys('Enter');
  await expect.poll(() => focused()?.id).toBe('next');
});

/** Its owner keeps it open, whatever is pressed outside. */
function Asking() {
  // Requests to open are followed and requests to close are ignored, so only the button inside can
  // close the popover.
  const [open, setOpen] = useState(false);
  return (
    <>
      <Popover open={open} onOpenChange={(next) => next && setOpen(true)}>
        <PopoverTrigger id="open">Edit</PopoverTrigger>
        <PopoverContent>
          <button type="button" id="done" onClick={() => setOpen(false)} />
        </PopoverContent>
      </Popover>
      <input id="beside" />
    </>
  );
}

// Pressing the input beside asks the popover to close, which its owner refuses. When the button
// inside closes it later, that button disappears while it has the focus, and the trigger must get
// it even though something outside was pressed in between.
test('an owner who keeps a popover open and closes it later gets the focus back', async () => {
  const { container } = mount(<Asking />);
  await press(find(container, '#open'));
  await press(find(container, '#beside'));
  await press(find(container, '#done'));
  await expect.poll(() => container.querySelector('#done')).toBeNull();
  expect(focused()?.id).toBe('open');
});

// The triggers hold nothing but a picture, so there is no text to name them by. The tooltip gives
// the trigger its name, and the popover or menu takes its name from the trigger in turn.
test('what opens from an icon is named as the icon is, by its tooltip', async () => {
  const { container } = mount(
    <>
      <Popover>
        <Tooltip>
          <TooltipTrigger render={<PopoverTrigger id="pins" />}>
            <svg />
          </TooltipTrigger>
          <TooltipContent>Pinned messages</TooltipContent>
        </Tooltip>
        <PopoverContent>None yet</PopoverContent>
      </Popover>
      <Menu>
        <Tooltip>
          <TooltipTrigger render={<MenuTrigger id="more" />}>
            <svg />
          </TooltipTrigger>
          <TooltipContent>More</TooltipContent>
        </Tooltip>
        <MenuContent>
          <MenuItem>Leave</MenuItem>
        </MenuContent>
      </Menu>
    </>,
  );
  await press(find(container, '#pins'));
  expect(await heard(find(container, '[role=dialog]'))).toMatchObject({ name: 'Pinned messages' });
  await press(find(container, '#more'));
  expect(await heard(find(container, '[role=menu]'))).toMatchObject({ name: 'More' });
});

// The popover stands inside the form in the document, so the browser counts its inputs among those
// of the form. Enter in the search would then send a message that is only half written.
test('Enter in a popover sends no form around its trigger', async () => {
  const sent = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const { container } = mount(
    <form onSubmit={sent}>
      <input name="message" />
      <Popover>
        <PopoverTrigger id="emoji">Emoji</PopoverTrigger>
        <PopoverContent>
          <input id="search" />
          <input type="submit" id="send" />
        </PopoverContent>
      </Popover>
    </form>,
  );
  await press(find(container, '#emoji'));
  await expect.poll(() => focused()?.id).toBe('search');
  await pressKeys('Enter');
  expect(sent).not.toHaveBeenCalled();
  // The submit button in the popover still belongs to the form. Pressing it is a clear wish to
  // send, so it works, and sends once.
  await pressKeys('Tab', 'Enter');
  expect(sent).toHaveBeenCalledOnce();
});

// A dialog asks for something of its own, so it is cut off further than a popover: its inputs,
// changes and submits all stay away from the outer form. React would otherwise pass both events up
// to the `heard` handlers.
test('a dialog belongs to no form around its trigger', async () => {
  const heard = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const saved = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const { container } = mount(
    <form onSubmit={heard} onChange={heard}>
      <input name="server" defaultValue="Plants" />
      <Dialog>
        <DialogTrigger id="add">Add a channel</DialogTrigger>
        <DialogContent>
          <input name="channel" id="channel" required />
          <form onSubmit={saved}>
            <input id="topic" />
          </form>
          <form method="dialog">
            <button type="submit" id="done">
              Done
            </button>
          </form>
        </DialogContent>
      </Dialog>
      <button type="submit">Save</button>
    </form>,
  );
  const form = find(container, 'form');
  await press(find(container, '#add'));
  await expect.poll(() => focused()?.id).toBe('channel');
  await type('roses');
  await pressKeys('Enter');
  // The `channel` input has a name and a value and is still left out of the form's data, and Enter
  // in it has sent nothing.
  expect([...new FormData(form)]).toEqual([['server', 'Plants']]);
  // Tab leads to the topic, whose own form is submitted by Enter. The outer form must not hear of
  // it, though it stands around the inner one.
  await pressKeys('Tab', 'Enter');
  expect(saved).toHaveBeenCalledOnce();
  // A form with the method `dialog` closes the dialog that it is in, and the focus returns to the
  // trigger.
  await press(find(document, '#done'));
  await expect.poll(() => focused()?.id).toBe('add');
  expect(heard).not.toHaveBeenCalled();
  await press(find(container, '[type=submit]'));
  expect(heard).toHaveBeenCalledOnce();
});
