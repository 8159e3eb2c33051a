import { expect, test } from 'vitest';
import { BOT_COMMAND, BRIEF_COMMAND, CATCH_UP_COMMAND, mentions } from '#common/limits.ts';

test.each([
  { name: 'Ann', text: 'Hi @ann, you there?', called: true },
  { name: 'Ann', text: 'That was @Ann.', called: true },
  { name: 'Ann', text: 'That was @Anna', called: false },
  { name: 'Ann', text: 'That was @Ann-Marie', called: false },
  { name: 'Ann', text: 'That was @ann.smith', called: false },
  { name: 'Ann', text: 'That was @Anné', called: false },
  { name: 'Ann', text: 'That was Ann', called: false },
  { name: 'a.b-c', text: '@a.b-c', called: true },
  { name: '_ann_', text: 'Hi [@\\_ann\\_](person:u1)', called: true },
  { name: 'a.b-c', text: '@axb-c', called: false },
])('"$text" mentions $name: $called', ({ name, text, called }) => {
  expect(mentions(name, text)).toBe(called);
});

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
  expect([...yes, ...no].filter((text) => command.test(text))).toEqual(yes);
});
