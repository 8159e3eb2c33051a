/*
 * Drives a chat room against a backend that can be told to refuse, hold or drop requests, and
 * checks what the room shows against what the backend stored. Most checks poll, since answers and
 * live news arrive on their own time. The tests call `room()` afresh for each look, because the
 * hook returns a new object with each render and a kept one would go stale. `rpc` and `bob` ask
 * the backend directly, so they tell what is stored even while the room's own knowledge lags
 * behind. Numbered messages let `span` prove that a history has neither gap nor double.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { openRoom } from '#src/chat/testing/open-room.tsx';
import { connect, live, reauth, rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { holdRequests } from '#src/testing/hold-requests.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { setSidePanel, sidePanel } from '#src/workspace/side-panel.ts';
import { toast } from '#weftkit/core/components/toast/toaster.ts';

const toasts = () => toast.toasts().map(({ title }) => title);

/** Presses a notice's button. */
function press(label: string) {
  const pressed = toast.toasts().find(({ action }) => action?.label === label);
  // Without a matching notice this does nothing, so a missing button shows up in the expectation
  // that follows the press.
  pressed?.action?.onAction?.({ source: 'mouse' });
}

/** The numbers of the first and the last message shown, of a history without gap or double. */
function span({ messages }: ChatRoom) {
  const numbers = messages.map(({ text }) => Number(text.replace('Message ', '')));
  const [first = 0] = numbers;
  // Each number has to be the first one plus its position: 4, 5, 7 fails against 4, 5, 6, and so
  // does a message shown twice. An empty room passes and gives 0 and undefined.
  expect(numbers).toEqual(numbers.map((_, index) => first + index));
  return [first, numbers.at(-1)];
}

/** The message "Message <number>" of a history that ends with `last`. */
async function find(channelId: string, number: number, last: number) {
  // The page ends with the newest message, so the wanted one comes first: 2,500 of 5,000 asks for
  // 2,501 messages. A wrong `last` would shift the result, which the check of the text catches.
  const page = await rpc.messages.list({ channelId, limit: last - number + 1 });
  const [message] = page?.messages ?? [];
  if (message?.text !== `Message ${number}`) throw new Error(`No message ${number}`);
  return message;
}

// The unread part starts at message 4,991, because the channel is marked read between the two
// batches. That boundary has to survive the jump, the paging and the return to the present.
test('a long history is read from its middle to both sides, while more is written', async () => {
  const { channelId, room, write } = await openRoom(async ({ channelId, write }) => {
    await write(4_990);
    await rpc.unread.markRead({ channelId });
    await write(10);
  });
  expect(span(room())).toEqual([4_951, 5_000]);
  const unread = await find(channelId, 4_991, 5_000);
  await expect.poll(() => room().unreadFrom).toBe(unread.created_at);

  const middle = await find(channelId, 2_500, 5_000);
  room().jump(channelId, middle.id, middle.created_at);
  // A jump asks for 10 messages up to and including its target and 40 after it: 2,491 to 2,500,
  // then 2,501 to 2,540.
  await expect.poll(() => span(room())).toEqual([2_491, 2_540]);
  expect(room().focus).toEqual({ id: middle.id, n: 1 });
  await write(5);
  room().loadOlder();
  // The part around the target grows by 50 on the side that was asked for, from 10 to 60 older
  // ones. The five messages just written lie outside it and must not move it.
  await expect.poll(() => span(room())).toEqual([2_441, 2_540]);
  room().loadNewer?.();
  await expect.poll(() => span(room())).toEqual([2_441, 2_590]);

  room().jumpToPresent?.();
  await write(5);
  // Both batches of five must be there. Only the end is compared, since the start depends on how
  // much the newest page has carried along.
  await expect.poll(() => span(room())[1]).toBe(5_010);
  expect(room().unreadFrom).toBe(unread.created_at);
});

