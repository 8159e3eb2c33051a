/** How well a place fits what was typed to find it. */
import { plainLetters } from '#common/search/plain-letters.ts';

/** A first character that narrows the list to one kind. */
const PREFIXES = {
  '#': 'text',
  '!': 'voice',
  '@': 'people',
  '*': 'servers',
  '>': 'actions',
} as const;

export type PlaceKind = (typeof PREFIXES)[keyof typeof PREFIXES];

export const kindOf = (search: string): PlaceKind | undefined =>
  PREFIXES[search.charAt(0) as keyof typeof PREFIXES];

/** From 1 for the very name to 0 for nothing alike. The first of the keywords is the name. */
export function rank(search: string, keywords: readonly string[]): number {
  const text = plainLetters((kindOf(search) ? search.slice(1) : search).trim());
  if (!text) return 1;
  const [name = '', ...others] = keywords.map(plainLetters);
  if (name === text) return 1;
  if (name.startsWith(text)) return 0.9;
  if (name.split(/[\s._-]+/).some((word) => word.startsWith(text))) return 0.8;
  if (name.includes(text)) return 0.6;
  if (others.some((word) => word.includes(text))) return 0.3;
  return holdsInOrder(name, text) ? 0.1 : 0;
}

function holdsInOrder(name: string, text: string): boolean {
  let from = 0;
  for (const letter of text) {
    const at = name.indexOf(letter, from);
    if (at < 0) return false;
    from = at + letter.length;
  }
  return true;
}

/** Best first; rows that fit alike keep their order, and without a search all do. */
export function ranked<Row>(
  rows: readonly Row[],
  search: string,
  keywordsOf: (row: Row) => readonly string[],
): readonly Row[] {
  if (!search) return rows;
  return rows
    .map((row) => ({ row, score: rank(search, keywordsOf(row)) }))
    .toSorted((a, b) => b.score - a.score)
    .map(({ row }) => row);
}

export const unreadFirst = <Row extends { unread: boolean }>(rows: readonly Row[]) => [
  ...rows.filter(({ unread }) => unread),
  ...rows.filter(({ unread }) => !unread),
];
