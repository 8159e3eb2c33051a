/** The language of the message search: words, and filters such as `from:ann` or `during:today`. */
import { day, type Zone } from '#common/search/day.ts';

export type SearchQuery = {
  /** The free words. */
  text: string;
  /** Names, in lower case. */
  from: string[];
  in: string[];
  mentions: string[];
  has: SearchedPart[];
  /** Epoch milliseconds: at or after the one, and before the other. */
  after?: number;
  before?: number;
};

export type SearchedPart = 'file' | 'image' | 'link';

/** A name with blanks stands in quotes. */
const FILTER = /(^|\s)(from|in|mentions|has|before|after|during):([@#]?"[^"]+"(?=\s|$)|\S+)/gi;

const HAS = new Map<string, SearchedPart>([
  ['file', 'file'],
  ['files', 'file'],
  ['image', 'image'],
  ['images', 'image'],
  ['link', 'link'],
  ['links', 'link'],
]);

export function parseSearch(raw: string, zone: Zone = 0, now = Date.now()): SearchQuery {
  const query: SearchQuery = { text: '', from: [], in: [], mentions: [], has: [] };
  const rest = raw.replace(FILTER, (_, _blank, key: string, value: string) => {
    addFilter(query, key.toLowerCase(), bareName(value), zone, now);
    return ' ';
  });
  query.text = rest.replace(/\s+/g, ' ').trim();
  return query;
}

const bareName = (value: string) =>
  value
    .replace(/^[@#]/, '')
    .replace(/^"(.+)"$/, '$1')
    .toLowerCase();

function addFilter(query: SearchQuery, key: string, value: string, zone: Zone, now: number) {
  switch (key) {
    case 'from':
    case 'in':
    case 'mentions':
      if (value) query[key].push(value);
      return;
    case 'has': {
      const part = HAS.get(value);
      if (part) query.has.push(part);
      return;
    }
  }
  const bounds = day(value, zone, now);
  if (!bounds) return;
  // Several dates narrow the range; none widens it.
  const { before = Number.POSITIVE_INFINITY, after = Number.NEGATIVE_INFINITY } = query;
  if (key === 'before') query.before = Math.min(before, bounds.start);
  if (key === 'after') query.after = Math.max(after, bounds.end);
  if (key === 'during') {
    query.after = Math.max(after, bounds.start);
    query.before = Math.min(before, bounds.end);
  }
}
