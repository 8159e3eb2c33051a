/*
 * Sets up a forum with one post by bob, then lets an agent try everything in the forum and in the
 * opened post. Nothing it does may show up among the doings.
 */
import { expect, test } from 'vitest';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';

test('nor does anything in a forum and its posts', async () => {
  const { serverId, bob } = await openWorkspace({ channels: ['boats'] });
  const channelId = await rpc.channels.create({ serverId, name: 'plans', type: 'forum' });
  const post = { title: 'New oars', tags: [] };
  await bob.messages.send({ channelId, text: 'Which ones?', post });
  const { posts } = await rpc.threads.forum({ channelId, tags: [], limit: 9 });

  const { doings, tried, vain } = await tryEverything(
    [
      () => openPlace({ room: serverId, channelId }),
      () => openPlace({ room: serverId, channelId, thread: posts[0]?.id }),
    ],
    // What stands around it is tried elsewhere, and leads away from here.
    {
      // A step without an element doesn't count here, since the check needs one that lies in the
      // forum, the thread or a dialog.
      isMeant: (element) =>
        !!element?.closest('[data-slot=forum], [aria-label=Thread], [role=dialog]'),
    },
  );
  // Shows that the forum itself was tried, so that an empty list of doings means something.
  expect([...tried].join()).toContain('New post');
  expect.soft(vain).toEqual([]);
  expect(doings).toEqual([]);
});
