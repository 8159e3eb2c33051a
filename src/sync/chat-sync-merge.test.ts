/*
 * Checks how changed messages are laid into a page, with pages and changes written as short
 * strings. Each case builds a page, turns its changes into records or removals, merges them and
 * compares the resulting names in order.
 */
import { expect, test } from 'vitest';
import type { MessagePage } from '#backend/records/message.ts';
import { messageRecord } from '#src/chat/testing/records.ts';
import { mergePage } from '#src/sync/chat-sync-merge.ts';

/** "b2": the message "b", written at 2. */
const message = (name: string) =>
  messageRecord(name[0] ?? '', { text: name, created_at: Number(name[1]) });

/**
 * Splitting an empty string gives one empty name, which the filter drops, so '' stands for a page
 * without messages.
 */
const pageOf = (names: string, latest: boolean): MessagePage => ({
  messages: names.split(' ').filter(Boolean).map(message),
  latest,
  done: false,
  unreadFrom: null,
});

test.each([
  {
    name: 'the newest page takes what is written next',
    page: 'a1 b2',
    changes: 'c3',
    after: 'a1 b2 c3',
  },
  { name: 'also when it was empty', page: '', changes: 'c3', after: 'c3' },
  { name: 'also at the very same time', page: 'a1 b2', changes: 'c2', after: 'a1 b2 c2' },
  { name: 'nothing from before its first message', page: 'b2 c3', changes: 'a1', after: 'b2 c3' },
  {
    name: 'unless nothing lies before that',
    whole: true,
    page: 'b2 c3',
    changes: 'a1',
    after: 'a1 b2 c3',
  },
  { name: 'what came late goes to its place', page: 'a1 c3', changes: 'b2', after: 'a1 b2 c3' },
  { name: 'an edit keeps its place', page: 'a1 b2 c3', changes: 'b9', after: 'a1 b9 c3' },
  { name: 'a removed message goes', page: 'a1 b2', changes: '-a -x', after: 'b2' },
  {
    name: 'an older page takes nothing new',
    older: true,
    page: 'a1 b2',
    changes: 'c3',
    after: 'a1 b2',
  },
  { name: 'but what lies inside it', older: true, page: 'a1 c3', changes: 'b2', after: 'a1 b2 c3' },
  { name: 'an empty older page takes nothing', older: true, page: '', changes: 'a1', after: '' },
  {
    name: 'a page that ends before the newest message takes nothing new',
    cut: true,
    page: 'a1',
    changes: 'c3',
    after: 'a1',
  },
])('$name', ({ page: names, changes, after, older = false, cut = false, whole = false }) => {
  // `cut` makes a page that isn't the latest, `whole` one with nothing before it.
  const page = { ...pageOf(names, !cut), done: whole };
  // "-a" becomes an id without a record, which is a removal; "b9" replaces "b" with one written at
  // 9.
  const merged = mergePage(
    page,
    changes
      .split(' ')
      .map((one) =>
        one.startsWith('-') ? { id: one.slice(1) } : { id: one[0] ?? '', doc: message(one) },
      ),
    !older,
  );
  expect(merged.messages.map(({ text }) => text).join(' ')).toBe(after);
  // A merge that changes nothing must hand back the very same object, not an equal copy.
  if (names === after) expect(merged).toBe(page);
});
