import { escapePattern, NAME_END } from '#src/limits.ts';

/** Finds every "@" followed by one of the names; nothing for no names. */
export function mentionOf(names: readonly string[]): RegExp | undefined {
  if (!names.length) return;
  // "Ann Lee" is tried before "Ann".
  const longestFirst = names.toSorted((a, b) => b.length - a.length);
  return new RegExp(`@(?:${longestFirst.map(escapePattern).join('|')})${NAME_END}`, 'giu');
}
