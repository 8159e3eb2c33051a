/*
 * Checks how a message's text is drawn and how it behaves: spoilers, names, links, emoji,
 * direction of writing, code blocks and a text still being written. Each test mounts MessageText,
 * some inside the contexts that supply kept state, cards or navigation, and reads the resulting
 * elements. Two of them compare a text before and after it has grown.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { MentionCards } from '#storybook/src/components/app/message/mention.tsx';
import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';
import { KeptState } from '#storybook/src/hooks/use-kept.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

const mention = /@(?:Ann|Bob)(?!\w)/giu;

test('a spoiler shows at a press or a key, and stays so while its row is scrolled away', async () => {
  const kept = new Map<string, unknown>();
  // Both mounts share the one map, which is all that carries the opened spoilers over the
  // unmounting.
  const draw = () =>
    mount(
      <KeptState value={kept}>
        <MessageText text="||[the end](https://a.test)|| and ||more||" />
      </KeptState>,
    );
  const { container, unmount } = draw();
  const spoilers = () => [...container.querySelectorAll('[aria-label="Spoiler, click to show"]')];
  expect(spoilers()).toHaveLength(2);
  await press(spoilers()[0] as Element);
  expect(spoilers()).toHaveLength(1);
  expect(find(container, 'a')).toHaveTextContent('the end');
  // The list is read anew each time, so the first entry is now the second spoiler, the only one
  // still covered.
  (spoilers()[0] as HTMLElement).focus();
  await pressKeys('Enter');
  expect(spoilers()).toHaveLength(0);
  expect(focused()).toHaveTextContent('more');

  unmount();
  expect(draw().container.querySelector('[role=button]')).toBeNull();
});

test('a name opens the card of whoever has one, and links lead into the app', async () => {
  const paths: string[] = [];
  const { container } = mount(
    <MessageNavigation value={(path) => paths.push(path)}>
      <MentionCards card={(name) => name === 'Ann' && <p>Card of Ann</p>}>
        <MessageText text="@Ann @Bob [there](plenora://channels/s1/c1)" mention={mention} />
      </MentionCards>
    </MessageNavigation>,
  );
  // Bob has no card and is drawn without a link, so the second anchor is the one into the app.
  const [name, there] = [...container.querySelectorAll('a')];
  expect(name).toHaveAccessibleName('@Ann');
  await press(name as Element);
  await expect.poll(() => document.body.textContent).toContain('Card of Ann');
  expect(location.hash).toBe('');
  // Listening on the window comes after the handlers further in, so defaultPrevented is already
  // settled. True means that the middle button opens no tab with the name's address.
  const stays = new Promise((resolve) => {
    const tell = (event: Event) => resolve(event.defaultPrevented);
    addEventListener('auxclick', tell, { once: true });
  });
  await press(name as Element, { button: 'middle' });
  expect(await stays).toBe(true);
  await press(there as Element);
  expect(paths).toEqual(['/channels/s1/c1']);
});

test('emoji keep their colours where the system gives them, and figures stay figures', async () => {
  const force = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  onTestFinished(async () => void (await force('')));
  const { container } = mount(<MessageText text="At 5 😀 ❤ 👍🏽 `😀`" />);
  const marked = () => [...container.querySelectorAll('[data-slot="emoji"]')];
  expect(marked()).toEqual([]);
  await force('active');
  // The 5 stays plain although Unicode counts digits among the emoji characters, the sign in code
  // is left alone, and the thumb keeps its skin tone within one mark.
  await expect.poll(() => marked().map((sign) => sign.textContent)).toEqual(['😀', '❤', '👍🏽']);
});

test('quotes, items and tables run as their words do', () => {
  const text = `@Ann שלום

> - ציטוט

- אחת

  two

- three

| א | b |
|---|---|
| 1 | 2 |`;
  const { container } = mount(<MessageText text={text} mention={mention} />);
  const blocks = container.querySelectorAll('p, blockquote, li, table');
  const directions = Array.from(blocks, (block) => [
    block.localName,
    getComputedStyle(block).direction,
  ]);
  expect(directions).toEqual([
    ['p', 'rtl'],
    ['blockquote', 'rtl'],
    ['li', 'rtl'],
    ['li', 'rtl'],
    ['p', 'rtl'],
    ['p', 'ltr'],
    ['li', 'ltr'],
    ['p', 'ltr'],
    ['table', 'rtl'],
  ]);
});

test('code is copied as it stands, and only then says so', async () => {
  // The answers are used up in order: the first press is refused and the label must stay, the
  // second succeeds and may change it.
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('No'));
  onTestFinished(() => write.mockRestore());
  write.mockResolvedValueOnce();
  const { container } = mount(<MessageText text={'```js\nlet a = 1;\n```'} />);
  const copy = find(container, 'button');
  expect(copy).toHaveAccessibleName('Copy js code');
  await press(copy);
  expect(copy).toHaveAccessibleName('Copy js code');
  await press(copy);
  await expect.poll(() => copy.getAttribute('aria-label')).toBe('Copied');
  expect(write).toHaveBeenLastCalledWith('let a = 1;\n');
});

test('a text that grows keeps the elements of its finished blocks', () => {
  const { container, update } = mount(<MessageText text={'One\n\n**Two'} caret />);
  const [one] = container.querySelectorAll('p');
  // The text node itself is kept for comparison by identity; a paragraph drawn anew would hold an
  // equal but different node.
  const words = one?.firstChild;
  update(<MessageText text={'One\n\n**Two** and three\n\nFour'} caret />);
  expect(container.querySelectorAll('p')).toHaveLength(3);
  expect(container.querySelector('p')?.firstChild).toBe(words);
  expect(container).toHaveTextContent('Two and three');
});

test('what is being written ends behind its last word, in a list as well', () => {
  const { container, update } = mount(<MessageText text={'One'} caret />);
  expect(container.querySelector('p')?.lastElementChild?.ariaHidden).toBe('true');
  update(<MessageText text={'One\n\n- Two\n- Three'} caret />);
  // The caret has moved, not multiplied: the paragraph that carried it lost it to the last item.
  expect(container.querySelectorAll('[aria-hidden]')).toHaveLength(1);
  expect(container.querySelector('li:last-child')?.lastElementChild?.ariaHidden).toBe('true');
});
