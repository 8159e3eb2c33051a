import { parseTokens } from '#common/texts/markdown/parse.ts';

/** Stands for an escaped pipe until the text is parsed, so that it never counts as a spoiler's bar. */
export const PIPE = '\uE000';

const ESCAPED_PIPE = /(?<!\\)((?:\\\\)*)\\\|/g;
const QUOTE = /^ {0,3}>/;
const QUOTE_THE_REST = '>>> ';
const SUBTEXT = /^-# \S/;

/** Only an escaped pipe, a line of subtext or a quote needs any work; only these can begin code. */
const SPECIAL = /\\\||^(?:-# | {0,3}>)/m;
const CODE = /`|~~~|\t| {4}/;

/** A message's text as the markdown parser takes it. */
export function discordSource(text: string): string {
  if (!SPECIAL.test(text)) return text;
  return sourceLines(text)
    .map(({ source }) => source)
    .join('\n');
}

/** Tells of which line of a message's text a line of its source was made. */
export function writtenLines(text: string): (line: number) => number {
  if (!SPECIAL.test(text)) return (line) => line;
  const lines = sourceLines(text);
  return (line) => lines[line]?.from ?? 0;
}

type SourceLine = { source: string; from: number };

function sourceLines(text: string): SourceLine[] {
  const lines = text.split('\n');
  const code = codeLines(text);
  const quote = lines.findIndex(
    (line, at) => line.startsWith(QUOTE_THE_REST) && !code.inner.has(at),
  );
  if (quote < 0) return convert(lines, code.lines);

  const rest = lines.slice(quote);
  rest[0] = rest[0]?.slice(QUOTE_THE_REST.length) ?? '';
  const quoted = convert(rest, codeLines(rest.join('\n')).lines).map(({ source, from }) => ({
    source: `> ${source}`,
    from: from + quote,
  }));
  return [...convert(lines.slice(0, quote), code.lines), ...quoted];
}

function convert(lines: string[], code: ReadonlySet<number>): SourceLine[] {
  const converted: SourceLine[] = [];
  for (const [from, line] of lines.entries()) {
    const push = (...sources: string[]) => {
      for (const source of sources) converted.push({ source, from });
    };
    if (code.has(from)) {
      push(line);
      continue;
    }
    const written = line.replace(ESCAPED_PIPE, `$1${PIPE}`);
    if (SUBTEXT.test(line)) {
      push('', written, '');
      continue;
    }
    // Without a blank line between, the parser would draw this line into the quote above.
    const above = converted.at(-1)?.source ?? '';
    if (QUOTE.test(above) && line.trim() && !QUOTE.test(line)) push('');
    push(written);
  }
  return converted;
}

/** The lines that belong to code, which is left as it is; `inner` lacks the first line of each piece. */
function codeLines(text: string) {
  const lines = new Set<number>();
  const inner = new Set<number>();
  if (!CODE.test(text)) return { lines, inner };
  const add = (first: number, end: number) => {
    for (let line = first; line < end; line++) {
      lines.add(line);
      if (line > first) inner.add(line);
    }
  };

  for (const { type, map, content, children } of parseTokens(text)) {
    if (!map) continue;
    if (type === 'fence' || type === 'code_block') add(...map);
    let line = map[0];
    let at = 0;
    for (const { meta, markup } of children ?? []) {
      const start = meta?.start;
      if (typeof start !== 'number') continue;
      line += breaksIn(content.slice(at, start));
      at = start + markup.length;
      const closing = new RegExp(`(?<!\`)${markup}(?!\`)`);
      const [code = ''] = content.slice(at).split(closing, 1);
      const end = line + breaksIn(code);
      if (end > line) add(line, end + 1);
    }
  }
  return { lines, inner };
}

const breaksIn = (text: string) => text.split('\n').length - 1;
