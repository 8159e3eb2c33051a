import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

const PIECE = 512;

/** The one replacement that turns `before` into `after`. What both begin with counts first. */
export function textDiff(
  before: string,
  after: string,
): { readonly range: TextRange; readonly inserted: string } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  // The browser compares long pieces much faster than single letters.
  while (
    start < shorter &&
    before.slice(start, start + PIECE) === after.slice(start, start + PIECE)
  ) {
    start += PIECE;
  }
  start = Math.min(start, shorter);
  while (start < shorter && before[start] === after[start]) start++;

  const most = shorter - start;
  const piece = (text: string, kept: number) =>
    text.slice(text.length - kept - PIECE, text.length - kept);
  let kept = 0;
  while (kept + PIECE <= most && piece(before, kept) === piece(after, kept)) kept += PIECE;
  while (kept < most && before.at(-1 - kept) === after.at(-1 - kept)) kept++;
  return {
    range: { start, end: before.length - kept },
    inserted: after.slice(start, after.length - kept),
  };
}
