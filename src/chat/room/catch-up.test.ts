/*
 * Checks that answers and look-ups take effect only while the request behind them is current. The
 * helper enters a room and keeps the resolver of each look-up, so that a test decides when it
 * answers and what has changed by then.
 */
import { expect, test } from 'vitest';
import type { CatchUpAnswer, CatchUpSource } from '#backend/records/catch-up.ts';
import { createCatchUps } from '#src/chat/room/catch-up.ts';

const source: CatchUpSource = {
  id: 'm1',
  channel_id: 'c',
  room: 'r',
  parent_id: null,
  handle: '#1',
};
const answer: CatchUpAnswer = {
  text: 'Much happened.',
  bullets: [{ text: 'This', sources: [source] }],
};
const found = { id: 'm1', channel_id: 'c', room: 'r', parent_id: null, created_at: 5 };

/** A room's catch-ups whose look-ups the test answers. */
function startCatchUps() {
  const lookUps: ((answer: typeof found | null) => void)[] = [];
  const opened: string[] = [];
  let missing = 0;
  const catchUps = createCatchUps({
    findSource: () => new Promise((resolve) => lookUps.push(resolve)),
    sourceMissing: () => missing++,
  });
  const leave = catchUps.enter('here');
  // The default is the very object in `answer`, as a cited source is matched by identity.
  const open = (cited = source) => catchUps.openSource(cited, ({ id }) => opened.push(id));
  return { catchUps, leave, lookUps, opened, open, missing: () => missing };
}

test('the panel reads, then shows the answer, to whom is still there', async () => {
  const { catchUps, leave } = startCatchUps();
  const asked = catchUps.ask(async () => answer);
  // `ask` shows the empty panel before its first await, so it is there at once.
  expect(catchUps.snapshot('here')).toMatchObject({ text: null, bullets: [] });
  await asked;
  expect(catchUps.snapshot('here')).toMatchObject(answer);
  expect(catchUps.snapshot('there')).toBeUndefined();
  leave();
  expect(catchUps.snapshot('here')).toBeUndefined();
});

test('a failure clears the panel and reaches the caller, unless the room has moved on', async () => {
  const { catchUps, leave } = startCatchUps();
  const fail = () => Promise.reject(new Error('No'));
  await expect(catchUps.ask(fail)).rejects.toThrow('No');
  expect(catchUps.snapshot('here')).toBeUndefined();

  const asked = catchUps.ask(fail);
  // Leaving replaces the lease before the rejection is handled, so the error is dropped instead of
  // thrown.
  leave();
  await expect(asked).resolves.toBeUndefined();
});

test('a newer request voids the one before', async () => {
  const { catchUps } = startCatchUps();
  const newer = { ...answer, text: 'Newer' };
  // The second call takes over the lease before the first answer is handled.
  await Promise.all([catchUps.ask(async () => answer), catchUps.ask(async () => newer)]);
  expect(catchUps.snapshot('here')?.text).toBe('Newer');
});

test('only the newest look-up of a source leads there, and only while its panel shows', async () => {
  const { catchUps, lookUps, opened, open, missing } = startCatchUps();
  await open();
  expect(lookUps).toHaveLength(0);

  await catchUps.ask(async () => answer);
  // An equal copy is not the cited object, so no look-up starts.
  await open({ ...source });
  expect(lookUps).toHaveLength(0);

  // Both look-ups start synchronously, as turns 1 and 2. Once they are answered, only turn 2 is
  // still the latest and opens the message.
  const both = [open(), open()];
  for (const answer of lookUps.splice(0)) answer(found);
  await Promise.all(both);
  expect(opened).toEqual(['m1']);

  const gone = open();
  lookUps.pop()?.(null);
  await gone;
  // A missing source leaves the panel up, so this look-up still starts. The dismissal then voids
  // it, and the count stays at 1.
  const late = open();
  catchUps.dismiss();
  lookUps.pop()?.(null);
  await late;
  expect(missing()).toBe(1);
});
