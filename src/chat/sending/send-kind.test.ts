/*
 * Checks which way `sendKind` picks for a text and its number of files.
 */
import { expect, test } from 'vitest';
import { sendKind } from '#src/chat/sending/send-kind.ts';

// Near misses such as `/bottle`, or `/catch  up` with two spaces, fall through to `message`. A
// single file makes even `/bot see this` one.
test.each([
  ['hello', 0, 'plain'],
  ['and/or', 0, 'plain'],
  ['/github:issues open', 0, 'plain'],
  [' /github:issues', 0, 'plain'],
  ['/Github:issues open', 0, 'message'],
  ['/catchup', 0, 'catch-up'],
  ['/CATCH UP ', 0, 'catch-up'],
  ['/catch  up', 0, 'message'],
  ['/catchup please', 0, 'message'],
  ['/brief refresh', 0, 'brief'],
  ['/brief everything', 0, 'message'],
  ['/bot', 0, 'bot'],
  ['/Bot water my plants', 0, 'bot'],
  ['/bottle', 0, 'message'],
  ['/bot see this', 1, 'message'],
  ['hello', 1, 'message'],
])('"%s" with %i files goes out as %s', (text, files, kind) => {
  expect(sendKind(text, files)).toBe(kind);
});
