/*
 * Lets one person write to another in many kinds of places and watches the rows of a desktop panel
 * for word of it. The listener is a real program, the writer a plain client of the backend, and
 * the backend's tables supply ids and reading marks. In the first round the window is covered and
 * each message must reach the panel; in the second it is in front with the place open, and nothing
 * may stay unread.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openSession } from '#backend/local/account/sessions.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { openPanel } from '#e2e/panel.ts';
import { createPerson } from '#e2e/plenora.ts';
import { createRpc } from '#realtime/rpc.ts';

const COMMUNITY = 'Harbour Lane Workshop';

/** Another program's window comes before this one, or goes. */
const cover = (page: Page, covered: boolean) =>
  page.evaluate((hidden) => {
    // Both halves are needed: the event tells those who listen, and the replaced function answers
    // whoever asks later.
    document.hasFocus = () => !hidden;
    dispatchEvent(new Event(hidden ? 'blur' : 'focus'));
  }, covered);

test('whoever is spoken to hears of it, unless it stands before their eyes', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const panel = await openPanel();
  const { tables } = backend;
  // Taken before the program starts, so that the one account not in it afterwards is the
  // program's.
  const known = new Set(tables.accounts.keys());
  const { page } = await createPerson(backend.address, '', panel.address).start();
  await page.getByRole('main').getByRole('log').waitFor();
  const ben = [...tables.accounts.values()].find(({ _id }) => !known.has(_id));
  if (!ben) throw new Error('Nobody came');
  // A second session for the same person, by which the test can mark things read without touching
  // the page.
  const token = openSession({ tables, now: Date.now }, ben._id);
  const own = createRpc({ baseUrl: `${backend.address}/${token}` });

  const ann = createRpc({ baseUrl: backend.newPerson('ann').address });
  const idOf = (name: string) =>
    tables.channels.find((channel) => channel.name === name)?._id ?? '';
  // The mention is the default. Places in a conversation pass a text without one, as words there
  // are meant for the other person anyway.
  const say = (channelId: string, text = `@${ben.name}, are you there?`) =>
    ann.messages.send({ channelId, text });
  const inThreadOf = async (channelId: string, post?: { title: string; tags: string[] }) => {
    const text = 'What do you think?';
    const messageId = await ann.messages.send({ channelId, text, ...(post && { post }) });
    const threadId = tables.messages.get(messageId)?.channel_id ?? '';
    // A post brings its own thread, which is the channel its message was filed under; a common
    // message needs a thread made from it.
    return post ? threadId : ann.threads.create({ messageId });
  };
  const open = (channelId: string) =>
    page.evaluate(
      (hash) => {
        location.hash = hash;
      },
      `/channels/${tables.channels.get(channelId)?.server_id ?? 'dms'}/${channelId}`,
    );
  // Nothing read yet counts as 0, so a first message at 5 is unread as 0 < 5, while an empty place
  // gives 0 < 0 and is not.
  const isUnread = (placeId: string) =>
    (tables.reads.get(`${ben._id}/${placeId}`)?.until ?? 0) <
    (tables.messages.in(placeId).at(-1)?.created_at ?? 0);

  const dmId = await ann.dms.open({ userId: ben._id });
  const general = idOf('general');
  const places = [
    { name: 'the open channel', id: general, told: COMMUNITY },
    { name: 'another channel', id: idOf('garden'), told: COMMUNITY },
    { name: 'a thread', id: await inThreadOf(idOf('garden')), told: COMMUNITY },
    {
      name: 'an answer to a post',
      id: await inThreadOf(idOf('ideas'), { title: 'Beans', tags: [] }),
      told: COMMUNITY,
    },
    { name: 'a project', id: idOf('Repair café, March'), told: COMMUNITY },
    { name: 'a conversation', id: dmId, told: 'ann', text: 'Are you there?' },
    { name: 'a thread of a conversation', id: await inThreadOf(dmId), told: 'ann', text: 'Well?' },
  ];
  const readAll = async () => {
    await cover(page, false);
    await open(general);
    const rooms = [tables.channels.get(general)?.server_id ?? '', `dm:${dmId}`];
    for (const room of rooms) await own.unread.markRoomRead({ room });
    // The panel has to be clear first, or a row from the place before could pass for the next one.
    await expect.poll(panel.rows).not.toContain('Unread');
  };

  await open(general);
  await cover(page, true);
  for (const { name, id, told, text } of places) {
    await readAll();
    // Clearing has uncovered the window, and an uncovered one would read the open channel's
    // message at once.
    await cover(page, true);
    await say(id, text);
    await expect.poll(panel.rows, { message: name }).toContain(told);
  }

  // Before their eyes, all of it is read as it comes.
  for (const id of [general, idOf('garden'), dmId]) {
    await readAll();
    await open(id);
    await say(id);
    await expect.poll(() => isUnread(id)).toBe(false);
    await cover(page, true);
    // Covering the window again must not bring back what was read while it was in front.
    expect(await panel.rows()).not.toContain('Unread');
  }
});
