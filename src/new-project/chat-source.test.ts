import { expect, test } from 'vitest';
import { chatSource } from '#src/new-project/chat-source.ts';
import { readRoute } from '#src/workspace/place-store.ts';

test.each([
  { name: 'a channel', from: { server: { id: 's1', name: 'Rowing' } }, sid: 's1' },
  { name: 'a conversation', from: { dm: 'person' as const }, sid: 'dms' },
])('a project that begins with $name links back there', ({ from, sid }) => {
  const { link } = chatSource({ channelId: 'c1', name: 'bob', ...from });
  expect(readRoute(link.replace('plenora:/', ''))).toEqual({ sid, cid: 'c1' });
});
