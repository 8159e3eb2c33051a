/** Finds the trigger that a person is typing behind, and remembers those that they turned down. */
import type {
  TriggerBoundary,
  TriggerMatch,
  TriggerRule,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** A trigger that was closed with Escape: it stays closed for as long as it stands there. */
export type DismissedRange = TextRange & { readonly trigger: string };

const MAX_LENGTH = 50;
const WORD = /[\p{L}\p{N}\p{M}_.-]/u;

/** Input methods type these in full width. Each stands for one character, so no offset moves. */
const FULL_WIDTH: Readonly<Record<string, string>> = {
  '＠': '@',
  '＃': '#',
  '／': '/',
  '＋': '+',
  '：': ':',
  '［': '[',
};

/** What may stand right before a trigger, besides a blank; the last one is a token. */
const OPENERS = '([{"\'\uFFFC';

const flagless = new WeakMap<RegExp, RegExp>();

/** A pattern that remembers where it was would answer every other time. */
function stateless(pattern: RegExp) {
  if (!pattern.global && !pattern.sticky) return pattern;
  const known =
    flagless.get(pattern) ?? new RegExp(pattern.source, pattern.flags.replace(/[gy]/g, ''));
  flagless.set(pattern, known);
  return known;
}

const patternOf = ({ pattern = WORD }: TriggerRule) => stateless(pattern);

const fold = (text: string) => text.replace(/[＠＃／＋：［]/g, (wide) => FULL_WIDTH[wide] ?? wide);

export function isValidQuery(query: string, rule: TriggerRule): boolean {
  const { maxLength = MAX_LENGTH, spaces = false } = rule;
  if (query.length > maxLength || /^\s|[\n\r]/.test(query)) return false;
  const pattern = patternOf(rule);
  let words = 1;
  let before = '';
  for (const character of query) {
    if (character === ' ') {
      if (!spaces || before === ' ') return false;
      words++;
    } else if (!pattern.test(character)) {
      return false;
    }
    before = character;
  }
  if (before === ' ') words--;
  return typeof spaces !== 'number' || words <= spaces;
}

/** Whether a trigger counts at an index of a text that begins at `offset`. */
export function isAtBoundary(
  text: string,
  index: number,
  offset: number,
  boundary: TriggerBoundary = 'word',
): boolean {
  if (boundary === 'anywhere' || offset + index === 0) return true;
  if (boundary === 'start' || index === 0) return false;
  const before = text.charAt(index - 1);
  if (boundary === 'line') return before === '\n';
  return /\s/.test(before) || OPENERS.includes(before);
}

/** How much of the text before the caret has to be read. */
export const lookBehind = (rules: readonly TriggerRule[]) =>
  Math.max(0, ...rules.map(({ maxLength = MAX_LENGTH, char }) => maxLength + char.length)) + 1;

/** Finds the trigger nearest to the caret. `offset` is where the text begins. */
export function findTriggerMatch(
  text: string,
  offset: number,
  rules: readonly TriggerRule[],
): { readonly rule: number; readonly match: TriggerMatch } | undefined {
  const folded = fold(text);
  const first = Math.max(0, text.length - lookBehind(rules));
  for (let index = text.length - 1; index >= first; index--) {
    const rule = rules.findIndex(
      (candidate) =>
        candidate.char !== '' &&
        folded.startsWith(candidate.char, index) &&
        isValidQuery(folded.slice(index + candidate.char.length), candidate) &&
        isAtBoundary(folded, index, offset, candidate.boundary),
    );
    const found = rules[rule];
    if (found) {
      const query = text.slice(index + found.char.length);
      const range = { start: offset + index, end: offset + text.length };
      return { rule, match: { trigger: found.char, ...range, query } };
    }
    const character = folded.charAt(index);
    if (!rules.some((candidate) => mayHold(character, candidate))) return undefined;
  }
  return undefined;
}

/** Half of a letter that takes two places can't be judged, so the search goes on. */
const mayHold = (character: string, rule: TriggerRule) =>
  rule.char.includes(character) ||
  (character === ' ' && !!rule.spaces) ||
  /[\uD800-\uDFFF]/.test(character) ||
  patternOf(rule).test(character);

/** Moves a dismissed trigger along with an edit; nothing once the edit touches the trigger itself. */
export function mapDismissed(
  range: DismissedRange,
  edited: TextRange,
  inserted: number,
): DismissedRange | undefined {
  const { trigger, start, end } = range;
  const delta = inserted - (edited.end - edited.start);
  const triggerEnd = start + trigger.length;
  if (edited.end <= start) return { trigger, start: start + delta, end: end + delta };
  if (edited.start < triggerEnd) return undefined;
  return edited.start <= end ? { trigger, start, end: Math.max(triggerEnd, end + delta) } : range;
}
