/*
 * Tests the store of drafts and unsent messages with storage kept in arrays and a fake clock.
 * `startDrafts` records each note and each write, and lets a test switch the account or make the
 * page leave. The tests then check when a write comes, what it holds and whose it is.
 */
import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { type Begun, createDrafts } from '#src/drafts/create-drafts.ts';

function startDrafts(drafts: Begun['drafts'] = {}, unsent: Begun['unsent'] = {}) {
  const saves: Begun['drafts'][] = [];
  const written: Begun[] = [];
  const notes: unknown[] = [];
  // Holds a callback for as long as a write is waiting, so an empty set means that nothing is
  // pending.
  const leaving = new Set<() => void>();
  const clock = createFakeClock();
  const account = { id: 'ann' };
  const store = createDrafts({
    load: () => ({ drafts, unsent }),
    note: (_, change) => notes.push(change),
    save(begun) {
      saves.push(begun.drafts);
      written.push(begun);
    },
    // Read at each call, so changing `account.id` switches the person.
    person: () => account.id,
    watchLeave: (leave) => {
      leaving.add(leave);
      return () => leaving.delete(leave);
    },
    clock,
  });
  const leave = () => {
    // A copy, since each callback takes itself out of the set as it writes.
    for (const each of [...leaving]) each();
  };
  return { drafts: store, notes, saves, written, leave, leaving, clock, account };
}

test('a burst of typing is noted with each key, and written once after the last', async () => {
  const { drafts, notes, saves, leaving, clock } = startDrafts({ other: 'kept' });
  let heard = 0;
  drafts.onDrafts(() => heard++);
  // The last text repeats the one before, so it is no change: it is neither noted nor heard, and
  // doesn't put off the write. That is due at 900 ms, 600 after the third text.
  for (const text of ['h', 'hi', 'hi ', 'hi ']) {
    drafts.saveDraft('c', text);
    await clock.pass(150);
  }
  expect(saves).toEqual([]);
  expect(notes).toEqual(['h', 'hi', 'hi '].map((text) => ({ drafts: { 'ann/c': text } })));
  await clock.pass(600);
  expect(drafts.getDraft('c')).toBe('hi ');
  expect(heard).toBe(3);
  expect(saves).toEqual([{ 'ann/other': 'kept', 'ann/c': 'hi ' }]);
  expect(leaving.size).toBe(0);
});

test('whoever never pauses loses no more than the last second', async () => {
  const { drafts, saves, clock } = startDrafts();
  for (let length = 1; length <= 30; length++) {
    drafts.saveDraft('c', 'a'.repeat(length));
    await clock.pass(100);
    expect(length - (saves.at(-1)?.['ann/c']?.length ?? 0)).toBeLessThanOrEqual(10);
  }
  // Each key puts the write off, but not beyond a second after the first unsaved one: the writes
  // come at 1000, 2000 and 3000 ms.
  expect(saves.length).toBeLessThan(4);
});

test('a page that goes writes what is not written yet, once', async () => {
  const { drafts, saves, leave, clock } = startDrafts();
  drafts.saveDraft('c', 'half a thou');
  // Writes at once and cancels the timer, so neither the wait nor the second leaving writes again.
  leave();
  await clock.pass(2_000);
  leave();
  expect(saves).toEqual([{ 'ann/c': 'half a thou' }]);
});

test('each account has drafts of its own', async () => {
  const { drafts, saves, clock, account } = startDrafts({ c: 'from before' });
  // The key without a "/" went to whoever was signed in at the first use, here Ann.
  expect(drafts.getDraft('c')).toBe('from before');
  account.id = 'bob';
  expect(drafts.getDraft('c')).toBe('');
  drafts.saveDraft('c', 'mine');
  await clock.pass(1_000);
  expect(saves).toEqual([{ 'ann/c': 'from before', 'bob/c': 'mine' }]);
});

test('a draft of blanks is none', async () => {
  const { drafts, notes, saves, clock } = startDrafts({ c: 'hi' });
  drafts.saveDraft('c', ' \n');
  await clock.pass(1_000);
  // In a note null marks a draft that is gone; in what is saved its key is simply left out.
  expect(notes).toEqual([{ drafts: { 'ann/c': null } }]);
  expect(drafts.getDraft('c')).toBe('');
  expect(saves).toEqual([{}]);
});

test('what leaves a draft and what is on its way are written together, for each person', async () => {
  const { drafts, notes, written, clock, account } = startDrafts({ 'ann/c': 'Hi' });
  const sends = [{ key: 'k', text: 'Hi', at: 1 }];
  drafts.saveUnsent('c', { sends, files: [] });
  // Both changes fall in one turn, so a single note carries them. The empty `files` is left out.
  drafts.saveDraft('c', '');
  await clock.pass(1_000);
  expect(written).toEqual([{ drafts: {}, unsent: { 'ann/c': { sends } } }]);
  expect(notes).toEqual([{ drafts: { 'ann/c': null }, unsent: { 'ann/c': { sends } } }]);
  expect(drafts.placesUnsent()).toEqual(['c']);

  account.id = 'bob';
  expect([drafts.placesUnsent(), drafts.getUnsent('c')]).toEqual([[], {}]);
  account.id = 'ann';
  // With its only list empty nothing remains, and the whole entry goes.
  drafts.saveUnsent('c', { sends: [] });
  await clock.pass(1_000);
  expect(written.at(-1)).toEqual({ drafts: {}, unsent: {} });
});
