import type { ReactNode } from 'react';
import { escapePattern } from '#common/texts/escape-pattern.ts';
import { replaceMatches } from '#common/texts/replace-matches.ts';

/** The text with every word marked that begins with one of those sought. */
export function highlight(text: string, sought: readonly string[]): ReactNode {
  if (!sought.length) return text;
  const starts = sought.map(escapePattern).join('|');
  const words = new RegExp(`(?<![\\p{L}\\p{N}])(?:${starts})[\\p{L}\\p{N}]*`, 'giu');
  return replaceMatches<ReactNode>(text, words, ({ 0: word, index }) => (
    <mark key={index} className="rounded-xs bg-primary-soft text-inherit">
      {word}
    </mark>
  ));
}
