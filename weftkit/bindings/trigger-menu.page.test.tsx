/*
 * Types into a token input or a plain field with a trigger menu and checks the list, the text and
 * what is sent or told. `mountEditor` and `mountField` leave the field focused, so tests can type
 * straight away. `shown` reads the options from the whole document, and each test compares them
 * with the text left in the field. Later tests cover slow answers, items with arguments, a dialog
 * around the menu and opening it from code.
 */
import { StrictMode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import type { Token } from '#common/texts/token.ts';
import { Dialog, DialogContent } from '#weftkit/bindings/dialog.tsx';
import {
  createTokenInputController,
  TokenInput,
  type TokenInputController,
  TokenInputEditor,
} from '#weftkit/bindings/token-input.tsx';
import {
  createTriggerMenuController,
  TriggerMenu,
  TriggerMenuContent,
  TriggerMenuHint,
  TriggerMenuInput,
  TriggerMenuList,
  type TriggerMenuProps,
} from '#weftkit/bindings/trigger-menu.tsx';
import {
  offsetText,
  type Segments,
  toText,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TriggerRule } from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import {
  holdKey,
  press,
  pressKeys,
  type,
  typeThroughInputMethod,
} from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

/**
 * Two names share their beginning, so "ad" leaves two to choose from and "z" one.
 */
const people: TriggerRule = { char: '@', items: ['Ada', 'Adam', 'Zoe'] };

/**
 * The highlighted option is marked with ">", so one comparison covers the order, the filter and
 * the choice.
 */
const shown = () =>
  Array.from(document.querySelectorAll('[role=option]:not([hidden])'), (option) =>
    option.hasAttribute('data-highlighted') ? `> ${option.textContent}` : option.textContent,
  );

/** A token input with a menu, focused. */
function mountEditor(props: TriggerMenuProps, onSubmit?: (text: string) => void) {
  const input = createTokenInputController();
  const { container, unmount } = mount(
    <TokenInput
      controller={input}
      {...(onSubmit && { onSubmit: (value) => onSubmit(toText(value)) })}
    >
      <TokenInputEditor aria-label="Message" />
      <TriggerMenu {...props} />
      <button type="button">Elsewhere</button>
    </TokenInput>,
  );
  // The controller has an input to focus only once the tree is mounted.
  input.focus();
  // A token counts as one placeholder character, written here as "*": "hi * " is a token between
  // two blanks.
  const text = () => offsetText(input.getValue() ?? []).replaceAll('\uFFFC', '*');
  return { input, text, unmount, field: find(container, '[role=textbox]'), container };
}

/** A plain field of several lines with a menu, focused. */
function mountField(props: TriggerMenuProps) {
  const { container, unmount } = mount(
    <TriggerMenu {...props}>
      <TriggerMenuInput aria-label="Note" />
      <TriggerMenuContent>
        <TriggerMenuList />
      </TriggerMenuContent>
    </TriggerMenu>,
  );
  const field = find(container, 'textarea');
  field.focus();
  return { field, unmount };
}

test('a name is typed, chosen and written as a token; the key that chose does nothing more', async () => {
  const sent: string[] = [];
  const said = hearAnnouncements();
  const { text, field } = mountEditor({ triggers: [people] }, (message) => sent.push(message));
  await type('hi @ad');
  expect(shown()).toEqual(['> Ada', 'Adam']);
  await expect
    .poll(() => said.at(-1))
    .toBe('2 suggestions. Up and Down to choose, Enter to insert');
  expect(await heard(field)).toMatchObject({ role: 'textbox', autocomplete: 'list' });
  // The list has two items and wraps: Down goes to Adam, Down again to Ada, and Up back to Adam.
  await pressKeys('ArrowDown', 'ArrowDown', 'ArrowUp');
  expect(shown()).toEqual(['Ada', '> Adam']);
  expect(field.getAttribute('aria-activedescendant')).toBe(
    document.querySelector('[data-highlighted]')?.id,
  );
  // The first keydown chooses. The repeats of the held key find no menu, and must neither send the
  // message nor break the line.
  const release = await holdKey('Enter', 10);
  await release();
  expect([text(), shown(), sent]).toEqual(['hi * ', [], []]);
  // Enter pressed afresh sends, and the token goes out with both its label and its value.
  await pressKeys('Enter');
  expect(sent).toEqual(['hi [@Adam](mention:Adam) ']);
});

test('a plain field is served as well', async () => {
  const { field } = mountField({ triggers: [people] });
  // A name may follow a bracket as well as a blank.
  await type('(@z');
  expect(shown()).toEqual(['> Zoe']);
  await pressKeys('Tab');
  expect(field.value).toBe('(@Zoe ');
  expect(focused()).toBe(field);
  await type('@');
  // With nothing typed after the "@" all three names are listed, so the second is Adam.
  await press(document.querySelectorAll('[role=option]')[1] as Element);
  expect(field.value).toBe('(@Zoe @Adam ');
  // With the menu closed, Enter is the field's own again and breaks the line.
  await pressKeys('Enter');
  expect(field.value).toBe('(@Zoe @Adam \n');
});

test('Escape turns a suggestion down for good, until it is asked for', async () => {
  const { text, container } = mountEditor({ triggers: [people] });
  let escapes = 0;
  // Listens above the field and counts each Escape that nobody used. 0 means that the menu kept it
  // from whatever is around.
  container.addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.defaultPrevented) escapes++;
  });
  await type('@a');
  await pressKeys('Escape');
  expect([shown(), escapes]).toEqual([[], 0]);
  await type('d');
  expect(shown()).toEqual([]);
  await pressKeys('Control+Space');
  expect(shown()).toEqual(['> Ada', 'Adam']);
  await pressKeys('Escape', 'Backspace', 'Backspace', 'Backspace');
  await type('@a');
  expect([text(), shown()]).toEqual(['@a', ['> Ada', 'Adam']]);
});

