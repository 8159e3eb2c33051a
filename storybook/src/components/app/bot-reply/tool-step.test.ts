/*
 * Checks the words that steps and screen calls turn into, without a browser: each label is
 * rendered to static markup and compared as text. The tables pair an input with the words expected
 * of it, and lean on odd input, since bots choose the names and arguments.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import {
  screenHint,
  type ToolStep,
  toScreenStep,
  toStep,
} from '#storybook/src/components/app/bot-reply/tool-step.tsx';

/**
 * Takes labels that are strings as well as elements. Tags go but entities stay, which is why one
 * row below expects “&amp;”.
 */
const words = ({ label }: ToolStep) =>
  renderToStaticMarkup(label)
    .replace(/<[^>]*>/g, '')
    .trim();

type Status = Extract<ReplyPart, { type: 'step' }>['status'];

// 'toString' must not find what every object inherits, and signs like “$&” must come through as
// typed.
test.each<[tool: string, arg: string, status: Status, label: string]>([
  ['exec', 'make check\nmake all', 'running', 'Running make check'],
  ['exec', 'make check', 'stopped', 'Running make check'],
  ['web_search', '', 'done', 'Used web search'],
  ['toString', '', 'done', 'Used toString'],
  ['app_do', 'channels.create #launch', 'done', 'Made #launch'],
  ['app_do', 'channels.create #$$$&', 'done', 'Made #$$$&amp;'],
  ['app_do', 'channels.create #', 'done', 'Made a channel'],
  ['app_do', 'channels.create', 'running', 'Making a channel'],
  ['app_do', 'threads.archiveAll x', 'done', 'Archive all (threads)'],
  ['app_do', '', 'done', 'Used app do'],
])('%s "%s" (%s) reads "%s"', (tool, arg, status, label) => {
  expect(words(toStep({ type: 'step', tool, arg, status }))).toBe(label);
});

test('what a bot did in the app begins its output', () => {
  const step = { type: 'step', tool: 'app_do', arg: 'dms.open x', status: 'done' } as const;
  expect(toStep({ ...step, output: 'ok' }).output).toBe('app_do dms.open x\nok');
});

// A repeated ref counts once, a missing one is dropped, a null gives way to the text, and 100
// letters are cut to 80.
test.each([
  ['act', '{"steps":[{"ref":"c4"},{"ref":"c4"},{},{"ref":"c9"}]}', 'c4, c9'],
  ['suggest', '{"note":"Shorter"}', 'Shorter'],
  ['read', '{"within":null,"text":"Save"}', 'Save'],
  ['read', '{"within":{"a":1}}', ''],
  ['read', 'null', ''],
  ['act', 'no JSON', ''],
  ['suggest', JSON.stringify({ note: 'x'.repeat(100) }), 'x'.repeat(80)],
] as const)('the hint of "%s" with %s is "%s"', (call, input, hint) => {
  expect(screenHint({ call, input })).toBe(hint);
  // An answered call still counts as going on, so its words come in the working form, with the
  // hint behind them.
  const part = { type: 'screen_call', id: 'x', call, input, status: 'answered' } as const;
  expect(words(toScreenStep(part))).toContain(hint);
});
