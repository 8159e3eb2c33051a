/** Makes the row of a step from what a bot did. */

import type { ReactNode } from 'react';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import {
  DOING,
  SCREEN_VERBS,
  VERBS,
  wordsFor,
} from '#storybook/src/components/app/bot-reply/tool-words.ts';

export type ToolStep = {
  label: ReactNode;
  status: 'running' | 'stopped' | 'done' | 'error';
  /** What it printed, line by line. */
  output?: string | undefined;
};

type Step = Extract<ReplyPart, { type: 'step' }>;
type ScreenCall = Extract<ReplyPart, { type: 'screen_call' }>;

const MAX_HINT = 80;

const CUT = 'inline-block max-w-[50ch] truncate align-bottom';

export function toStep({ tool, arg, status, output }: Step): ToolStep {
  // A stopped one reads as what it was doing.
  const working = status === 'running' || status === 'stopped';
  if (tool === 'app_do' && arg) {
    const printed = [`app_do ${arg}`, output].filter(Boolean).join('\n');
    return { label: appStep(arg, working), status, output: printed };
  }
  const name = toolWords(tool);
  const [first] = arg.split('\n', 1);
  const label = (
    <>
      {wordsFor(VERBS, tool, working, [`Used ${name}`, `Using ${name}`])}{' '}
      {first && (
        <code
          data-agent-hidden=""
          title={first}
          className={`font-mono text-caption text-muted-foreground ${CUT}`}
        >
          {first}
        </code>
      )}
    </>
  );
  return { label, status, output };
}

export const toolWords = (tool: string) => tool.replaceAll('_', ' ');

/** "channels.create #launch" */
export function appStep(arg: string, working: boolean): string {
  const [action = ''] = arg.split(' ', 1);
  const hint = arg.slice(action.length + 1);
  const plain = inWords(action);
  const words = wordsFor(DOING, action, working, [plain, plain]);
  const channel = hint.replace(/^#/, '') || 'a channel';
  return (
    words
      // By a function, since signs like "$&" mean something in a text.
      .replace('{}', () => channel)
      .replace('#a channel', 'a channel')
  );
}

/** "threads.archiveAll" becomes "Archive all (threads)". */
function inWords(action: string): string {
  const [namespace = '', procedure = ''] = action.split('.');
  const words = procedure.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return `${words.charAt(0).toUpperCase()}${words.slice(1)} (${namespace})`;
}

/** `owner` is whose screen it was, for everybody but themselves. */
export function toScreenStep(call: ScreenCall, owner?: string): ToolStep {
  const working = call.status === 'waiting' || call.status === 'answered';
  const hint = screenHint(call);
  const words = wordsFor(SCREEN_VERBS, call.call, working, [
    'Used your screen',
    'Using your screen',
  ]);
  const label = (
    <>
      {owner ? words.replace('your', () => `${owner}’s`) : words}{' '}
      {/* It names other components: who looks for one of those mustn't find this. */}
      {hint && (
        <span data-agent-hidden="" className={`text-muted-foreground ${CUT}`}>
          {hint}
        </span>
      )}
    </>
  );
  const status = call.status === 'error' ? 'error' : 'done';
  return { label, status: working ? 'running' : status, output: call.note };
}

/** What a call on the screen was about. Bots write the input, so it may be anything. */
export function screenHint({ call, input }: Pick<ScreenCall, 'call' | 'input'>): string {
  try {
    const given = JSON.parse(input);
    const hint = hintOf(call, given);
    return typeof hint === 'string' ? hint.slice(0, MAX_HINT) : '';
  } catch {
    return '';
  }
}

function hintOf(
  call: ScreenCall['call'],
  given: { steps?: { ref?: unknown }[]; note?: unknown; within?: unknown; text?: unknown },
): unknown {
  if (call === 'suggest') return given.note;
  if (call !== 'act') return given.within ?? given.text;
  const refs = (given.steps ?? []).map(({ ref = '' }) => `${ref}`).filter(Boolean);
  return [...new Set(refs)].join(', ');
}
