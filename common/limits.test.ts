/*
 * Tries each command pattern on texts that it must accept and on near misses that it must refuse.
 */
import { expect, test } from 'vitest';
import { BOT_COMMAND, BRIEF_COMMAND, CATCH_UP_COMMAND } from '#common/limits.ts';

test.each([
  {
    command: BOT_COMMAND,
    yes: ['/bot', '/BOT helper\nthat sorts', '/bot\n'],
    no: ['/bots', ' /bot'],
  },
  {
    command: CATCH_UP_COMMAND,
    yes: ['/catchup', '/Catch up  '],
    no: ['/catch  up', '/catchup now'],
  },
  {
    command: BRIEF_COMMAND,
    yes: ['/brief', '/brief  REFRESH ', '/brief off'],
    no: ['/briefoff', '/brief later'],
  },
])('$command knows its command', ({ command, yes, no }) => {
  // Filtering both lists together tests both sides at once: a missing "yes" or a "no" that slips
  // through makes the result differ.
  expect([...yes, ...no].filter((text) => command.test(text))).toEqual(yes);
});
