/*
 * Checks how the parts of a bot's reply become fills for the draft, and when they amount to a bot
 * that can be greeted. Small builders make messages, profiles and screen steps with fixed
 * defaults, so that a case names just what matters to it. Fills are compared by the refs of their
 * steps, one inner list per fill, which shows their order as well as what was left out as a
 * repeat.
 */
import { expect, test } from 'vitest';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import { setupFills, setupMade } from '#src/bots/setup/setup-fills.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';

const reply = (id: string, ...parts: ReplyPart[]) =>
  ({ id, kind: 'bot', live: true, data: { status: 'done', parts } }) as RoomMessage;

const profile = (fields: Partial<Extract<ReplyPart, { type: 'profile' }>>) =>
  ({
    type: 'profile',
    name: 'Wren',
    job: 'Sing',
    tone: '',
    face: '',
    status: 'draft',
    ...fields,
  }) as const;

const screen = (ref: string, value: string): ReplyPart => ({
  type: 'screen',
  id: 's1',
  steps: [{ ref, action: 'setValue', args: [value] }],
});

test.each([
  { name: 'what a profile has', parts: [profile({})], fields: [['Name', 'Job']] },
  {
    name: 'nothing twice',
    parts: [screen(' name ', 'Wren'), profile({ job: '' })],
    fields: [[' name ']],
  },
  {
    name: 'what differs from the steps',
    parts: [screen('name', 'Moss'), profile({ job: '' })],
    fields: [['name'], ['Name']],
  },
])('Setup fills in $name', ({ parts, fields }) => {
  const fills = setupFills([reply('m1', ...parts)]);
  expect(fills.map(({ steps }) => steps.map(({ ref }) => ref))).toEqual(fields);
  expect(fills.every(({ live }) => live)).toBe(true);
});

test('a bot is made once its newest profile says so', () => {
  const greeted: string[] = [];
  const made = reply('m1', profile({ status: 'saved', link: '/channels/a/b', place: '#b' }));
  const greet = ({ link }: { link: string }) => greeted.push(link);
  const bot = setupMade([made], greet);
  bot?.onGreet?.();
  expect(bot).toMatchObject({ name: 'Wren', place: '#b' });
  expect(greeted).toEqual(['/channels/a/b']);
  // The newer profile is still a draft and takes the place of the saved one, so no bot is
  // reported.
  expect(setupMade([made, reply('m2', profile({}))], greet)).toBeUndefined();
});
