/*
 * Drives the parts around a message's words in a real page: toolbar, context menu, edit box,
 * previews, quotes, files and system lines. Each test mounts a part, acts on it by pointer or
 * keys, and reads labels, focus and measured sizes back from the document. Menus, tips and dialogs
 * are looked up in the whole document rather than in the mounted container. What appears or moves
 * with a delay is polled, so a later step starts from a settled page.
 */
import '#storybook/src/styles.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { MessageFile } from '#backend/records/message.ts';
import { CatchUpMessage } from '#storybook/src/components/app/message/catch-up-message.tsx';
import { EditBox } from '#storybook/src/components/app/message/edit-box.tsx';
import { Files } from '#storybook/src/components/app/message/files.tsx';
import { ChannelIntro } from '#storybook/src/components/app/message/intros.tsx';
import { LinkEmbed } from '#storybook/src/components/app/message/link-embed.tsx';
import { MessageActions } from '#storybook/src/components/app/message/message-actions.tsx';
import { ChatMessageRow } from '#storybook/src/components/app/message/message-layout.tsx';
import { MessageContextMenu } from '#storybook/src/components/app/message/message-menu.tsx';
import { ReplyQuote } from '#storybook/src/components/app/message/quotes.tsx';
import { JoinLine } from '#storybook/src/components/app/message/system-lines.tsx';
import { ZoomImage } from '#storybook/src/components/app/message/zoom-image.tsx';
import { Dialog, DialogContent } from '#weftkit/bindings/dialog.tsx';
import { hover, press, pressKeys, turnWheel, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';
import { watchFading } from '#weftkit/testing/watch-fading.ts';

/**
 * Gives undefined while no such button is drawn, so a test can poll for its coming as well as for
 * its going.
 */
const buttonNamed = (name: string) =>
  [...document.querySelectorAll('button')].find((each) => each.ariaLabel === name);
const itemNamed = (name: string) =>
  [...document.querySelectorAll('[role=menuitem]')].find((each) => each.textContent === name);
/**
 * Counts just the tips open at this moment; a closed one may still be in the document.
 */
const tips = () =>
  [...document.querySelectorAll('[role=tooltip]:popover-open')].map((each) => each.textContent);

test("a message's buttons come with the pointer or by Tab, and stay while one is used", async () => {
  const chosen: unknown[] = [];
  const { container } = mount(
    <div style={{ paddingTop: 60 }}>
      <button type="button">Before</button>
      <ChatMessageRow>
        Hello
        <MessageActions
          continued={false}
          onReact={() => {}}
          onReply={() => chosen.push('reply')}
          more={() => [
            { label: 'Delete', destructive: true, onSelect: (shift) => chosen.push(shift) },
          ]}
        />
      </ChatMessageRow>
      <button type="button">After</button>
    </div>,
  );
  // Before and After are two of the three, so the row holds a single button until the pointer
  // comes.
  expect(container.querySelectorAll('button')).toHaveLength(3);
  await hover(find(container, '[data-slot=chat-message-row]'));
  await expect.poll(() => buttonNamed('Reply')).toBeDefined();
  for (const name of ['Reply', 'More', 'Add reaction']) {
    await hover(buttonNamed(name) as Element);
    // The whole list is compared: the tip of the button before must be gone, not merely joined by
    // the next.
    await expect.poll(tips).toEqual([name]);
  }
  await press(buttonNamed('Reply') as Element);

  await press(buttonNamed('More') as Element);
  await expect.poll(() => itemNamed('Delete')).toBeDefined();
  // Shift is held during the press on the item, and onSelect gets it as true, which lands in
  // chosen.
  await press(itemNamed('Delete') as Element, { keys: ['Shift'] });
  expect(chosen).toEqual(['reply', true]);

  // Both holds on the toolbar are released, focus to Before and pointer to After; either one left
  // on the row could keep the buttons there. Focus on Before also makes the row the next stop of
  // Tab.
  (container.querySelector('button') as HTMLElement).focus();
  await hover([...container.querySelectorAll('button')].at(-1) as Element);
  await expect.poll(() => buttonNamed('Reply')).toBeUndefined();
  await pressKeys('Tab');
  expect(focused()?.ariaLabel).toBe('React with 👍');
  await pressKeys('ArrowLeft');
  expect(focused()?.ariaLabel).toBe('More');
  // The arrows move inside the toolbar, from More on to Reply, where Enter acts like a press. Tab
  // then leaves the toolbar in one step instead of visiting its other buttons.
  await pressKeys('ArrowLeft', 'Enter');
  expect(chosen).toEqual(['reply', true, 'reply']);
  await pressKeys('Tab');
  expect(focused()?.textContent).toBe('After');
  // Backwards the toolbar is one stop too: the first step goes from After into the row, the second
  // out to Before.
  await pressKeys('Shift+Tab', 'Shift+Tab');
  expect(focused()?.textContent).toBe('Before');
});

test('in a narrow pane, the buttons leave the name above a message readable', async () => {
  const { container } = mount(
    <ChatMessageRow style={{ width: 340, marginTop: 60 }}>
      <b>Ann</b>
      <MessageActions continued={false} onReact={() => {}} onReply={() => {}} more={() => []} />
    </ChatMessageRow>,
  );
  await hover(find(container, '[data-slot=chat-message-row]'));
  await expect.poll(() => buttonNamed('Add reaction')).toBeDefined();
  const [name, toolbar] = ['b', '[role=toolbar]'].map((each) => find(container, each));
  // Should the toolbar have no box, the fallback of 0 makes the comparison fail rather than pass,
  // since the name ends to the right of 0.
  expect(name?.getBoundingClientRect().right).toBeLessThan(
    toolbar?.getBoundingClientRect().left ?? 0,
  );
});

test('one context menu serves all messages, each with its own entries', async () => {
  const chosen: string[] = [];
  mount(
    <MessageContextMenu
      menuAt={(target) => {
        // The entries are worked out from the pressed element. The hr lies in no paragraph, so a
        // press there would get undefined and no menu.
        const name = target.closest('p')?.textContent;
        return name
          ? {
              label: name,
              items: [{ label: `Reply to ${name}`, onSelect: () => chosen.push(name) }],
            }
          : undefined;
      }}
    >
      <p>Ann</p>
      <p>Bob</p>
      <hr />
    </MessageContextMenu>,
  );
  const [ann, bob] = document.querySelectorAll('p');
  await press(ann as Element, { button: 'right' });
  await expect.poll(() => itemNamed('Reply to Ann')).toBeDefined();
  await pressKeys('Escape');
  await press(bob as Element, { button: 'right' });
  await expect.poll(() => itemNamed('Reply to Bob')).toBeDefined();
  await press(itemNamed('Reply to Bob') as Element);
  // Both presses went through the same menu, yet only the second name arrives: the entries of
  // Ann's press were replaced by Bob's.
  expect(chosen).toEqual(['Bob']);
});

test('an edit ends by Enter or Escape, and Shift and Enter make a new line', async () => {
  const done: unknown[] = [];
  const { container } = mount(
    <EditBox text="Hello" maxLength={20} onDone={(text) => done.push(text)} />,
  );
  // Typing goes to whatever has the focus, so the box must have taken it before the first key.
  await expect.poll(() => focused()).toBe(find(container, 'textarea'));
  await type(' you');
  await pressKeys('Shift+Enter');
  await type('there ');
  await pressKeys('Enter', 'Escape');
  // Enter hands over the text without the space typed at its end, Escape hands over null. Nothing
  // here removes the box after Enter, so the same box receives both keys.
  expect(done).toEqual(['Hello you\nthere', null]);
});

test('an edit that is there again behind a dialog leaves the keyboard to the dialog', async () => {
  mount(
    <Dialog defaultOpen>
      <DialogContent>
        <input id="search" aria-label="Search" />
      </DialogContent>
    </Dialog>,
  );
  // The dialog must hold the focus before the edit box is mounted, or there would be nothing to
  // take away.
  await expect.poll(() => focused()?.id).toBe('search');
  mount(<EditBox text="Hello" maxLength={20} onDone={() => {}} />);
  // One turn of the timers lets a focus that is put off until after mounting happen before the
  // check.
  await new Promise((done) => setTimeout(done));
  expect(focused()?.id).toBe('search');
});

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
/**
 * Width and height are what the record claims, whatever the image data holds. The name behind #
 * gives each picture an address of its own, and 1,536 bytes are 1.5 KB, which the list rounds to 2
 * KB.
 */
const picture = (name: string, width: number, height: number): MessageFile => ({
  ...{ key: name, name, width, height, size: 1_536, type: 'image/png' },
  url: `${PIXEL}#${name}`,
});

test('zooming into a picture leaves what is pointed at where it is', async () => {
  const [width, height] = [1_600, 1_000];
  const drawn = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
  mount(<ZoomImage src={`data:image/svg+xml,${encodeURIComponent(drawn)}`} alt="A map" />);
  const image = document.querySelector('img') as HTMLImageElement;
  await expect.poll(() => image.clientWidth).toBeGreaterThan(100);
  const spot = { x: image.x + image.clientWidth * 0.75, y: image.y + image.clientHeight * 0.75 };
  // The share of the picture that lies under the spot, across and down. It starts at 0.75 each way
  // and has to stay there while the picture grows; two decimals absorb rounding to whole pixels.
  const pointedAt = () => {
    const { x, y, width, height } = image.getBoundingClientRect();
    return [(spot.x - x) / width, (spot.y - y) / height].map((share) => share.toFixed(2));
  };
  await press(spot);
  // A press brings the picture to its natural width of 1,600, and the turn of the wheel below
  // enlarges that by 15 percent: 1,600 × 1.15 = 1,840.
  expect(image.clientWidth).toBe(width);
  expect(pointedAt()).toEqual(['0.75', '0.75']);
  await turnWheel(spot, { y: -100 });
  await expect.poll(() => image.clientWidth).toBe(1_840);
  expect(pointedAt()).toEqual(['0.75', '0.75']);
});

test('the large picture of a preview has its place before it has loaded, and can go', async () => {
  // The image address carries no data, so nothing ever loads and the measured 400 by 209 can come
  // from the layout alone.
  const embed = { url: 'https://a.test', title: 'A', image: 'data:image/png,', large: true };
  const onRemove = vi.fn();
  const { container } = mount(<LinkEmbed embed={embed} onRemove={onRemove} />);
  const { width, height } = find(container, 'img').getBoundingClientRect();
  expect([width, Math.round(height)]).toEqual([400, 209]);
  await press(find(container, 'button'));
  expect(onRemove).toHaveBeenCalledOnce();
});

// Both pictures are 4,000 high, so width decides: 300 gives 1.2 million pixels and is shown, 5,120
// gives about 20.5 million and stays hidden.
test.each([
  { size: 'light', width: 300, visibility: 'visible' },
  { size: 'heavy', width: 5_120, visibility: 'hidden' },
])(
  "a page's $size picture is $visibility once its size is known",
  async ({ width, visibility }) => {
    const canvas = new OffscreenCanvas(width, 4_000);
    canvas.getContext('2d')?.fillRect(0, 0, 1, 1);
    const image = URL.createObjectURL(await canvas.convertToBlob());
    onTestFinished(() => URL.revokeObjectURL(image));
    const { container } = mount(<LinkEmbed embed={{ url: 'https://a.test', image }} />);
    const shown = find(container, 'img') as HTMLImageElement;
    expect(getComputedStyle(shown).visibility).toBe('hidden');
    await expect.poll(() => shown.naturalWidth).toBe(width);
    // The picture is hidden at first in both cases, so the heavy one would pass at once. Waiting
    // for its size and one more frame gives a wrong reveal time to show.
    await new Promise(requestAnimationFrame);
    await expect.poll(() => getComputedStyle(shown).visibility).toBe(visibility);
  },
);

// Words win over a file: the first reply has both and is quoted by its text, with the Markdown
// signs taken out. The file is mentioned just where the text is empty.
test.each([
  { said: 'words', reply: { text: 'It **rains**', files: 1 }, quotes: 'It rains' },
  { said: 'only a file', reply: { text: '', files: 1 }, quotes: 'Click to see attachment' },
  { said: 'nothing any more', reply: { text: '', gone: true as const }, quotes: 'was deleted' },
])('an answer to a message with $said', ({ reply, quotes }) => {
  // The reply is spread last, so its own count of files replaces the 0, which remains for the
  // deleted message.
  const answered = { id: 'm', author: 'Ann', files: 0, ...reply };
  const { container } = mount(<ReplyQuote reply={answered} onJump={() => {}} />);
  expect(container).toHaveTextContent(quotes);
});

test('a catch-up leads to what it cites', async () => {
  const onSource = vi.fn();
  const sources = [{ handle: 'M1' }, { handle: 'M2' }];
  const bullets = [{ text: 'It rains', sources }];
  mount(<CatchUpMessage reading={false} {...{ bullets, onSource }} onDismiss={() => {}} />);
  await press(buttonNamed('Open source M2') as Element);
  expect(onSource.mock.calls).toEqual([[sources[1]]]);
});

test('pictures keep their place, page through each other, and other files are saved', async () => {
  const read = vi.spyOn(window, 'fetch').mockResolvedValue(new Response('list'));
  onTestFinished(() => read.mockRestore());
  const saved: string[] = [];
  const watch = (event: Event) => {
    const link = event.target;
    if (!(link instanceof HTMLAnchorElement)) return;
    event.preventDefault();
    saved.push(link.download);
  };
  // Set on the anchor's own prototype, this hides the click inherited from HTMLElement, so a click
  // made by code is noted and starts no download. Deleting it afterwards uncovers the inherited
  // one again.
  HTMLAnchorElement.prototype.click = function () {
    watch({ target: this, preventDefault() {} } as unknown as Event);
  };
  onTestFinished(() => {
    delete (HTMLAnchorElement.prototype as { click?: unknown }).click;
  });

  // An SVG is offered for download and not as a picture, which is why the dialog below counts two
  // pictures among three files.
  const list = { ...picture('list.svg', 0, 0), type: 'image/svg+xml' };
  const files = () => (
    <Files files={[picture('wide', 2_000, 1_000), list, picture('high', 1_000, 2_000)]} />
  );
  const { container, update } = mount(files());
  const widthOf = (name: string) => buttonNamed(`Open ${name}`)?.getBoundingClientRect().width;
  // Each keeps its proportions: 2,000 by 1,000 comes out 400 wide and so 200 high, 1,000 by 2,000
  // comes out 160 wide and so 320 high.
  expect([widthOf('wide'), widthOf('high')]).toEqual([400, 160]);
  expect(container).toHaveTextContent('2 KB');
  await press(buttonNamed('Download list.svg') as Element);
  await expect.poll(() => saved).toEqual(['list.svg']);

  await press(buttonNamed('Open high') as Element);
  const dialog = () => document.querySelector('[role=dialog]');
  await expect.poll(() => dialog()?.textContent).toContain('2 of 2');
  // Somebody reacts to the message.
  update(files());
  // The redraw passes new file objects with the same keys, so the open picture can't be remembered
  // by the identity of its object.
  expect(dialog()?.textContent).toContain('2 of 2');
  // Paging runs in a circle: from the last picture ArrowRight leads to the first.
  await pressKeys('ArrowRight');
  await expect.poll(() => dialog()?.textContent).toContain('1 of 2');
  await pressKeys('ArrowRight');
  await expect.poll(() => dialog()?.textContent).toContain('2 of 2');
  // The watch has to begin before Escape, as the fade is over once the dialog has left the
  // document.
  const fades = watchFading();
  await pressKeys('Escape');
  await expect.poll(dialog).toBeNull();
  expect(fades()).toBe(true);
  expect(focused()?.ariaLabel).toBe('Open high');
});

// The cases differ in the name alone, so the name Deleted user is what takes the button away.
test.each([
  { name: 'Ann', waves: true },
  { name: 'Deleted user', waves: false },
])('whether there is anybody to wave at: $name', ({ name, waves }) => {
  const { container } = mount(
    <JoinLine name={name} text="" mine={false} reactions={[]} onReact={() => {}} />,
  );
  expect(container.textContent).toContain('joined the server.');
  expect(container.querySelectorAll('button')).toHaveLength(waves ? 1 : 0);
});

test('a name without a gap stays inside the opening of a narrow conversation', () => {
  const name = 'W'.repeat(32);
  const { container } = mount(
    <div style={{ width: 400 }}>
      <ChannelIntro title={name} description={`This is the start with ${name}.`} />
    </div>,
  );
  // scrollWidth is never less than the inner width, so exactly 400 means that nothing sticks out.
  expect(find(container, 'div').scrollWidth).toBe(400);
});
