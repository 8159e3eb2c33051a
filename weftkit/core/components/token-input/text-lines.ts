import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

const FIRST_RUNS_LEFT =
  /^\P{L}*(?=\p{L})[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u;

/** The line at an offset, without its line break. */
export function lineAt(text: string, offset: number): TextRange {
  const start = offset > 0 ? text.lastIndexOf('\n', offset - 1) + 1 : 0;
  const end = text.indexOf('\n', start);
  return { start, end: end < 0 ? text.length : end };
}

/** Whether the line at an offset runs from right to left: its first letter decides, as it does for the browser. */
export function runsLeft(text: string, offset: number) {
  const { start, end } = lineAt(text, offset);
  return FIRST_RUNS_LEFT.test(text.slice(start, end));
}
