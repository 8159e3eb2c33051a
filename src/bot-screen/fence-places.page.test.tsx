import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { DMS } from '#src/workspace/place-store.ts';

test('nor does anything in forums, groups and chats with bots', async () => {
  const { serverId, bob, backend } = await openWorkspace({ channels: ['boats'] });
  const forum = await rpc.channels.create({ serverId, name: 'plans', type: 'forum' });
  const post = { title: 'New oars', tags: [] };
  await bob.messages.send({ channelId: forum, text: 'Which ones?', post });
  const [thread] = (await rpc.threads.forum({ channelId: forum, tags: [], limit: 10 })).posts;
  const carl = await backend.newPerson('carl');
  const people = [(await bob.users.current()).id, carl.id];
  const group = await rpc.dms.createGroup({ userIds: people });
  await bob.messages.send({ channelId: group, text: 'See you there' });
  const [bot] = await rpc.bots.reachable();
  const { dmId: talk } = await rpc.bots.chat({ key: bot?.id ?? '' });

  const { doings, tried, vain } = await tryEverything(
    [
      () => openPlace({ room: serverId, channelId: forum }),
      () => openPlace({ room: serverId, channelId: forum, thread: thread?.id }),
      () => openPlace({ room: `dm:${group}`, channelId: group }),
      () => openPlace({ room: `dm:${talk}`, channelId: talk }),
      () => openPlace({ room: DMS }),
    ],
    {
      isMeant: (element) =>
        !element?.closest('[aria-label="Places"]') &&
        !page
          .getByRole('dialog', { name: 'Settings', exact: true })
          .query()
          ?.contains(element ?? null),
    },
  );
  const steps = [...tried].join();
  expect(steps).toMatch(/New post: press.*Close thread: press/);
  expect.soft(vain).toEqual([]);
  expect(doings).toEqual([]);
});
