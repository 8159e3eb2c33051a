/*
 * Drives the card text editor in a browser page with key presses, pastes and clicks, and compares
 * the Markdown that gets stored. Simple cases mount one editor over an in-memory text, whose saves
 * come back to it as its new `detail`. The cases with several people use `openWindows`, which
 * mounts one editor per person in the same page, each with its own room and sockets to one shared
 * backend. Letters travel between those windows through the rooms, while the stored text is a
 * separate path that the windows share. Most tests move focus out of the field before they look at
 * the stored text, because saving follows from leaving.
 */
import { StrictMode, useSyncExternalStore } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import type { Reference } from '#common/texts/references.ts';
import { createWatchers } from '#common/watchers.ts';
import { systemClock } from '#realtime/clock.ts';
import { createRpc } from '#realtime/rpc.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createCardTextRoom } from '#src/card-text/card-text-room.ts';
import { CardTextEditing } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';
import { CardTextEditor } from '#storybook/src/components/app/card-text-editor/card-text-editor.tsx';
import { MentionCards } from '#storybook/src/components/app/message/mention.tsx';
import { References } from '#storybook/src/components/app/reference-chip/references-context.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { holdTime } from '#weftkit/testing/time.ts';
import '#storybook/src/styles.css';

const ada: Reference = { kind: 'person', id: 'u1', label: 'Ada' };
const search = (query: string, char: string) => (char === '@' && query === 'ad' ? [ada] : []);

/** The stored text of a card, which every window knows. */
function createStoredText(detail: string) {
  const watchers = createWatchers();
  const saves: string[] = [];
  let stored = detail;
  const change = (next: string) => {
    stored = next;
    watchers.notify();
  };
  return {
    get: () => stored,
    subscribe: watchers.add,
    saves,
    /** Somebody else changes it, such as a bot. */
    change,
    // A save is recorded and then told to every subscriber, just like a change by somebody else.
    // `change` alone leaves `saves` as it was, so `saves` holds only what editors wrote.
    save(next: string) {
      saves.push(next);
      change(next);
    },
  };
}

type Stored = ReturnType<typeof createStoredText>;

/**
 * Reads the stored text as a subscription, so a save or a bot's change renders the editor again
 * with the new `detail`.
 */
const Card = ({ stored, surface = 'card:c:t' }: { stored: Stored; surface?: string }) => (
  <CardTextEditor
    surface={surface}
    detail={useSyncExternalStore(stored.subscribe, stored.get)}
    onSave={stored.save}
  />
);

/**
 * The text field may appear some time after mounting, so this waits for it and then looks it up
 * again.
 */
const editorIn = async (container: HTMLElement) => {
  const field = () => container.querySelector<HTMLElement>('[role=textbox]');
  await expect.poll(field).not.toBeNull();
  return field() as HTMLElement;
};