// The first page holds 50 messages and one step adds 50, which reaches message 1. From then on,
// new messages push old ones out of the backend's answer, and the room has to keep them in front
// of it.
test('a channel lets go of old messages, which come back for whoever reads on', async () => {
  const { room, write } = await openRoom(({ write }) => write(100));
  room().loadOlder();
  await expect.poll(() => span(room())).toEqual([1, 100]);
  // An answer that holds none of those on screen may have left some out between, and stands alone.
  for (const last of [150, 200]) {
    await write(50);
    await expect.poll(() => span(room())).toEqual([1, last]);
  }

  // Shrinks what is asked for to the newest 60, 141 to 200. This is the way by which the newest
  // page gives up messages that are still stored.
  room().forgetOlder(60);
  await expect.poll(() => span(room())).toEqual([141, 200]);
  // As when the connection is back.
  await live
    .query('messages.list', { channelId: room().messages[0]?.channel_id ?? '', limit: 60 })
    .refetch();
  await write(1);
  // With a limit of 60 the answer now covers 142 to 201. Message 141 was on screen and is carried
  // in front, so the room shows 61 messages.
  await expect.poll(() => span(room())).toEqual([141, 201]);
  // As a view does for as long as it shows the beginning of the page.
  const readBack = () => {
    room().loadOlder();
    return span(room())[0];
  };
  await expect.poll(readBack).toBeLessThan(141);
});

test('whoever opens a channel at one of its messages sees where the new ones begin', async () => {
  const { channelId, idOf, room, show, write } = await openRoom();
  // The room shows another channel while the messages are written, so that all 100 are still
  // unread when it comes back.
  show({ channelId: idOf('garden') });
  await write(100);
  const first = await find(channelId, 1, 100);
  const target = await find(channelId, 5, 100);
  show({ channelId });
  room().jump(channelId, target.id, target.created_at);
  await expect.poll(() => room().latest).toBe(false);
  // The jump shows an early part that doesn't reach the present. The boundary comes from a
  // separate look at the newest page, so it must be found although that page isn't the one on
  // screen.
  await expect.poll(() => room().unreadFrom).toBe(first.created_at);
});

test('a page that is read on to its end goes on as the newest one', async () => {
  const { channelId, room, write } = await openRoom(({ write }) => write(300));
  const target = await find(channelId, 200, 300);
  room().jump(channelId, target.id, target.created_at);
  await expect.poll(() => span(room())).toEqual([191, 240]);

  await write(10);
  // As a view does for as long as it shows the end of the page.
  const readOn = () => {
    room().loadNewer?.();
    return span(room());
  };
  // The newer side grows from 40 to 90 and then to 140, which passes message 310. The page then
  // holds the newest message, so the jump's limits are dropped and its 120 messages become the
  // size of the newest page.
  await expect.poll(readOn).toEqual([191, 310]);
  expect(room().jumpToPresent).toBeUndefined();
  await write(1);
  await expect.poll(() => span(room())).toEqual([191, 311]);

  await room().send('Mine');
  expect(room().messages.at(-1)).toMatchObject({ text: 'Mine', outgoing: 'sending' });
  await expect.poll(() => room().messages.at(-1)).toMatchObject({ sentKey: expect.any(String) });
  // Messages 191 to 311 make 121, and the sent one makes 122. A pending row left beside its stored
  // message would make one more.
  expect(room().messages).toHaveLength(122);
});

const isUnread = async (channelId: string) => (await rpc.unread.list()).all.includes(channelId);

test('a channel is marked read while the person looks at its newest message', async () => {
  const { channelId, idOf, room, show, write } = await openRoom(({ write }) => write(1));
  await expect.poll(() => isUnread(channelId)).toBe(false);

  show({ hidden: true });
  await write(1);
  await expect.poll(() => room().unread).toContain(channelId);
  show({ hidden: false });
  // Checked without polling: the room leaves the channel out of its unread list as soon as the
  // person looks, before the backend has confirmed anything.
  expect(room().unread).not.toContain(channelId);
  await expect.poll(() => isUnread(channelId)).toBe(false);

  const last = room().messages.at(-1);
  await room().markUnread(last?.id ?? '');
  // The person is still looking at the newest message, which would mark the channel read again at
  // once. The hold that `markUnread` sets up prevents that.
  await expect.poll(() => room().unread).toContain(channelId);
  expect(await isUnread(channelId)).toBe(true);

  show({ channelId: idOf('garden') });
  expect(room().messages.filter((message) => message.channel_id === channelId)).toEqual([]);
  show({ channelId });
  // Showing another channel ended the hold, so coming back marks the channel read as usual. The
  // boundary is also taken anew on opening, and now lies at the message that was marked.
  await expect.poll(() => isUnread(channelId)).toBe(false);
  await expect.poll(() => room().unreadFrom).toBe(last?.created_at);
});