test.each([
  { by: 'leaving the field', act: (place: Element) => press(find(place, 'button')) },
  { by: 'moving the caret away', act: () => pressKeys('Home') },
  { by: 'typing what nobody is called', act: () => type('xyz') },
  { by: 'a blank', act: () => type(' ') },
])('$by leaves no menu behind', async ({ act }) => {
  const { container } = mountEditor({ triggers: [people] });
  await type('hi @');
  // Without this, the test would pass even if the menu had never opened.
  expect(shown()).toHaveLength(3);
  await act(container);
  await expect.poll(shown).toEqual([]);
});

test('while a word is being composed, Enter ends it and chooses nothing', async () => {
  const { text } = mountEditor({ triggers: [{ char: '@', items: ['日本', '日光'] }] });
  await type('@');
  // The two readings are only steps on the way. The list is compared with the finished word, which
  // leaves one of the two names.
  await typeThroughInputMethod(['に', 'にほ'], '日本');
  expect([text(), shown()]).toEqual(['@日本', ['> 日本']]);
  await pressKeys('Enter');
  expect(text()).toBe('* ');
});

test('only the newest answer counts, however late the others are', async () => {
  const said = hearAnnouncements();
  // Keeps the open promise of each query, so the test settles them in whatever order it likes.
  const answers = new Map<string, PromiseWithResolvers<string[]>>();
  const load = (query: string) => {
    const answer = Promise.withResolvers<string[]>();
    answers.set(query, answer);
    return answer.promise;
  };
  const { text, container } = mountEditor({ triggers: [{ char: '#', items: load }] });
  await type('#a');
  // The query may be asked for some time after the typing, so the test waits for it before going
  // on.
  await expect.poll(() => answers.has('a')).toBe(true);
  await type('b');
  await expect.poll(() => answers.has('ab')).toBe(true);
  answers.get('ab')?.resolve(['About']);
  await expect.poll(shown).toEqual(['> About']);
  // Both come after the newer answer and must not replace it. The empty query may never have been
  // asked for, hence the `?.`.
  answers.get('a')?.resolve(['Apple']);
  answers.get('')?.resolve(['Zebra']);
  // About would fit "abo" too, but it answered "ab", and the list stays empty until the new query
  // has its own answer.
  await type('o');
  expect(shown()).toEqual([]);
  // There is nothing to choose, so Enter breaks the line, and the next "#" starts on a fresh one.
  await pressKeys('Enter');
  expect(text()).toBe('#abo\n');
  await type('#x');
  await expect.poll(() => answers.has('x')).toBe(true);
  answers.get('x')?.reject(new Error('offline'));
  await expect.poll(() => said.at(-1)).toBe("Couldn't load");
  await type('y');
  await expect.poll(() => answers.has('xy')).toBe(true);
  // Leaves the field while "xy" is still open, so that its answer comes too late.
  await press(find(container, 'button'));
  answers.get('xy')?.resolve(['Xylophone']);
  // Nothing happening can't be polled for, so a late menu gets 50 ms to appear.
  await new Promise((done) => setTimeout(done, 50));
  expect(shown()).toEqual([]);
});

/**
 * The first argument must be one of its two items; the second has none and takes free text, with
 * its hint shown in place of its name.
 */
const remind: TriggerRule = {
  char: '/',
  boundary: 'start',
  items: [
    {
      value: 'remind',
      label: 'remind',
      arguments: [
        { name: 'who', items: ['me', 'team'], required: true, allowCustomValue: false },
        { name: 'what', hint: 'a few words' },
      ],
    },
    { value: 'me', label: 'me', after: 'continue' },
  ],
};

test('names may come and go while somebody looks for one', async () => {
  // Gives the same tree with a new list, so an update reaches the menu that is already in use.
  const editor = (items: string[]) => (
    <TokenInput>
      <TokenInputEditor aria-label="Message" />
      <TriggerMenu triggers={[{ char: '@', items }]} />
    </TokenInput>
  );
  const { container, update } = mount(editor([]));
  find(container, '[role=textbox]').focus();
  await type('@a');
  expect(shown()).toEqual([]);
  update(editor(['Ada', 'Adam', 'Zoe']));
  await expect.poll(shown).toEqual(['> Ada', 'Adam']);
  await pressKeys('ArrowDown');
  // Adam was highlighted and is gone now. The highlight goes to an item that is left, so Enter
  // still has something to choose.
  update(editor(['Ada', 'Zoe']));
  await expect.poll(shown).toEqual(['> Ada']);
});

