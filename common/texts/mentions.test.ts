/*
 * Checks which texts call a name: first by their words alone, then with an id that tells a bot
 * from a person of the same name.
 */
import { expect, test } from 'vitest';
import { mentions } from '#common/texts/mentions.ts';

// The last row needs the name's dot escaped, or "." would match the "x".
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
  { text: '[@Rex](bot:b1), help', bot: true, person: false },
  { text: '[@rex](person:u1), hi', bot: false, person: true },
  { text: 'Hi @rex', bot: true, person: true },
  { text: '[@Rex](bot:b1), and you, @rex', bot: true, person: true },
])('"$text" is for the bot Rex: $bot, and for a person of that name: $person', (said) => {
  const called = [mentions('Rex', said.text, 'b1'), mentions('rex', said.text, 'u1')];
  expect(called).toEqual([said.bot, said.person]);
});
