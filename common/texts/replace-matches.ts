/**
 * A text in pieces: what `replace` makes of each place that a global pattern finds, and the words
 * between. A place that it makes nothing of stays text.
 */
export function replaceMatches<Piece>(
  text: string,
  pattern: RegExp,
  replace: (match: RegExpExecArray) => Piece | undefined,
): (string | Piece)[] {
  const pieces: (string | Piece)[] = [];
  let last = 0;
  for (const match of text.matchAll(pattern)) {
    const piece = replace(match);
    if (!piece) continue;
    if (match.index > last) pieces.push(text.slice(last, match.index));
    pieces.push(piece);
    last = match.index + match[0].length;
  }
  if (last < text.length) pieces.push(text.slice(last));
  return pieces;
}
