/** What the keeper of a list is asked for, read from plain words. */
import { readOrder, withoutPlease } from '#backend/local/orders/order.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';

export type Request =
  | { kind: 'list' | 'empty' | 'stock' | 'care' }
  | { kind: 'who' | 'take' | 'return'; tool: string }
  | { kind: 'add' | 'strike'; tools: string[] };

const THE = '(?:the |an? |my |our )?';
/** "A film: Heat" */
const NAMING = /^(?:an?|another|the|this|my|our) \p{L}+:\s*/iu;

/** Nobody asks for tools in more characters than this. */
const LONGEST = 500;

/** The first that fits holds. */
const PHRASES: [RegExp, (tool: string) => Request][] = [
  [
    /\b(?:empty|clear|wipe)\b.*\blist\b|^(?:delete|remove|clear) (?:everything|all(?: of (?:it|them))?)$/i,
    () => ({ kind: 'empty' }),
  ],
  [/\b(?:take stock|stocktak|inventory)/i, () => ({ kind: 'stock' })],
  [/\b(?:look after|care|maintain|manual|guide)\b/i, () => ({ kind: 'care' })],
  [new RegExp(`\\b(?:who has|who's got|who took|where is|where's) ${THE}(.+)`, 'i'), tool('who')],
  [new RegExp(`\\b(?:put|gave) ${THE}(.+?) back$`, 'i'), tool('return')],
  [/\b(?:add|put) (.+?)(?: (?:to|on) the list)?$/i, tools('add')],
  [/\b(?:strike|remove|delete) (.+?)(?: (?:from|off) the list)?$/i, tools('strike')],
  [/\btake (.+?) off(?: the list)?$/i, tools('strike')],
  [
    new RegExp(`\\b(?:i brought|i returned|i've returned) ${THE}(.+?)(?: back)?$`, 'i'),
    tool('return'),
  ],
  [new RegExp(`^${THE}(.+?) is back\\b`, 'i'), tool('return')],
  [
    new RegExp(
      `\\bi(?:'ve| have|'ll|'m)? (?:got|have|took|taken|take|taking|borrowed|borrow) ${THE}(.+)`,
      'i',
    ),
    tool('take'),
  ],
  [
    /\b(?:list|tools|(?:what|which)\b.*\b(?:do (?:we|you|i) have|have (?:we|you) got|are there|is (?:on|in) (?:it|there)))\b/i,
    () => ({ kind: 'list' }),
  ],
];

const NEXT = /(?:[.;,]|\band\b|\bthen\b)[\s,]*(?=(?:add|strike|remove|delete)\b)/i;

/** All that one line asks for: "remove Heat and add Ran". What is said besides isn't asked of the list. */
export function readRequests(text: string): Request[] {
  const words = withoutCalls(text.slice(0, LONGEST));
  return words.split(NEXT).flatMap((part) => readRequest(withoutPlease(part)) ?? []);
}

function readRequest(words: string): Request | undefined {
  for (const [phrase, make] of PHRASES) {
    const found = phrase.exec(words);
    if (!found) continue;
    const request = make(found[1] ?? '');
    // "Sort the list" isn't done by showing it.
    const isElse = request.kind === 'list' && !SHOWS.test(readOrder(words)?.verb ?? 'show');
    return isElse ? undefined : request;
  }
}

const SHOWS = /^(?:show|list|read|tell|give|get|say|post|send|open|look|check|find|share|print)$/;

function tool(kind: 'who' | 'take' | 'return') {
  return (name: string): Request => ({ kind, tool: name });
}

function tools(kind: 'add' | 'strike') {
  return (names: string): Request => ({
    kind,
    tools: names
      .replace(NAMING, '')
      .split(/,| and /)
      .map((name) => name.replace(new RegExp(`^\\s*${THE}`, 'i'), '').trim())
      .filter(Boolean),
  });
}