/** Windows of several people that show one card. */
async function openWindows(detail: string, count: number) {
  const backend = await startPageBackend();
  const stored = createStoredText(detail);
  const names = Array.from({ length: count }, (_, index) => `person${index}`);
  // Every person gets an address of their own, which their window's sockets use below.
  const people = await Promise.all(names.map((name) => backend.newPerson(name)));
  const [first] = people;
  const channels = await createRpc({ baseUrl: first?.address ?? '' }).servers.channels();
  const project = channels.find(({ bot_project }) => bot_project);
  const surface = `card:${project?._id}:ticket`;

  const windows = await Promise.all(
    people.map(async ({ address }) => {
      let offline = false;
      // Sockets are added and not removed. Closing one that has already closed does nothing, so
      // `goOffline` can go through the whole set.
      const open = new Set<WebSocket>();
      const sockets = {
        openSocket(url: string) {
          // Read anew for each connection: while offline, a new socket is sent to an address other
          // than the backend's, so attempts to reconnect don't reach it.
          const socket = new WebSocket(offline ? 'ws://127.0.0.1:9' : url);
          open.add(socket);
          return socket;
        },
        // Replaces only the first "http", which turns "http:" into "ws:" and "https:" into "wss:".
        socketUrl: (path: string) => `${address.replace('http', 'ws')}${path}`,
        clock: systemClock,
        surroundings: createFakeSurroundings(),
        onAccountChange: () => () => {},
      };
      // Each window makes its own room instead of asking `cardTextRoom`, which would hand the same
      // one to all windows of this page. Drafts are empty and never kept, so words can pass
      // between windows only through the backend.
      const room = createCardTextRoom(surface, sockets, { getDraft: () => '', saveDraft() {} });
      const { container, unmount } = mount(
        <StrictMode>
          <CardTextEditing value={{ room: () => room }}>
            <Card stored={stored} surface={surface} />
          </CardTextEditing>
        </StrictMode>,
      );
      const field = await editorIn(container);
      return {
        field,
        container,
        unmount,
        goOffline(next: boolean) {
          // The flag is set before the sockets close, so that a reconnect caused by the closing
          // already finds the window offline. Going online opens nothing by itself; the room's
          // next attempt gets through.
          offline = next;
          if (next) for (const socket of open) socket.close();
        },
      };
    }),
  );
  // One line for each top-level block of a field, without its formatting: "The shelf is **oak**."
  // and "The end" give "The shelf is oak.\nThe end".
  const texts = () => windows.map(({ field }) => Array.from(field.children, wordsOf).join('\n'));
  return { stored, windows, texts, backend };
}

const wordsOf = ({ textContent }: Element) => textContent;

/**
 * Mixes bold, a table, an image, a list with `*`, a spoiler and a fence of tildes. The tests
 * compare the whole string, so a single marker written in another way makes them fail.
 */
const RICH =
  'Hello **world**\n\n| a | b |\n|---|---|\n| 1 | 2 |\n\n![x](https://a.example/x.png)\n\n* ||secret||\n\n~~~js\nlet a;\n~~~';

test('a description is written as rich text, and what nobody touched stays as it was', async () => {
  const stored = createStoredText(RICH);
  const { container } = mount(
    <References value={{ search }}>
      <Card stored={stored} />
      <button type="button">Elsewhere</button>
    </References>,
  );
  const field = await editorIn(container);
  // Focusing the button takes the focus from the editor, which is what makes it save.
  const leave = () => find(container, 'button').focus();
  expect(field.querySelector('strong')?.textContent).toBe('world');
  expect(await faults(container)).toEqual([]);
  field.focus();
  leave();
  // Entering and leaving without an edit must not save, not even an equal text.
  expect(stored.saves).toEqual([]);

  field.focus();
  await pressKeys('Control+Home');
  await type('hi @ad');
  await pressKeys('Enter');
  leave();
  // Only the start is new: the typed "hi ", the picked reference and a space. The rest has to
  // match the original character for character.
  expect(stored.saves).toEqual([`hi [@Ada](person:u1) ${RICH}`]);
  // Six typed characters and the pick make seven steps if each counts alone. Eight undos cover
  // them, and the surplus one must not go back past the text that the editor began with.
  field.focus();
  // On a busy page each letter may be a step of its own.
  await pressKeys(...Array(8).fill('Control+z'));
  leave();
  expect(stored.get()).toBe(RICH);
});