// Rebuilds an awkward order of news: the page still believes the channel unread, hears that it was
// read, and only then has its own marking go through. The hold must not take that late "read" for
// the end of the marking.
test('what is marked unread stays so, though the page hears only then that it had been read', async () => {
  const { backend, channelId, room, show, write } = await openRoom();
  show({ hidden: true });
  await write(1);
  await expect.poll(() => room().unread).toContain(channelId);
  for (const kind of ['live', 'sync'] as const) {
    await expect.poll(() => backend.silenceLines(kind)).toBeGreaterThan(0);
  }
  show({ hidden: false });
  await expect.poll(() => isUnread(channelId)).toBe(false);

  const mark = holdRequests('unread.markUnread');
  const marked = room().markUnread(room().messages.at(-1)?.id ?? '');
  // This answer says "read" while the marking is still held back. The hold has `marked: false` at
  // this point, so `nextHold` keeps it whatever the list says.
  await live.query('unread.list').refetch();
  mark();
  await marked;
  await backend.closeLines();
  await expect.poll(() => room().unread).toContain(channelId);
  expect(await isUnread(channelId)).toBe(true);
});

const refusal = { status: 403, code: 'TIMED_OUT', message: "You're timed out." };

test.each([
  { fails: 'is refused', how: refusal, problem: refusal.message },
  // Nothing is stored, since the message that it answers is gone, and nobody hears of that.
  { fails: 'gets no answer', how: 'drop', replyTo: 'gone', problem: 'Check your connection.' },
] as const)(
  'a message from the middle of the history shows at its end, also when it $fails',
  async ({ how, problem, ...sent }) => {
    const { backend, channelId, room } = await openRoom(async ({ channelId, write }) => {
      await write(100);
      await rpc.messages.send({ channelId, text: 'Okay' });
      await write(10);
    });
    const [first] = room().messages;
    // No message has this id. A jump that isn't exact doesn't need one: its time alone places the
    // page, here a little before the newest one.
    room().jump(channelId, 'further up', (first?.created_at ?? 0) - 30);
    await expect.poll(() => room().latest).toBe(false);

    // The same words, written before: they stand further down than the room shows.
    await backend.misbehave({ to: 'messages.send', how });
    await room().send('Okay', [], 'replyTo' in sent ? sent.replyTo : undefined);
    await expect.poll(() => room().latest).toBe(true);
    const failed = { text: 'Okay', outgoing: 'failed', problem };
    await expect.poll(() => room().messages.at(-1)).toMatchObject(failed);
    // One is the earlier message, the other the failed row. Equal words must not make the room
    // take the stored message for the one being sent.
    expect(room().messages.filter(({ text }) => text === 'Okay')).toHaveLength(2);
  },
);

test('a file whose answers are lost is sent again by itself, and stored once', async () => {
  const { backend, bob, channelId, room } = await openRoom();
  const file = { key: await upload(new File(['A file'], 'a.txt')) };
  await backend.misbehave({ to: 'messages.send', how: 'drop', times: 2 });
  await room().send('See this', [file]);
  // Asking for two leaves room for a second copy, which a repeated send could have stored.
  const page = await bob.messages.list({ channelId, limit: 2 });
  expect(page?.messages.filter(({ text }) => text === 'See this')).toHaveLength(1);
  expect(page?.messages.at(-1)?.attachments).toMatchObject([{ name: 'a.txt' }]);
});

