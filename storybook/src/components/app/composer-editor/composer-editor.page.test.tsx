/*
 * Tests the message editor in a real page, with keys, input methods and menus. A small parent
 * component holds the text as state, as an app would, and three triggers offer people, commands
 * and emoji from fixed lists. Most tests mount it, type, and compare the text the editor reported
 * with the chips or menu rows on the page. Changes from outside go through a setter that the
 * parent leaves in a shared variable, so only one composer should be mounted at a time.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import {
  ComposerEditor,
  useComposerController,
} from '#storybook/src/components/app/composer-editor/composer-editor.tsx';
import type { ComposerTrigger } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { holdKey, pressKeys, type, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { hearAnnouncements } from '#weftkit/testing/questions.ts';
import '#storybook/src/styles.css';

/**
 * Chosen to overlap: "ad" finds the first three, and "Ada" is a whole name as well as the start of
 * another.
 */
const names = ['Ada', 'Ada Lovelace', 'Adam', 'Zoë Quinn'];

const people: ComposerTrigger = {
  char: '@',
  // Ignores case on both sides and matches anywhere in the name. The id is made from the name:
  // "Ada Lovelace" becomes "ada-lovelace".
  search: (query) =>
    names
      .filter((name) => name.toLowerCase().includes(query.toLowerCase()))
      .map((name) => ({
        key: name,
        label: name,
        reference: { kind: 'person', id: name.toLowerCase().replace(' ', '-'), label: name },
        member: { name, initials: name.charAt(0) },
      })),
};

const commands: ComposerTrigger = {
  char: '/',
  boundary: 'start',
  search: (query) =>
    ['/bot', '/poll']
      .filter((name) => name.includes(query))
      .map((label) => ({ key: label, label })),
};

const emoji: ComposerTrigger = {
  char: ':',
  minQuery: 2,
  // Answers the same whatever the query is, so whether a row shows depends on minQuery and loading
  // alone.
  search: () => [{ key: 'rocket', label: 'rocket', emoji: '🚀', insert: '🚀' }],
};

type Composer = {
  start?: string;
  maxLength?: number;
  sent?: string[];
  triggers?: ComposerTrigger[];
  onText?: (text: string) => void;
};

/**
 * Replaces the text as a parent would, without onText hearing of it.
 */
let setOutside: (text: string) => void;

/**
 * Focuses its field on mounting, as the gestures in the tests name no target.
 */
function Composer({
  start = '',
  maxLength,
  sent = [],
  triggers = [people, commands, emoji],
  onText,
}: Composer) {
  const [text, setText] = useState(start);
  const controller = useComposerController();
  setOutside = setText;
  return (
    <ComposerEditor
      text={text}
      onTextChange={(next) => {
        onText?.(next);
        setText(next);
      }}
      controller={controller}
      triggers={triggers}
      onChoose={({ label }) => label === '/bot'}
      onSubmit={() => {
        // Clearing the state here doesn't call onText, so a test can still read what was last
        // reported after sending.
        sent.push(text);
        setText('');
      }}
      maxLength={maxLength}
      placeholder="Message #team"
      aria-label="Message"
      ref={(field) => field?.focus()}
    />
  );
}

/**
 * Its own sent and onText come after the spread and win over any in the props.
 */
function mountComposer(props: Composer = {}) {
  let text = props.start ?? '';
  const sent: string[] = [];
  const { container, update } = mount(
    <Composer {...props} sent={sent} onText={(next) => (text = next)} />,
  );
  // The text of a chip includes the initials of its member, if it has one: "A" and "Ada Lovelace"
  // read "AAda Lovelace".
  const chips = () =>
    Array.from(container.querySelectorAll('[data-slot=reference]'), (chip) => chip.textContent);
  return {
    container,
    update,
    sent,
    text: () => text,
    chips,
    field: find(container, '[role=textbox]'),
  };
}

const ADA = '[@Ada Lovelace](person:ada-lovelace)';
/**
 * Looks through the whole document, not just the container, and counts only options of an open
 * menu.
 */
const rows = () =>
  document.querySelectorAll('[data-slot=trigger-menu-content][data-open] [role=option]').length;

test('a name is chosen with Enter, which sends nothing however long it is held', async () => {
  const { text, chips, sent } = mountComposer();
  await type('hi @ad');
  // Goes from "Ada", the first of three matches, to "Ada Lovelace".
  await pressKeys('ArrowDown');
  // Repeats the key: the first press chooses, and the repeats must not count as sending.
  const release = await holdKey('Enter', 20);
  await release();
  expect([text(), sent]).toEqual([`hi ${ADA} `, []]);
  expect(chips()).toEqual(['AAda Lovelace']);
  await type('!');
  await pressKeys('Enter');
  expect([text(), sent]).toEqual([`hi ${ADA} !`, [`hi ${ADA} !`]]);
  expect(chips()).toEqual([]);
});

test('a name that is typed becomes a chip when its word ends, and undo gives the name back', async () => {
  const said = hearAnnouncements();
  const { text, chips } = mountComposer();
  await type('(@zoë quinn');
  expect(chips()).toEqual([]);
  await type(')');
  // The id is percent-encoded in the text, so "ë" is written as "%C3%AB". The bracket that ended
  // the word stays behind the chip.
  await expect.poll(text).toBe('([@Zoë Quinn](person:zo%C3%AB-quinn))');
  await expect.poll(() => said.at(-1)).toBe('Inserted person @Zoë Quinn');
  // Takes back the chip but not the typing. The words typed afterwards must not turn the name into
  // a chip again.
  await pressKeys('Control+z');
  expect(text()).toBe('(@zoë quinn)');
  await type(' ok');
  await pressKeys('Enter');
  expect(text()).toBe('(@zoë quinn) ok');
});

