/*
 * Checks how records turn into what is shown: the look of a person, the other side of a
 * conversation, and what a bot is doing. Looks of people are judged by the real clock, whereas
 * moods get their `now` handed in, so those cases can sit exactly on the limit.
 */
import { expect, test } from 'vitest';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';
import { botMood, botMoods } from '#src/chat/lines/bot-mood.ts';
import { dmLabel, dmMember, toMember, toMentionable } from '#src/chat/lines/member-look.ts';
import { botMessage, messageRecord, personRecord } from '#src/chat/testing/records.ts';
import type { BotMood } from '#storybook/src/lib/look/member-look.ts';

const ann = personRecord('a1', { name: 'ann', display: 'Ann Lee', avatar: '/ann.png' });

test('a person shows by their display name, but is mentioned by their account name', () => {
  expect(toMember(ann)).toMatchObject({ name: 'Ann Lee', initials: 'AL', image: '/ann.png' });
  expect(toMentionable(ann)).toMatchObject({ name: 'ann', id: 'a1' });
  expect(toMember(ann, { name: 'Boss' })).toMatchObject({ name: 'Boss', initials: 'AL' });
});

test.each([
  ['online', undefined],
  ['invisible', undefined],
  ['idle', 'idle'],
  ['dnd', 'dnd'],
] as const)('the status %s shows as %s', (status, shown) => {
  expect(toMember({ ...ann, status }).status).toBe(shown);
});

// An end of 0 is falsy and becomes Infinity in `customEnds`, so such a status stays for good.
test.each([
  [0, 'Lunch'],
  [Date.now() + 60_000, 'Lunch'],
  [Date.now() - 1, undefined],
])('a status in own words that ends at %i shows as %s', (customUntil, shown) => {
  expect(toMember({ ...ann, custom: 'Lunch', customUntil }).custom).toBe(shown);
});

test("a conversation shows its other side: a person, a group or a bot's face", () => {
  const dm = { id: 'd1', user: ann, archived: false, mark: null };
  expect(dmLabel(dm)).toBe('@ann');
  expect(dmLabel({ ...dm, group: { members: [], name: '' } })).toBe('ann');
  expect(dmMember(dm).bot).toBeUndefined();
  expect(dmMember({ ...dm, bot: true })).toMatchObject({ bot: true, seed: 'd1' });
  // The face is drawn from the bot's own id where `with` names one, and from the conversation's id
  // otherwise.
  expect(dmMember({ ...dm, bot: true, with: { id: 'b1', name: 'Rex' } }).seed).toBe('b1');
});

const NOW = 1_000_000;
const pending: ReplyPart = { type: 'approval', key: 'k', what: 'Push', status: 'pending' };

// A working reply may be exactly 180 000 ms old; at 180 001 it has no mood, not even with an
// approval pending. A beat of NOW - 5 keeps a reply alive that was created at 0. An error has no
// such limit, and a finished reply ignores its pending approval.
test.each<{ data: Partial<BotReply>; at: number; mood: BotMood | undefined }>([
  { data: { status: 'thinking' }, at: NOW - 180_000, mood: 'thinking' },
  { data: { status: 'thinking' }, at: NOW - 180_001, mood: undefined },
  { data: { status: 'streaming', beat: NOW - 5 }, at: 0, mood: 'replying' },
  { data: { status: 'streaming', parts: [pending] }, at: NOW, mood: 'asking' },
  { data: { status: 'thinking', parts: [pending] }, at: 0, mood: undefined },
  { data: { status: 'error' }, at: 0, mood: 'error' },
  { data: { status: 'done', parts: [pending] }, at: NOW, mood: undefined },
])('a bot with $data, written at $at, is $mood', ({ data, at, mood }) => {
  expect(botMood(botMessage('m', data, { created_at: at }), NOW)).toBe(mood);
});

// Both replies have the same time and author, so it is the order in the list that makes the later
// one win.
test("a bot's mood is that of its newest message", () => {
  const messages = [
    botMessage('old', { status: 'thinking' }, { created_at: NOW }),
    botMessage('new', { status: 'error' }, { created_at: NOW }),
    messageRecord('text'),
  ];
  expect([...botMoods(messages, NOW)]).toEqual([['helper', 'error']]);
  // The shared answer hangs on this very array; a copy of it would get a new map.
  expect(botMoods(messages, NOW)).toBe(botMoods(messages, NOW));
});