test('a file comes behind the words before it, also when those find no network at first', async () => {
  const { bob, channelId, room } = await openRoom();
  const file = { key: await upload(new File(['A file'], 'a.txt')) };
  // Taken before the spy is in place, since the mock would otherwise call itself.
  const { fetch } = window;
  let lost = 0;
  const sent = vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    // `lost++` gives 0 for the first send, which fails, and a higher number for later ones, which
    // go through. Other requests don't raise the count.
    if (`${address}`.endsWith('/messages.send') && !lost++) throw new TypeError('Failed to fetch');
    return fetch(address, options);
  });
  onTestFinished(() => sent.mockRestore());
  // Not awaited, so that the file is sent while the words before it are still finding no network.
  void room().send('Look');
  await room().send('at this', [file]);
  const page = await bob.messages.list({ channelId, limit: 2 });
  expect(page?.messages.map(({ text }) => text)).toEqual(['Look', 'at this']);
});

test('a command from the middle of the history leads to its end once it is done', async () => {
  const { backend, channelId, room } = await openRoom(({ write }) => write(300));
  const target = await find(channelId, 100, 300);
  room().jump(channelId, target.id, target.created_at);
  await expect.poll(() => span(room())).toEqual([91, 140]);

  await backend.misbehave({ to: 'messages.send', how: 'hold' });
  // The answer is held back, so the room stays in the middle, where reading on still works: the
  // older side grows from 10 to 60 and starts at 41.
  const sent = room().send('/shrug');
  // The person reads on meanwhile.
  room().loadOlder();
  await expect.poll(() => span(room())).toEqual([41, 140]);
  expect(room().sending).toBe(true);
  await backend.behave();
  const id = await sent;
  await expect.poll(() => room().messages.at(-1)).toMatchObject({ id, text: '/shrug' });
});

test('nobody sees what another person was shown before them', async () => {
  const { backend, room, show } = await openRoom();
  const { serverId } = await rpc.servers.create({ name: 'Club' });
  const channels = await rpc.servers.channels();
  const channelId = channels.find((channel) => channel.server_id === serverId)?._id ?? '';
  await rpc.messages.send({ channelId, text: 'Secret' });
  show({ room: serverId, channelId });
  await expect.poll(() => room().messages).toMatchObject([{ text: 'Secret' }]);

  setSidePanel({ kind: 'search', room: serverId, query: 'Secret' });
  const cleo = await backend.newPerson('cleo');
  connect(cleo.address, signedInBridge);
  await reauth();
  // The room isn't told to show anything else. The change of person alone has to empty it and
  // close the side panel.
  await expect.poll(() => room().messages).toEqual([]);
  expect(sidePanel()).toBeUndefined();
});

test('a cited message that is gone leads nowhere', async () => {
  const { channelId, room } = await openRoom(({ write }) => write(300));
  // The last argument makes the jump exact: the message has to be in the page that comes. As it
  // isn't, the jump is dropped and the newest 50 return.
  room().jump(channelId, 'gone', 1, true);
  await expect.poll(toasts).toContain('Source unavailable');
  await expect.poll(() => span(room())).toEqual([251, 300]);
  expect(room().focus).toBeUndefined();
});

test('messages that fail unseen are told once for their channel, and the notice leads back', async () => {
  const { backend, room, show } = await openRoom();
  await backend.misbehave({ to: 'messages.send', how: { status: 503, code: 'BUSY' } });
  let shown = 0;
  const where = { label: 'in #general', show: () => shown++ };
  const failures = () => room().messages.filter(({ outgoing }) => outgoing === 'failed').length;
  const told = () => toasts().filter((title) => title === "Your message in #general wasn't sent.");

  await room().send('Seen', [], undefined, where);
  await expect.poll(failures).toBe(1);
  // A failure that happens before the person's eyes shows in its row and needs no notice.
  expect(told()).toEqual([]);
  show({ hidden: true });
  for (const text of ['One', 'Two']) await room().send(text, [], undefined, where);
  await expect.poll(failures).toBe(3);
  expect(told()).toHaveLength(1);
  press('Show');
  expect(shown).toBe(1);
});

