/*
 * Runs createDrafts on fake timers, with storage and the leaving of the page replaced by plain
 * collections. Every save lands in an array and every leave callback in a set, so a test can count
 * the writes and end the page when it likes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDrafts, type DraftTexts } from '#src/chat/composer/create-drafts.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function startDrafts(stored: DraftTexts = {}) {
  const saves: DraftTexts[] = [];
  const leaving = new Set<() => void>();
  const drafts = createDrafts({
    load: () => stored,
    save: (texts) => saves.push(texts),
    watchLeave: (leave) => {
      leaving.add(leave);
      return () => leaving.delete(leave);
    },
  });
  const leave = () => {
    // Each callback takes itself out of the set as it runs, so a copy is walked.
    for (const each of [...leaving]) each();
  };
  return { drafts, saves, leave, leaving };
}

test('a burst of typing is written once, after the last key', () => {
  const { drafts, saves, leaving } = startDrafts({ other: 'kept' });
  let heard = 0;
  drafts.onDrafts(() => heard++);
  for (const text of ['h', 'hi', 'hi ', 'hi ']) {
    drafts.saveDraft('c', text);
    vi.advanceTimersByTime(500);
  }
  expect(drafts.getDraft('c')).toBe('hi ');
  expect(heard).toBe(3);
  expect(saves).toEqual([{ other: 'kept', c: 'hi ' }]);
  expect(leaving.size).toBe(0);
});

test('a page that goes writes what is not written yet, once', () => {
  const { drafts, saves, leave } = startDrafts();
  drafts.saveDraft('c', 'half a thou');
  leave();
  vi.runAllTimers();
  // The first leave has cancelled both the timer and the watcher, which leaves nothing for a
  // second one to call.
  leave();
  expect(saves).toEqual([{ c: 'half a thou' }]);
});

test('a draft of blanks is none', () => {
  const { drafts, saves } = startDrafts({ c: 'hi' });
  // Blanks remove the channel's entry instead of storing an empty text.
  drafts.saveDraft('c', ' \n');
  vi.runAllTimers();
  expect(drafts.getDraft('c')).toBe('');
  expect(saves).toEqual([{}]);
});
