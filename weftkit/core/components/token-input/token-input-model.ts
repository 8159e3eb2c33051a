/**
 * Text in which some stretches are tokens: chips that stand for a person, a channel or anything else.
 *
 * Positions count the characters of the text, and one for each token: the caret steps over a token as
 * over a single letter. Nothing here knows of a page.
 */
import type { NewToken, Token } from '#common/texts/token.ts';
import { lineAt } from '#weftkit/core/components/token-input/text-lines.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

export type TokenInputValue = (string | Token)[];

/** What may be made a value: texts may be empty or side by side, and tokens may lack their id. */
export type Segments = readonly (string | NewToken)[];

/** How a value is written as plain text, and read back. */
export type TokenCodec = {
  format(token: NewToken): string;
  /** Keeps a text from being read as something else. `next` is the token that follows it. */
  escape?(text: string, next: NewToken | undefined): string;
  parse(text: string): Segments;
};

/** Stands for a token where a value is looked at as text. */
export const TOKEN_CHAR = '\uFFFC';

/**
 * Holds the caret's place beside each chip in the page, and is never part of a text: one that came
 * along with it would count as a letter that nobody sees.
 */
export const ANCHOR = '\u200B';

const FOREIGN_LINE_ENDS = /\r\n?|[\u2028\u2029]/g;

const MADE_ID = /^t(\d{1,15})$/;

const LINK = /\[@((?:\\.|[^\\\]])*)\]\(([A-Za-z0-9_-]+):((?:\\.|[^\\()])*)\)/sy;

const ids = pageWide('weftkit.token-ids@1', () => ({ last: 0 }));

export function isToken<Given extends NewToken>(
  segment: string | Given | undefined,
): segment is Given {
  return typeof segment === 'object' && segment !== null;
}

/** The form that all operations expect: no empty texts, none side by side, each token with its id. */
export function normalizeValue(segments: Segments): TokenInputValue {
  for (const segment of segments) if (isToken(segment)) reserve(segment.id);

  const value: TokenInputValue = [];
  const taken = new Set<string>();
  for (const segment of segments) {
    if (isToken(segment)) {
      const token = hasOwnId(segment, taken) ? segment : { ...segment, id: `t${++ids.last}` };
      taken.add(token.id);
      value.push(token);
      continue;
    }
    const text = segment.replaceAll(ANCHOR, '').replace(FOREIGN_LINE_ENDS, '\n');
    const before = value.at(-1);
    if (typeof before === 'string') value[value.length - 1] = before + text;
    else if (text) value.push(text);
  }
  return value;
}

const hasOwnId = (token: NewToken, taken: ReadonlySet<string>): token is Token =>
  token.id !== undefined && !taken.has(token.id);

/** Ids that came from elsewhere are never given again. */
function reserve(id = '') {
  const [, number] = MADE_ID.exec(id) ?? [];
  if (number) ids.last = Math.max(ids.last, Number(number));
}

const lengthOf = (segment: string | NewToken) => (isToken(segment) ? 1 : segment.length);

export const valueLength = (value: Segments) =>
  value.reduce((length, segment) => length + lengthOf(segment), 0);

/** The value as text of the same length, with `TOKEN_CHAR` for each token. */
export const offsetText = (value: Segments) =>
  value.map((segment) => (isToken(segment) ? TOKEN_CHAR : segment)).join('');

export function sliceValue(
  value: TokenInputValue,
  start: number,
  end = Number.POSITIVE_INFINITY,
): TokenInputValue {
  const slice: TokenInputValue = [];
  let offset = 0;
  for (const segment of value) {
    if (offset >= end) break;
    const length = lengthOf(segment);
    const from = Math.max(start - offset, 0);
    const to = Math.min(end - offset, length);
    if (from < to) slice.push(isToken(segment) ? segment : segment.slice(from, to));
    offset += length;
  }
  return slice;
}

export const replaceRange = (
  value: TokenInputValue,
  { start, end }: TextRange,
  content: Segments,
) => normalizeValue([...sliceValue(value, 0, start), ...content, ...sliceValue(value, end)]);

