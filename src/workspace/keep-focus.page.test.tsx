/*
 * Checks in a browser where the focus ends up when its holder is taken away, after a search, while
 * a window narrows and after going back. The removals share one test driven by a table: the button
 * is focused, the thing behind it is removed through rpc, and the text of what has the focus is
 * polled. The last test is the opposite case, in which the focus must not move at all.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { focused } from '#weftkit/testing/questions.ts';
import { watchRest } from '#weftkit/testing/watch-rest.ts';

type World = Awaited<ReturnType<typeof openWorkspace>>;

/**
 * A string matches any part of a name, so several buttons may fit; the first one counts.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name }).first();

/**
 * Needs a workspace opened with a channel named oars, as both of its users do.
 */
const takeChannel = ({ serverId, idOf }: World) =>
  rpc.channels.remove({ serverId, channelId: idOf('oars') });

/** Each takes away what is named `gone`, from another window; the keyboard goes on at `next`. */
const CASES: {
  what: string;
  gone: string | RegExp;
  /**
   * Compared with toMatch: a string may stand anywhere in the text, while /ann$/ has to fit its
   * end.
   */
  next: string | RegExp;
  prepare?: (world: World) => Promise<unknown>;
  take: (world: World) => Promise<unknown>;
}[] = [
  { what: 'channel', gone: 'oars', next: 'ropes', take: takeChannel },
  {
    what: 'member',
    gone: /^bob/,
    next: /ann$/,
    // By now the test has seen bob's button, so the member list that is searched here is loaded.
    async take({ serverId }) {
      const memberId = getPlace().server?.members.find(({ name }) => name === 'bob')?.id ?? '';
      await rpc.members.remove({ serverId, memberId });
    },
  },
  {
    what: 'post',
    gone: /^Two/,
    next: /^One/,
    // Each post is awaited before the next is sent, which fixes their order in time. Two then has
    // a post on either side, and the focus is expected at One.
    async prepare({ serverId }) {
      const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
      for (const title of ['One', 'Two', 'Three']) {
        await rpc.messages.send({ channelId, text: 'Think!', post: { title, tags: [] } });
      }
      openPlace({ room: serverId, channelId });
    },
    // A post is removed through its starter message, whose id the forum query gives; a limit of 9
    // is ample for three posts.
    async take() {
      const channelId = getPlace().cid ?? '';
      const { posts } = await rpc.threads.forum({ channelId, tags: [], limit: 9 });
      const id = posts.find(({ name }) => name === 'Two')?.starter?.id ?? '';
      await rpc.messages.remove({ id });
    },
  },
];

// The button has to be visible before element() can hand it out for the focus. The last check
// polls because keepFocus lets 300 ms pass after a removal before it moves on.
test.each(CASES)('who is at a $what that is taken away goes on beside it', async (each) => {
  const world = await openWorkspace({ channels: ['boats', 'oars', 'ropes'] });
  await each.prepare?.(world);
  await expect.element(button(each.gone)).toBeVisible();
  (button(each.gone).element() as HTMLElement).focus();
  await each.take(world);
  await expect.element(button(each.gone)).not.toBeInTheDocument();
  await expect.poll(() => focused()?.textContent).toMatch(each.next);
});

test('whoever searches in a narrow window is at what lies over the channel then', async () => {
  await openWorkspace({ width: 480, channels: ['boats'] });
  await pressKeys('Control+f');
  // Typing goes to whatever has the focus, so the field must have it first.
  await expect.element(page.getByRole('combobox', { name: 'Search messages' })).toHaveFocus();
  await type('oars');
  await pressKeys('Enter');
  await expect.element(button('Close search')).toHaveFocus();
});

test('whoever writes beside a channel goes on there while the window narrows', async () => {
  const { idOf, serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  const thread = await rpc.threads.create({ messageId });
  openPlace({ room: serverId, channelId, thread }, { write: true });
  const field = page.getByRole('region', { name: 'Thread' }).getByRole('textbox');
  await expect.element(field).toHaveFocus();
  await type('Ann and ');
  // The text is typed in two halves with the resize between them. Only a field that keeps both its
  // content and the focus ends up with "Ann and Bob"; one that was mounted anew would lose
  // something.
  await page.viewport(480, 900);
  // Once the navigation is gone the narrow layout is drawn; without this wait the second half
  // might be typed too early.
  await expect.element(page.getByRole('navigation')).not.toBeInTheDocument();
  await type('Bob');
  await expect.element(field).toHaveTextContent('Ann and Bob');
});

test('whoever goes back to a channel writes there', async () => {
  const { idOf, serverId } = await openWorkspace({ channels: ['boats', 'oars'] });
  const composer = (channel: string) => page.getByRole('textbox', { name: `Message #${channel}` });
  // Waiting for each composer makes sure that boats was really open before oars, so that one step
  // back leads to it.
  for (const name of ['boats', 'oars']) {
    openPlace({ room: serverId, channelId: idOf(name) }, { write: true });
    await expect.element(composer(name)).toHaveFocus();
  }
  history.back();
  await expect.element(composer('boats')).toHaveFocus();
});

test('whoever presses beside everything is left alone', async () => {
  const world = await openWorkspace({ channels: ['boats', 'oars', 'ropes'] });
  await expect.element(button('oars')).toBeVisible();
  // It takes the focus once it is drawn, which may be after the row.
  await expect.element(page.getByRole('textbox', { name: /^Message/ })).toHaveFocus();
  const row = button('oars').element() as HTMLElement;
  row.focus();
  // Nearly everything on a screen takes the focus by itself.
  row.blur();
  // With nothing focused, this makes keepFocus forget the row it had remembered, so the removal
  // below finds nothing to go on from.
  document.dispatchEvent(new PointerEvent('pointerup'));
  const rest = watchRest();
  await takeChannel(world);
  await expect.element(button('oars')).not.toBeInTheDocument();
  // That something doesn't happen can't be polled for: the check would pass at once, before the
  // focus had any time to move.
  await rest();
  expect(document.activeElement).toBe(document.body);
});
