import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

test('search finds by words and filters, in threads too, a page at a time', async () => {
  // The clocks in Berlin went back on that day.
  const at = (time: string) => Date.parse(`2026-10-25T${time}+01:00`);
  let now = at('23:30:00');
  const backend = await newBackend({ now: () => now });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const room = (await ann.rpc.servers.list())[0]?._id ?? '';
  const [general, garden] = [backend.channel('general'), backend.channel('garden')];
  await ben.rpc.users.setProfile({ display: 'Ben B' });
  const messageId = await ann.rpc.messages.send({ channelId: general, text: 'Zebra café' });
  now += 1_000;
  const threadId = await ben.rpc.threads.create({ messageId });
  await ben.rpc.messages.send({ channelId: threadId, text: '@ann zebras, https://zoo.example' });
  now += 3_600_000;
  await ben.rpc.messages.send({ channelId: garden, text: 'A zebra ate the beans' });

  const find = async (query: string, page = 0) => {
    const found = await ann.rpc.search.messages({ room, query, page, tz: 'Europe/Berlin' });
    return found?.hits.map(({ text }) => text.split(' ')[0]).join(' ');
  };
  const cases = {
    zebra: 'A @ann Zebra',
    'zebra cafe': 'Zebra',
    'zebra from:ben': 'A @ann',
    'zebra from:"Ben B" in:#garden': 'A',
    'zebra mentions:@ann': '@ann',
    'zebra has:link': '@ann',
    'zebra during:2026-10-25': '@ann Zebra',
    'zebra after:2026-10-25': 'A',
    'zebra from:nobody': '',
  };
  for (const [query, expected] of Object.entries(cases)) {
    expect(await find(query), query).toBe(expected);
  }
  const [, inThread] =
    (await ann.rpc.search.messages({ room, query: 'zebra', page: 0, tz: 'UTC' }))?.hits ?? [];
  expect(inThread).toMatchObject({
    channel_name: 'general',
    in_thread: { id: threadId, parent_id: general, name: 'Zebra café' },
  });

  backend.writeMessages(general, ben.id, 60);
  const page = await ann.rpc.search.messages({ room, query: 'message', page: 2, tz: 'UTC' });
  expect(page).toMatchObject({ total: 60, pages: 3, hits: { length: 10 } });
});
