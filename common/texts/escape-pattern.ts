/** A text that a pattern takes literally. It leaves "-" alone, which a Unicode pattern won't have escaped. */
export function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
}