test('tasks are ticked where they stand, and begin as they are typed', async () => {
  const stored = createStoredText('- [x] Sand it\n- [ ] Paint it');
  const { container } = mount(
    <>
      <Card stored={stored} />
      <button type="button">Elsewhere</button>
    </>,
  );
  const field = await editorIn(container);
  const leave = () => find(container, 'button').focus();
  expect(await faults(container)).toEqual([]);
  // The box is pressed without entering the text first, and the change is still saved on leaving.
  await press(page.getByRole('checkbox', { name: 'Paint it' }));
  leave();
  expect(stored.get()).toBe('- [x] Sand it\n- [x] Paint it');
  field.focus();
  // Enter at the end of a task begins the next one in the same list, unticked.
  await pressKeys('Control+End', 'Enter');
  await type('Hang it');
  // The first Enter begins an empty task and the second leaves the list, so the typed "[ ] " has
  // to begin a list of its own.
  await pressKeys('Enter', 'Enter');
  await type('[ ] Oil it');
  leave();
  // The new list is written with `*`. In Markdown a different bullet starts a new list, so it
  // stays apart from the one with `-` above it.
  expect(stored.get()).toBe('- [x] Sand it\n- [x] Paint it\n- [ ] Hang it\n\n* [ ] Oil it');
});

test('references stay references between a description and the composer', async () => {
  const stored = createStoredText('see [@Ada](person:u1) **now**');
  const { container } = mount(<Card stored={stored} />);
  const field = await editorIn(container);
  field.focus();
  await pressKeys('Control+a');
  const copied = new DataTransfer();
  // The event carries a `DataTransfer` that the test holds: after a copy it contains what the
  // editor put there, and for a paste the test fills it beforehand.
  const transfer = (kind: 'copy' | 'paste', clipboardData: DataTransfer) =>
    field.dispatchEvent(
      new ClipboardEvent(kind, { clipboardData, bubbles: true, cancelable: true }),
    );
  transfer('copy', copied);
  // Plain text loses the bold but keeps the reference's markup, with the id in it.
  expect(copied.getData('text/plain')).toBe('see [@Ada](person:u1) now');

  const composed = new DataTransfer();
  composed.setData('text/plain', '@Zoë, hi');
  // The id `u2` stands only in the attribute; the visible text and the plain text have just the
  // name. A paste that read either of those would lose the reference.
  composed.setData('text/html', '<span data-ui-tokens="[@Zoë](person:u2), hi">@Zoë, hi</span>');
  // Drops the selection made by Control+a, so that the paste is added at the end and doesn't
  // replace everything.
  await pressKeys('Control+End');
  transfer('paste', composed);
  field.blur();
  expect(stored.get()).toBe('see [@Ada](person:u1) **now**[@Zoë](person:u2), hi');
});

test('three people write one text, one of them offline, and nobody loses a word', async () => {
  const { stored, windows, texts } = await openWindows('The shelf is **oak**.\n\nThe end', 3);
  const [one, two, three] = windows;
  // Waits until the text stands in each window exactly once before anybody goes offline or types.
  await expect.poll(texts).toEqual(Array(3).fill('The shelf is oak.\nThe end'));
  three?.goOffline(true);
  three?.field.focus();
  await pressKeys('Control+End');
  await type(', said the third');

  one?.field.focus();
  await pressKeys('Control+Home');
  await type('One: ');
  // Of this page only the italics survive in the stored text: the heading and the table cell
  // become plain paragraphs.
  const page = '<h2>Read on</h2><table><tr><td>a cell</td></tr></table><p>and <i>more</i></p>';
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', page);
  one?.field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  await expect.poll(() => two?.field.textContent).toContain('and more');
  two?.field.focus();
  // Puts the caret at the end of the first line, right behind the pasted "Read on".
  await pressKeys('Control+Home', 'End');
  // Leaves the input method's word unfinished. It is completed only by the later call, after the
  // third person's words have arrived in this field.
  await typeThroughInputMethod(['に', 'にほ']);
  // What the others wrote arrives in the middle of the word.
  three?.goOffline(false);
  await expect.poll(() => two?.field.textContent).toContain('said the third');
  await typeThroughInputMethod([], '日本');
  await pressKeys('Enter');
  await type('Two');
  // The heading joins the "One: " in front of it, and the last pasted paragraph joins the line
  // that the caret stood before, hence "moreThe".
  const all = 'One: Read on日本\nTwo\na cell\nand moreThe shelf is oak.\nThe end, said the third';
  await expect.poll(texts).toEqual(Array(3).fill(all));
  // The second field still has the focus and its last words. Unmounting therefore has to store
  // them without a blur.
  for (const { unmount } of windows) unmount();
  expect(stored.get()).toBe(
    'One: Read on日本\n\nTwo\n\na cell\n\nand *more*The shelf is **oak**.\n\nThe end, said the third',
  );
});