test('an older page that is wanted again while it is on its way comes alone', async () => {
  const { backend, ann, room, write } = await openRoom(({ write }) => write(200));
  await backend.misbehave({ to: `${ann.token}/rpc/messages.list`, how: 'hold' });
  // As a view does for as long as it shows the beginning of the page.
  for (let turn = 0; turn < 5; turn++) {
    room().loadOlder();
    // Waits for the next animation frame, so that the room can render between two requests.
    await new Promise(requestAnimationFrame);
  }
  await backend.behave();
  // One step gives 100 messages. If each of the five calls had added its own, the size would have
  // grown to 300 and the room would show the history from message 1.
  await expect.poll(() => span(room())).toEqual([101, 200]);
  await write(1);
  await expect.poll(() => span(room())).toEqual([101, 201]);
});

test('an older page that fails to load comes as soon as it can', async () => {
  const { backend, ann, room } = await openRoom(({ write }) => write(120));
  await backend.misbehave({
    to: `${ann.token}/rpc/messages.list`,
    how: { status: 503, code: 'BUSY' },
  });
  room().loadOlder();
  await expect.poll(() => room().failed).toBe(true);
  // The failure must not empty the room: the last page stays until an answer is there.
  expect(room().messages).toHaveLength(50);
  await backend.behave();
  // Nobody calls `loadOlder` again; the room has to repeat the request by itself.
  await expect.poll(() => room().messages.length).toBe(100);
  expect(room().failed).toBe(false);
});

test('a message that is deleted before it shows leaves no row behind', async () => {
  const { backend, ann, bob, channelId, room } = await openRoom();
  for (const kind of ['live', 'sync'] as const) {
    // One that is still opening would tell of the message all the same.
    await expect.poll(() => backend.silenceLines(kind)).toBeGreaterThan(0);
  }
  // The room may be asking for its page just now.
  const deaf = { status: 503, code: 'BUSY' };
  // The address holds ann's token, so that bob can still list the messages below.
  await backend.misbehave({ to: `${ann.token}/rpc/messages.list`, how: deaf });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  await room().send('Oops');
  const newest = async () => (await bob.messages.list({ channelId, limit: 1 }))?.messages[0];
  await expect.poll(newest).toMatchObject({ text: 'Oops' });
  await rpc.messages.remove({ id: (await newest())?.id ?? '' });
  expect(room().messages.at(-1)).toMatchObject({ text: 'Oops', outgoing: 'sending' });
  await backend.behave();
  await expect
    .poll(() => {
      // The page's timeouts are faked, so each poll moves them on by a second to let waiting work
      // come due.
      vi.advanceTimersByTime(1000);
      return room().messages.at(-1);
    })
    .not.toMatchObject({ text: 'Oops' });
});

test('a deleted message can be brought back for a while', async () => {
  const { bob, channelId, room } = await openRoom();
  await room().send('Oops');
  const last = () => room().messages.at(-1);
  // Waits for the stored message and not just the row being sent, because the removal needs an id
  // that the backend knows.
  await expect.poll(last).toMatchObject({ text: 'Oops', sentKey: expect.any(String) });
  await room().remove(last()?.id ?? '');
  await expect.poll(last).not.toMatchObject({ text: 'Oops' });
  press('Undo');
  await expect.poll(last).toMatchObject({ text: 'Oops' });
  expect((await bob.messages.list({ channelId, limit: 1 }))?.messages[0]?.text).toBe('Oops');
});

test('who types shows until they have sent', async () => {
  const { channelId, bob, room } = await openRoom();
  await bob.messages.typing({ channelId });
  await expect.poll(() => room().typing).toMatchObject([{ name: 'bob' }]);
  await bob.messages.send({ channelId, text: 'Hello' });
  // Nothing but the message itself tells that bob has stopped typing.
  await expect.poll(() => room().typing).toEqual([]);
});