export function tokenAt(value: TokenInputValue, offset: number): Token | undefined {
  const [segment] = sliceValue(value, offset, offset + 1);
  return isToken(segment) ? segment : undefined;
}

export const tokensOf = (value: TokenInputValue): Token[] => value.filter(isToken);

export function removedTokens(before: TokenInputValue, after: TokenInputValue): Token[] {
  const left = new Set(tokensOf(after).map(({ id }) => id));
  return tokensOf(before).filter(({ id }) => !left.has(id));
}

export const sameValue = (one: TokenInputValue, other: TokenInputValue) =>
  one === other ||
  (one.length === other.length &&
    one.every((segment, index) => sameSegment(segment, other[index])));

function sameSegment(one: string | Token, other: string | Token | undefined) {
  if (!isToken(one) || !isToken(other)) return one === other;
  return (['id', 'type', 'value', 'label', 'status', 'data'] as const).every((field) =>
    Object.is(one[field], other[field]),
  );
}

/** Where a step by words leads. A token is a word of its own. */
export function wordBoundary(value: TokenInputValue, offset: number, direction: 1 | -1): number {
  const text = offsetText(value);
  let at = offset;
  const ahead = () => text.charAt(direction < 0 ? at - 1 : at);
  const skip = (character: RegExp) => {
    while (character.test(ahead())) at += direction;
  };

  if (ahead() === TOKEN_CHAR) return offset + direction;
  skip(/[^\S\n]/);
  skip(/[^\s\uFFFC]/);
  return at === offset && ahead() ? offset + direction : at;
}

/** Where a step to the end of a line leads; from there, over the line break. */
export function lineBoundary(value: TokenInputValue, offset: number, direction: 1 | -1): number {
  const text = offsetText(value);
  const { start, end } = lineAt(text, offset);
  if (direction < 0) return start === offset && start > 0 ? offset - 1 : start;
  return end === offset && end < text.length ? offset + 1 : end;
}

/** Writes each token as a link such as `[@Team](channel:c1)`. */
export const defaultCodec: TokenCodec = {
  format({ type, value, label }) {
    const shown = label.replace(/[\\[\]]/g, '\\$&');
    return `[@${shown}](${type}:${value.replace(/[\\()]/g, '\\$&')})`;
  },

  escape(text, next) {
    const escaped = text.replace(/(?<!\\)(\\*)\[@/g, '$1$1\\[@');
    return next ? escaped.replace(/(?<!\\)\\+$/, '$&$&') : escaped;
  },

  parse(text) {
    const segments: (string | NewToken)[] = [];
    let read = 0;
    for (let at = text.indexOf('[@'); at >= 0; at = text.indexOf('[@', read)) {
      let slashes = 0;
      while (at - slashes > read && text[at - slashes - 1] === '\\') slashes++;
      segments.push(text.slice(read, at - slashes), '\\'.repeat(slashes / 2));

      LINK.lastIndex = at;
      const link = slashes % 2 ? null : LINK.exec(text);
      if (link) {
        const [, label = '', type = '', value = ''] = link;
        segments.push({ type, value: unescaped(value), label: unescaped(label) });
      } else {
        segments.push('[@');
      }
      read = at + (link?.[0].length ?? 2);
    }
    segments.push(text.slice(read));
    return normalizeValue(segments);
  },
};

const unescaped = (text: string) => text.replace(/\\(.)/gs, '$1');

export const toText = (value: Segments, codec: TokenCodec = defaultCodec) =>
  value
    .map((segment, index) => {
      if (isToken(segment)) return codec.format(segment);
      const next = value[index + 1];
      return codec.escape ? codec.escape(segment, isToken(next) ? next : undefined) : segment;
    })
    .join('');

/** The value as people read it. */
export const toLabel = (value: Segments) =>
  value.map((segment) => (isToken(segment) ? segment.label : segment)).join('');

export const fromText = (text: string, codec: TokenCodec = defaultCodec) =>
  normalizeValue(codec.parse(text));