test('what a bot changed meanwhile is told, and shown when somebody wants it', async () => {
  const { stored, windows, texts } = await openWindows('Old', 2);
  const notices = () =>
    windows.map(({ container }) => container.querySelector('[role=status]')?.textContent);
  const [one] = windows;
  one?.field.focus();
  await pressKeys('Control+End');
  await type('er');
  // Both windows need the letters before the first one saves, so that the stored text equals what
  // each of them shows.
  await expect.poll(texts).toEqual(['Older', 'Older']);
  const { wait, soon } = holdTime();
  one?.field.blur();
  await soon(stored.get).toBe('Older');
  wait(1_500);
  // Gives the page a frame to draw a notice, as its absence would otherwise prove nothing.
  await new Promise(requestAnimationFrame);
  expect(notices()).toEqual([undefined, undefined]);

  // Doesn't pass through `save`, so no editor knows this text as its own.
  stored.change('New\n\n| a |\n|---|');
  // `textContent` puts the message and the button's label together without a space.
  const notice = 'This description changed somewhere else.Show it';
  await expect.poll(notices).toEqual([notice, notice]);
  await press(find(one?.container ?? document, '[role=status] button'));
  // Pressed in one window, it changes both, and the notice goes from both.
  await expect.poll(texts).toEqual(Array(2).fill('New\n| a |\n|---|'));
  await expect.poll(notices).toEqual([undefined, undefined]);
  // Taking over the stored text writes nothing back; the one save is the typed "Older".
  expect(stored.saves).toEqual(['Older']);
});

test('what is taken back is saved as well, before the owner has told of the first save', async () => {
  const saves: string[] = [];
  // `detail` stays "a" throughout, as this owner never passes on what was saved. The second save
  // equals that stale "a", so comparing with `detail` alone would skip it and leave "ab" stored.
  const { container } = mount(
    <CardTextEditor surface="card:c:t" detail="a" onSave={(next) => saves.push(next)} />,
  );
  const field = await editorIn(container);
  for (const key of ['b', 'Backspace']) {
    field.focus();
    await pressKeys('Control+End', key);
    field.blur();
  }
  expect(saves).toEqual(['ab', 'a']);
});

test('no more is written than a card keeps', async () => {
  // 1599 times five characters and "end" make 7998, so only two of the six typed digits fit into
  // 8000.
  const stored = createStoredText(`${'word '.repeat(1599)}end`);
  const { container } = mount(<Card stored={stored} />);
  const field = await editorIn(container);
  field.focus();
  await pressKeys('Control+End');
  await type('123456');
  field.blur();
  expect(stored.get()).toHaveLength(8000);
  expect(stored.get()).toMatch(/end12$/);
});

test('pressing a name in a description opens the profile, and the next letter replaces nothing', async () => {
  const stored = createStoredText('[@Ada](person:u1) paints');
  const { container } = mount(
    <References value={{ search }}>
      <MentionCards card={(id) => id === 'u1' && <p>Ada’s profile</p>}>
        <Card stored={stored} />
      </MentionCards>
    </References>,
  );
  const field = await editorIn(container);
  // Presses the link of the mention, which lies inside the editable text.
  await press(find(field, 'a'));
  await expect.poll(() => document.body.textContent).toContain('Ada’s profile');
  await type('x');
  // Allows the "x" to land between the name and "paints", but fails if it replaced the name.
  expect(field.textContent).toMatch(/Ada.*paints/);
});
