/*
 * Checks which topics `liveTopics` gives for an answer's name, its input and the person's ids, in
 * their exact order.
 */
import { expect, test } from 'vitest';
import { liveTopics } from '#realtime/live-topics.ts';

/**
 * `p1` and `a1` differ, so a topic shows whether the profile or the account was used.
 */
const ids = { profile: 'p1', auth: 'a1', name: 'ann', audiences: ['p1', 'owners'] };

test.each([
  { name: 'users.current', input: undefined, topics: ['users:a1'] },
  { name: 'messages.typers', input: { channelId: 'c1' }, topics: ['typing:channel:c1'] },
  {
    name: 'voice.sfuTracks',
    input: { channelId: 'dm:d1' },
    topics: ['voice:dm:d1', 'dms:user:p1'],
  },
  {
    name: 'voice.sfuTracks',
    input: { channelId: 'c1', serverId: 's1' },
    topics: ['voice:server:s1', 'members:user:p1'],
  },
  { name: 'search.messages', input: { room: 's1' }, topics: ['channels:server:s1'] },
  { name: 'search.messages', input: { room: 'dm:d1' }, topics: [] },
  { name: 'projects.attention', input: undefined, topics: ['attention:p1', 'attention:owners'] },
  { name: 'plan.status', input: undefined, topics: [] },
])('$name with $input listens to $topics', ({ name, input, topics }) => {
  // A name without an entry, like `plan.status`, gives an empty list.
  expect(liveTopics(name, input, ids)).toEqual(topics);
});