// Only a whole name becomes a chip, so "Ad" stays text, and so does an "@" inside a word. The
// space after "Ada" already ends a name, which leaves "Lovelace" as plain text.
test.each([
  { typed: '@Adam ', text: '[@Adam](person:adam) ' },
  { typed: '@Ad ', text: '@Ad ' },
  { typed: 'me@adam ', text: 'me@adam ' },
  { typed: '@Ada Lovelace ', text: '[@Ada](person:ada) Lovelace ' },
])('"$typed" reads "$text"', async ({ typed, text: expected }) => {
  const { text } = mountComposer();
  await type(typed);
  await expect.poll(text).toBe(expected);
});

test('a draft shows its chips, also of names that are known only later', async () => {
  const { text, chips, update } = mountComposer({ start: `${ADA} and @Adam, hi`, triggers: [] });
  expect(chips()).toEqual(['Ada Lovelace']);
  let told = '';
  // Same component in the same place, so its state survives and the empty start is ignored.
  // Reports now go to told, while text() stays at the draft. Only the chip made now has initials,
  // since no people were known when the first was drawn.
  update(<Composer start="" triggers={[people]} onText={(next) => (told = next)} />);
  await expect.poll(() => told).toBe(`${ADA} and [@Adam](person:adam), hi`);
  expect(chips()).toEqual(['Ada Lovelace', 'AAdam']);
  expect(text()).toContain('@Adam');
  setOutside('new');
  await expect.poll(() => find(document.body, '[role=textbox]').textContent).toBe('new');
});

test('a text that arrives in the middle of a word takes the word along', async () => {
  const { text, field } = mountComposer({ start: 'old' });
  await pressKeys('End');
  await typeThroughInputMethod(['に', 'にほ']);
  setOutside(`new ${ADA}`);
  // A fixed wait, because polling can't show that something doesn't happen: the new text has to
  // hold off while the word is still being composed.
  await new Promise((done) => setTimeout(done, 50));
  expect(field.textContent).toBe('oldにほ');
  // Ends the composition. Only then does the outside text replace "old", with the finished word
  // after it.
  await typeThroughInputMethod([], '日本');
  await expect.poll(text).toBe(`new ${ADA}日本`);
  expect(field.textContent).toContain('日本');
});

test('commands are for the start, emoji for two letters, and some choices write nothing', async () => {
  const { text } = mountComposer();
  await type(':r');
  // One letter is below the minQuery of 2.
  expect(rows()).toBe(0);
  await type('o');
  expect(rows()).toBe(1);
  await pressKeys('Tab');
  expect(text()).toBe('🚀');
  await type(' /');
  expect(rows()).toBe(0);
  // Selects everything, so the slash typed next stands at the start, where commands are allowed.
  await pressKeys('Control+a');
  await type('/b');
  expect(rows()).toBe(1);
  await pressKeys('Enter');
  // onChoose returned true for "/bot", so the editor leaves the typed "/b" alone and just closes
  // the menu.
  expect([text(), rows()]).toEqual(['/b', 0]);
});

test('what has to be loaded first shows without another letter', async () => {
  let found: ReturnType<typeof emoji.search> = [];
  const { promise, resolve } = Promise.withResolvers<void>();
  // Pending while nothing is found, and undefined once there is something, which means there is
  // nothing left to wait for.
  const load = () => (found.length ? undefined : promise);
  mountComposer({ triggers: [{ ...emoji, load, search: () => found }] });
  await type(':ro');
  // Filled before the promise resolves, so that the search which follows finds it.
  found = emoji.search('ro');
  resolve();
  await expect.poll(rows).toBe(1);
});

test('who leaves while names are offered is offered no more, and slow sources are asked once', async () => {
  let loads = 0;
  const slow: ComposerTrigger = {
    ...emoji,
    load() {
      loads++;
      // Stays pending for good, so a second request could only come from the editor asking again.
      return new Promise(() => {});
    },
  };
  // Narrows the people to those who are left. The array is new on every call but holds the same
  // slow trigger, which must not be loaded again for that.
  const only = (left: string[]): ComposerTrigger[] => [
    { ...people, search: (query) => people.search(query).filter(({ key }) => left.includes(key)) },
    slow,
  ];
  const { update } = mountComposer({ triggers: only(names) });
  await type('@ad');
  await expect.poll(rows).toBe(3);
  await pressKeys('ArrowDown');
  // Removes "Ada Lovelace", the very row that ArrowDown has just highlighted.
  update(<Composer triggers={only(['Ada', 'Adam'])} />);
  await expect.poll(rows).toBe(2);
  await pressKeys('Escape');
  await type(' :ro');
  await expect.poll(() => loads).toBe(1);
  update(<Composer triggers={only(['Ada'])} />);
  await type(' @ad');
  await expect.poll(rows).toBe(1);
  expect(loads).toBe(1);
});

test('too long a text is refused, but can always be made shorter', async () => {
  // Starts one over the limit, as a draft may.
  const { text, field } = mountComposer({ start: '123456', maxLength: 5 });
  await pressKeys('End');
  await type('7');
  expect(field.textContent).toBe('123456');
  // Goes from "123456" to "1234", takes the 8 as the fifth character, and refuses the 9.
  await pressKeys('Backspace', 'Backspace', '8', '9');
  expect(text()).toBe('12348');
  expect(field.textContent).toBe('12348');
});

test.each(['light', 'dark'])('everybody can write in the %s theme', async (theme) => {
  document.documentElement.style.colorScheme = theme;
  const { container } = mountComposer({ start: `${ADA} ` });
  await pressKeys('End');
  await type('@a');
  expect(rows()).toBeGreaterThan(1);
  expect(await faults(container)).toEqual([]);
});
