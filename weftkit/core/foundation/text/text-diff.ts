import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** The one replacement that turns `before` into `after`. What both begin with counts first. */
export function textDiff(
  before: string,
  after: string,
): { readonly range: TextRange; readonly inserted: string } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let kept = 0;
  while (kept < shorter - start && before.at(-1 - kept) === after.at(-1 - kept)) kept++;
  return {
    range: { start, end: before.length - kept },
    inserted: after.slice(start, after.length - kept),
  };
}
