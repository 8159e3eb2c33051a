/*
 * Checks which messages a room shows as one answer replaces another, and how its view changes with
 * jumps and steps to older messages. Pages are made of numbered messages whose creation time
 * equals their number, so the first and last time tell what is shown. The page tests feed each
 * shown page back in as the last one; the view tests start from `NEWEST` and look at the resulting
 * jump or request.
 */
import { expect, test } from 'vitest';
import type { MessagePage } from '#backend/records/message.ts';
import { type RoomPage, showPage } from '#src/chat/room/room-page.ts';
import { jumpTo, land, NEWEST, pageInput, showOlder } from '#src/chat/room/room-view.ts';
import { messageRecord } from '#src/chat/testing/records.ts';

/** The messages `from` to `to`, in the middle of a long history. */
const pageOf = (from: number, to: number, parts: Partial<MessagePage> = {}): MessagePage => ({
  messages: Array.from({ length: to - from + 1 }, (_, index) =>
    messageRecord(`m${from + index}`, { created_at: from + index }),
  ),
  latest: true,
  done: false,
  unreadFrom: null,
  ...parts,
});

const shown = (page: MessagePage, last?: RoomPage, limit = 50) => showPage('c', page, last, limit);
const span = (page: RoomPage | undefined) =>
  page && [page.page.messages[0]?.created_at, page.page.messages.at(-1)?.created_at, page.carried];

// Only the first answer carries m1 along: it is full at 50 and overlaps what was shown. Keeping 1
// to 50 in front of 60 would hide a gap, an answer that is done has the true beginning, and one of
// 49 messages had room for m1, so nothing pushed it out.
test.each([
  { name: 'moved on by one message', next: pageOf(2, 51), shows: [1, 51, true] },
  { name: 'moved past everything shown', next: pageOf(60, 109), shows: [60, 109, false] },
  { name: 'reaches the beginning', next: pageOf(2, 51, { done: true }), shows: [2, 51, false] },
  { name: 'lost its oldest message', next: pageOf(2, 50), shows: [2, 50, false] },
])('an answer that $name', ({ next, shows }) => {
  const last = shown(pageOf(1, 50));
  expect(span(shown(next, last))).toEqual(shows);
});

test('messages of the same moment neither get lost nor double', () => {
  const same = pageOf(1, 3);
  for (const each of same.messages) each.created_at = 7;
  // Two messages fill the limit of 2, so m1 counts as pushed out. Its time equals that of the
  // oldest one left, which makes the ids tell what is already covered.
  const next = { ...same, messages: same.messages.slice(1) };
  expect(shown(next, shown(same), 2)?.page.messages.map(({ id }) => id)).toEqual([
    'm1',
    'm2',
    'm3',
  ]);
});

test('the last page of a channel stays until an answer is there', () => {
  const last = shown(pageOf(1, 50));
  expect(showPage('c', undefined, last, 50)).toBe(last);
  expect(showPage('c', null, last, 50)).toBe(last);
  expect(showPage('d', undefined, last, 50)).toBeUndefined();
});

const near = { channelId: 'c', id: 'm7', at: 7, exact: false };

test('a jump to a message on screen keeps the page, unless the message is cited', () => {
  const last = shown(pageOf(1, 50));
  const around = { at: 7, older: 10, newer: 40 };
  expect(jumpTo(NEWEST, near, last).jump).toMatchObject({ id: 'm7', n: 1, around: undefined });
  expect(jumpTo(NEWEST, { ...near, exact: true }, last).jump).toMatchObject({ around });
  // Only the id differs, so the part asked for still lies around the time 7.
  expect(jumpTo(NEWEST, { ...near, id: 'm99' }, last).jump).toMatchObject({ around });
});

/**
 * It stops short of the newest message, so landing on it keeps the part of the history that was
 * asked for.
 */
const middle = pageOf(1, 50, { latest: false });

test.each([
  { name: 'a cited message is found', exact: true, page: middle, jump: { exact: false } },
  { name: 'a cited message is gone', exact: true, page: pageOf(8, 50), jump: undefined },
  { name: 'the channel is gone', exact: true, page: null, jump: undefined },
  { name: 'any page will do', exact: false, page: middle, jump: { around: { at: 7 } } },
])('once $name, the jump is $jump', ({ exact, page, jump }) => {
  // Without a shown page nothing is on screen, so the jump has to ask for its own part.
  const view = jumpTo(NEWEST, { ...near, exact }, undefined);
  const landed = view.jump && land(view, view.jump, page).jump;
  if (jump) expect(landed).toMatchObject(jump);
  else expect(landed).toBeUndefined();
});

test('a jump whose page reaches the newest message goes on as the newest page', () => {
  const view = jumpTo(NEWEST, near, undefined);
  const landed = view.jump && land(view, view.jump, pageOf(1, 90));
  expect(landed?.jump).toMatchObject({ id: 'm7', n: 1, around: undefined });
  // The request takes on the 90 messages that came, so the next answer does not cut the page
  // short.
  expect(landed && pageInput(landed, 'c')).toEqual({ channelId: 'c', limit: 90 });
});

// The limit rises by 50 over 50 or 80 shown messages, and by 200 over 1,000. An empty page still
// asks for 100, the same as a full one of 50.
test.each([
  { name: 'a full page', shows: 50, limit: 100 },
  { name: 'a page that lost messages', shows: 0, limit: 100 },
  { name: 'a page that grew by new messages', shows: 80, limit: 130 },
  { name: 'a long one', shows: 1_000, limit: 1_200 },
])('$name asks for older ones in steps that grow with it', ({ shows, limit }) => {
  const page = shown(pageOf(1, shows));
  expect(page && pageInput(showOlder(NEWEST, page), 'c').limit).toBe(limit);
});
