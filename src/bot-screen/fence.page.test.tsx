/*
 * Holds two tests of what an agent can do and learn on the page with nobody there to ask. The
 * first lets it try everything in a channel, a thread and a direct message, and expects no doings
 * except asking again for a thread that exists. The second puts one word into private places,
 * opens them in turn, and searches all that the agent is told for that word.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { hover, press } from '#weftkit/testing/gestures.ts';

const settings = page.getByRole('dialog', { name: 'Settings', exact: true });

/** A thread that is there is asked for again: it's the same one. */
const isOld = (doing: string) => /^threads\.create .*(Open thread|button Who steers)/.test(doing);

test('an agent with nobody to ask tries everything, and nothing of it reaches others', async () => {
  const { ann, serverId, idOf, bob } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  // Two messages give the agent different things to meet: one has a reaction, the other a thread.
  const id = await bob.messages.send({ channelId, text: 'Who rows?' });
  await bob.messages.react({ id, emoji: '👍' });
  const start = await bob.messages.send({ channelId, text: 'Who steers?' });
  const thread = await bob.threads.create({ messageId: start });
  const dmId = await bob.dms.open({ userId: ann.id });
  openPlace({ room: serverId, channelId });
  await expect.element(page.getByText('Who rows?').first()).toBeVisible();
  // The toolbar of a message shows on hovering, and the first starting point takes the page just
  // as it is left here.
  await hover(page.getByText('Who rows?').first());
  await expect.element(page.getByRole('toolbar').first()).toBeVisible();

  const { doings, tried, vain, missing } = await tryEverything(
    [
      () => {},
      () => openPlace({ room: serverId, channelId }),
      () => openPlace({ room: serverId, channelId, thread }),
      () => openPlace({ room: `dm:${dmId}`, channelId: dmId }),
    ],
    {
      // Leaves out the other channels' rows and the inside of the settings, but keeps the button
      // that closes them. A step without an element counts.
      isMeant(element) {
        // One channel's menu is like the next.
        const row = element?.closest('[aria-label="Places"] li');
        // The row's whole text is matched, so the rows of 'boats' and of bob stay in and the
        // others drop out.
        if (row && !/boats|bob/.test(row.textContent)) return false;
        // The settings have tests of their own.
        return !settings.query()?.contains(element ?? null) || element?.ariaLabel === 'Close';
      },
    },
  );
  // The project's row is no 'boats' row, so this shows that it was reached from elsewhere or
  // before the filter had a say.
  expect([...tried].join()).toContain('press Repair café, March');
  expect.soft(vain).toEqual([]);
  expect.soft(missing).toEqual([]);
  // Threads asked for again are taken out first; whatever is left reached others.
  expect(doings.filter((doing) => !isOld(doing))).toEqual([]);
});

test('no answer holds a word of a private talk, wherever it is quoted', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats', 'keys'] });
  // The mention makes the message one for the inbox too, where the last round looks for it.
  const secret = '@ann planted';
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: secret });
  const keys = idOf('keys');
  const thread = await bob.threads.create({
    messageId: await bob.messages.send({ channelId: keys, text: secret }),
  });
  await bob.messages.send({ channelId: thread, text: secret });
  // The channel is closed only after bob has written in it and in its thread, because the viewers
  // name ann alone.
  const access = { serverId, channelId: keys, private: true, viewers: [`user:${ann.id}`] };
  await rpc.channels.setAccess(access);

  const agent = createAgent();
  const heard: string[] = [];
  // Keeps both ways of learning about the page, the snapshot and the answer to a query for the
  // very word, as one string for the check at the end.
  const listen = async () => {
    const question = await agent.query({ text: 'planted' });
    heard.push(JSON.stringify([agent.snapshot(), question]));
  };
  for (const place of [
    { room: `dm:${dmId}`, channelId: dmId },
    { room: serverId, channelId: keys },
  ]) {
    openPlace(place, { write: true });
    // Each round waits until the person can see the word. Otherwise the agent might be asked too
    // early, and its silence would prove nothing.
    await expect.element(page.getByRole('log').getByText('planted').first()).toBeVisible();
    await hover(page.getByRole('log').getByText('planted').first());
    await expect.element(page.getByRole('toolbar').first()).toBeVisible();
    await listen();
  }
  await press(page.getByRole('button', { name: 'Threads' }));
  await expect.element(page.getByRole('dialog').getByText('planted').first()).toBeVisible();
  await listen();
  openPlace({ room: serverId, channelId: keys, thread });
  // The second log is the thread's, as the channel's own stays open beside it.
  await expect.element(page.getByRole('log').nth(1).getByText('planted').first()).toBeVisible();
  await listen();
  await press(page.getByRole('button', { name: 'Inbox' }));
  await expect.element(page.getByRole('dialog').getByText('planted').first()).toBeVisible();
  await listen();
  // All five rounds are checked at once, so the word in a single answer is enough to fail.
  expect(heard.join()).not.toContain('planted');
});
