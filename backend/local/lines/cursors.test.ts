/*
 * A bot is made to reply and to open a ticket, and the presence frames that reach three sockets
 * are compared. Ben listens in a private channel and at its server's board; Cleo has the same
 * board open but isn't among the channel's viewers. Ann's message sets it all off, and the polls
 * wait for what the bot does after it.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';

test('whoever may know of it sees where a bot writes, and which tickets it changes', async () => {
  const backend = await newBackend();
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  const groupId = backend.channel('Repair café, March');
  const { server_id } = backend.tables.channels.patch(groupId, {
    private: true,
    viewers: [ann, ben].map(({ id }) => `user:${id}`),
  });
  const board = `/presence/${encodeURIComponent(`board:${server_id}`)}`;
  const [inChat, atBoard, outside] = await Promise.all([
    openSocket(ben.address, `/presence/${encodeURIComponent(`channel:${groupId}`)}`),
    openSocket(ben.address, board),
    openSocket(cleo.address, board),
  ]);

  await ann.rpc.messages.send({ channelId: groupId, text: 'Please:\n- Paint the gate' });
  const made = () => backend.tables.work.find(({ title }) => title === 'Paint the gate');
  // The ticket's `by` and `id` go into the frames expected below, so it has to exist before those
  // are put together.
  await expect.poll(made).toBeDefined();
  const anchor = { type: 'presence.anchor', id: made()?.by };
  const card = expect.objectContaining({ ...anchor, target: `card:${made()?.id}` });
  await expect.poll(() => atBoard.frames).toContainEqual(card);
  const message = expect.objectContaining({
    ...anchor,
    target: expect.stringContaining('message:'),
  });
  await expect.poll(() => inChat.frames).toContainEqual(message);
  // Its answer is finished: nobody is there any more.
  await expect.poll(() => inChat.frames.at(-1)).toEqual({ type: 'presence.away', id: made()?.by });
  // Where it writes doesn't stand on the board, and would take it away from the card there.
  expect(atBoard.frames).toEqual([card]);
  // Ben's frame for the same surface has arrived by now, so what keeps this list empty is the
  // check on the reader, not the board's name.
  expect(outside.frames).toEqual([]);
});
