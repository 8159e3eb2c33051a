/*
 * Checks message search end to end: messages are written on a clock that the test sets, then
 * queries are sent through rpc and their hits, totals and pages compared. The first test takes a
 * few messages with awkward texts, the second 5,000 around the end of summer time. Both count on
 * the clock being moved before a message is written, as the date filters go by that.
 */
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
  // From 23:30:01 in Berlin this leads to 00:30:01 on the 26th, so this message alone falls under
  // `after:2026-10-25`, while the two before it fall under `during:`.
  now += 3_600_000;
  await ben.rpc.messages.send({
    channelId: garden,
    text: 'A zebra in [#trellis](channel:c1) 🦓 金継ぎ教室',
  });

  const find = async (query: string, page = 0) => {
    const found = await ann.rpc.search.messages({ room, query, page, tz: 'Europe/Berlin' });
    return found?.hits.map(({ text }) => text.split(' ')[0]).join(' ');
  };
  // Beside each query stand the first words of its hits, newest first. `channel` finds nothing
  // because only the label of a reference is searched, and 教室 is found although no blank comes
  // before it.
  const cases = {
    zebra: 'A @ann Zebra',
    'zebra cafe': 'Zebra',
    trellis: 'A',
    channel: '',
    '🦓': 'A',
    教室: 'A',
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
  // Pages count from 0 and hold 25, so page 2 has what remains of 60 after 50.
  const page = await ann.rpc.search.messages({ room, query: 'message', page: 2, tz: 'UTC' });
  expect(page).toMatchObject({ total: 60, pages: 3, hits: { length: 10 } });
});

test('among 5,000 messages search finds exactly those it should, also when the clocks change', async () => {
  // A batch each three hours, from Saturday noon to Monday evening; Sunday has 25 hours.
  const start = Date.parse('2026-10-24T12:00+02:00');
  let now = start;
  const backend = await newBackend({ now: () => now });
  const people = [backend.join('ann'), backend.join('ben')] as const;
  const room = (await people[0].rpc.servers.list())[0]?._id ?? '';
  const channels = ['general', 'garden', 'workshop'];
  const batches = Array.from({ length: 20 }, (_, index) => ({
    at: start + index * 3 * 3_600_000,
    by: people[index % 2 ? 1 : 0],
    channel: channels[index % 3] ?? '',
  }));
  for (const { at, by, channel } of batches) {
    now = at;
    backend.writeMessages(backend.channel(channel), by.id, 250);
  }

  const count = (fits: (batch: (typeof batches)[number]) => boolean) =>
    batches.filter(fits).length * 250;
  // Sunday starts at +02:00 and ends at +01:00. Batches 4 to 12 fall on it, 2,250 messages; the
  // fourth starts right at midnight, and the twelfth, at 23:00, would be lost if a day were taken
  // for 24 hours.
  const [sunday, monday] = [
    Date.parse('2026-10-25T00:00+02:00'),
    Date.parse('2026-10-26T00:00+01:00'),
  ];
  const cases: [query: string, total: number][] = [
    ['message', 5_000],
    ['message 4999', 1],
    ['from:ben', count(({ by }) => by.name === 'ben')],
    ['from:ben in:garden', count(({ by, channel }) => by.name === 'ben' && channel === 'garden')],
    ['message has:link', 0],
    ['message before:2026-10-25', count(({ at }) => at < sunday)],
    ['message during:2026-10-25', count(({ at }) => at >= sunday && at < monday)],
    ['message after:2026-10-25', count(({ at }) => at >= monday)],
    [
      'message during:yesterday in:general',
      count((batch) => batch.at >= sunday && batch.at < monday && batch.channel === 'general'),
    ],
  ];
  // The clock still stands at the last batch, Monday 20:00 in Berlin, which makes Sunday
  // `yesterday`.
  for (const [query, total] of cases) {
    const found = await people[0].rpc.search.messages({
      room,
      query,
      page: 0,
      tz: 'Europe/Berlin',
    });
    expect(found?.total, query).toBe(total);
  }
});
