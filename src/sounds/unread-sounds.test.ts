import { expect, test } from 'vitest';
import type { UnreadMessage } from '#backend/records/unread.ts';
import { type Heard, listen } from '#src/sounds/unread-sounds.ts';

const latest = (at: number, text = 'hi') => ({ at, text }) as UnreadMessage;
const ann = { openRoom: 's1', myName: 'ann' };

const unread = (messages: Record<string, UnreadMessage>, mentions = Object.keys(messages)) => ({
  rooms: Object.keys(messages),
  mentions,
  latest: messages,
});

const HEARD: Heard = new Map([['s2', 10]]);

test.each([
  ['what was there at the start', undefined, unread({ s2: latest(20, '@ann') }), undefined],
  ['what was heard already', HEARD, unread({ s2: latest(10) }), undefined],
  ['a new message', HEARD, unread({ s2: latest(11) }), 'message'],
  ['a message that names them', HEARD, unread({ s2: latest(11, 'Hi @Ann!') }), 'mention'],
  ['one that names somebody else', HEARD, unread({ s2: latest(11, '@ann-marie') }), 'message'],
  ['one in the open server', HEARD, unread({ s1: latest(99, '@ann') }), undefined],
  ['one that is for nobody', HEARD, unread({ s2: latest(11) }, []), undefined],
  [
    'a name beside other news',
    HEARD,
    unread({ 'dm:a': latest(11, '@ann'), 'dm:b': latest(12) }),
    'mention',
  ],
] as const)('%s', (_, heard, summary, cue) => {
  const now = listen(heard, summary, ann);
  expect(now.cue).toBe(cue);
  // It never sounds later.
  expect(listen(now.heard, summary, ann).cue).toBeUndefined();
});
