/*
 * Checks how a message is split into command, tool and rest, with or without a called name in
 * front, and that long odd input is turned down.
 */
import { expect, test } from 'vitest';
import { isConnectorCommand, readConnectorCommand } from '#common/connector-command.ts';

const whole = { command: '/global:tool-list', tool: 'find_tool', rest: 'cordless drill' };

test.each([
  ['/global:tool-list find_tool cordless drill', whole],
  ['@Pip /global:tool-list  find_tool\ncordless drill ', whole],
  ['@The tool keeper /global:tool-list find_tool cordless drill', whole],
  ['[@Pip](bot:1) /global:tool-list find_tool cordless drill', whole],
  ['/global:tool-list find_tool [@ann](person:u1)', { ...whole, rest: '@ann' }],
  ['/global:tool-list', { ...whole, tool: '', rest: '' }],
  ['/global:Tool-list find_tool', undefined],
  ['/bot say hello', undefined],
  ['Look at /global:tool-list', undefined],
])('%j asks for %j', (text, asked) => {
  expect(readConnectorCommand(text)).toEqual(asked);
});

test('a long text that is no command is soon read', () => {
  // Nothing here measures time: a pattern that backtracks heavily would show as a test that hangs
  // or runs out of time.
  for (const odd of ['@'.repeat(50_000), '@a '.repeat(20_000), '[@'.repeat(20_000)]) {
    expect([readConnectorCommand(odd), isConnectorCommand(odd)]).toEqual([undefined, false]);
  }
});