test('an item leads through its arguments, and back', async () => {
  const onSelect = vi.fn();
  const { text, container } = mountEditor({
    triggers: [remind],
    onSelect,
    children: <TriggerMenuHint text />,
  });
  const hint = () => container.querySelector('[data-slot=trigger-menu-hint]')?.textContent;
  // Enter writes the whole command and a blank, then goes on to the first argument instead of
  // making a token.
  await type('/re');
  await pressKeys('Enter');
  expect([text(), shown()]).toEqual(['/remind ', ['> me', 'team']]);
  expect(hint()).toBe('<who> a few words');
  // "x" is neither of the two items and no other value is allowed, so Enter changes nothing.
  await type('x');
  await pressKeys('Enter');
  expect(text()).toBe('/remind x');
  await pressKeys('Backspace');
  await type('te');
  await pressKeys('Tab');
  expect([text(), shown()]).toEqual(['/remind team ', []]);
  // Removing the blank puts the caret back at the end of "team", which opens the first argument
  // again with that as its query.
  await pressKeys('Backspace');
  expect(shown()).toEqual(['> team']);
  await pressKeys('Tab');
  // The blank within these words doesn't end the argument, since it's the last one and takes free
  // text.
  await type('tidy up');
  expect(hint()).toBeUndefined();
  // With the last argument given, Enter turns the whole command into one token and reports both
  // values by name.
  await pressKeys('Enter');
  expect(text()).toBe('* ');
  expect(onSelect).toHaveBeenCalledWith(
    'remind',
    expect.objectContaining({ arguments: { who: 'team', what: 'tidy up' } }),
  );
});

test('whoever hears of a choice may write something else, or nothing', async () => {
  const { text } = mountEditor({
    triggers: [people],
    onSelect: (value, details) => {
      if (value === 'Ada') details.insert('Countess');
      else details.preventDefault();
    },
  });
  await type('@ad');
  await pressKeys('Enter');
  expect(text()).toBe('Countess');
  await type(' @z');
  await pressKeys('Enter');
  expect([text(), shown()]).toEqual(['Countess @z', []]);
});

const bold = ({ label }: Token) => <b>{label}</b>;

/** React mounts everything twice here, as it does while we develop. */
function DialogWithEditor({ input, told }: { input: TokenInputController; told: string[] }) {
  // The value is held outside the input, so each edit goes through React state and comes back as a
  // prop.
  const [value, setValue] = useState<Segments>([{ type: 'tag', value: 'x', label: '#x' }]);
  return (
    <StrictMode>
      <Dialog defaultOpen onOpenChange={(_open, { reason }) => told.push(reason)}>
        <DialogContent aria-label="Write">
          <TokenInput value={value} onValueChange={setValue} controller={input} renderToken={bold}>
            <TokenInputEditor />
            <TriggerMenu triggers={[people]} />
          </TokenInput>
        </DialogContent>
      </Dialog>
    </StrictMode>
  );
}

test('in a dialog, Escape and presses are first for the menu', async () => {
  const input = createTokenInputController();
  const told: string[] = [];
  const { container } = mount(<DialogWithEditor input={input} told={told} />);
  await press(find(container, '[role=textbox]'));
  input.focus({ at: 'end' });
  await type(' @');
  await expect.poll(shown).toHaveLength(3);
  // The menu takes this Escape. Its "@" stays in the text, which is why the label below has one
  // before Zoe.
  await pressKeys('Escape');
  await type(' @');
  await expect.poll(shown).toHaveLength(3);
  await press(document.querySelectorAll('[role=option]')[2] as Element);
  const chips = () => Array.from(container.querySelectorAll('b'), (chip) => chip.textContent);
  // The chips are drawn by `renderToken`, so this also shows that a token chosen from the menu
  // gets its looks.
  await expect.poll(chips).toEqual(['#x', 'Zoe']);
  // Neither the Escape nor the press on an option has reached the dialog, so no reason was told.
  expect([input.getLabel(), told]).toEqual(['#x @ Zoe ', []]);
  // With no menu open, the same key now closes the dialog.
  await pressKeys('Escape');
  expect(told).toEqual(['escape-key']);
});

test('it opens from code with a trigger of its own, and all goes with it', async () => {
  // Has to be called before mounting, so that what the page had already isn't counted.
  const left = countLeftovers();
  const controller = createTriggerMenuController();
  const { text, unmount } = mountEditor({ triggers: [people], controller });
  // The promise settles when the menu closes, so awaiting it here would never end.
  const closed = controller.open();
  await expect.poll(shown).toHaveLength(3);
  // Nobody typed a trigger, so the menu wrote its own.
  expect(text()).toBe('@');
  await pressKeys('ArrowDown', 'Enter');
  expect(await closed).toMatchObject({ reason: 'item-press' });
  expect(text()).toBe('* ');
  // The menu is open again when the tree goes, so its listeners and observers have to go with it.
  await type('@');
  unmount();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});
