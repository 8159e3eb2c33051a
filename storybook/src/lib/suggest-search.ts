/** What the search field offers for what has been typed. */
import { plainLetters } from '#common/search/plain-letters.ts';

export type SearchSuggestion = { value: string; label: string; hint?: string };

export const SEARCH_OPTIONS: SearchSuggestion[] = [
  { value: 'from:', label: 'from:', hint: 'user' },
  { value: 'mentions:', label: 'mentions:', hint: 'user' },
  { value: 'has:', label: 'has:', hint: 'link, file or image' },
  { value: 'in:', label: 'in:', hint: 'channel' },
  { value: 'before:', label: 'before:', hint: 'date' },
  { value: 'after:', label: 'after:', hint: 'date' },
  { value: 'during:', label: 'during:', hint: 'date' },
];

const MAX_SUGGESTIONS = 8;
const WEEK_MS = 604_800_000;

const FILTER = /^(from|mentions|in|has|before|after|during):([@#]?)("?)(.*?)"?$/i;

/** The word that is being typed; in quotes it may hold blanks. */
export const lastWord = (text: string) =>
  /(?:^|\s)([a-z]+:[@#]?"[^"]*"?|\S*)$/i.exec(text)?.[1] ?? '';

type Names = { people: readonly string[]; channels: readonly string[] };

export function suggest(text: string, word: string, names: Names, now = Date.now()) {
  const [, key = '', , , typed = ''] = FILTER.exec(word) ?? [];
  if (!key) return { heading: 'Search options', items: optionsFor(text, word.toLowerCase()) };

  const filter = key.toLowerCase();
  const part = plainLetters(typed);
  const { heading, candidates } = valuesOf(filter, names, now);
  const items = candidates
    .filter(({ label }) => {
      const name = plainLetters(label);
      return name.startsWith(part) && name !== part;
    })
    .slice(0, MAX_SUGGESTIONS)
    .map((candidate) => ({ ...candidate, value: `${filter}:${quoted(candidate.label)}` }));
  return { heading, items };
}

function optionsFor(text: string, word: string): SearchSuggestion[] {
  if (text && !word) return [];
  return SEARCH_OPTIONS.filter(({ value }) => value.startsWith(word) && value !== word);
}

/** Without quotes, only the first word of a name would count; quotes of its own would end it too early. */
const quoted = (name: string) => (/\s/.test(name) ? `"${name.replaceAll('"', '”')}"` : name);

type Candidate = Omit<SearchSuggestion, 'value'>;

function valuesOf(key: string, { people, channels }: Names, now: number) {
  // Several people may go by one name, which finds them all.
  const named = (heading: string, labels: readonly string[]) => ({
    heading,
    candidates: [...new Set(labels)].map((label): Candidate => ({ label })),
  });
  switch (key) {
    case 'from':
      return named('From user', people);
    case 'mentions':
      return named('Mentions user', people);
    case 'in':
      return named('In channel', channels);
    case 'has':
      return named('Message contains', ['link', 'file', 'image']);
  }
  const weekAgo: Candidate = { label: localDate(now - WEEK_MS), hint: 'or any YYYY-MM-DD' };
  const dates = named(key === 'before' ? 'Before' : key === 'after' ? 'After' : 'During', [
    'today',
    'yesterday',
  ]);
  return { ...dates, candidates: [...dates.candidates, weekAgo] };
}

function localDate(at: number): string {
  const date = new Date(at);
  const two = (part: number) => String(part).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

/** Puts what was picked in place of the word being typed. */
export function complete(text: string, word: string, value: string): string {
  const start = text.slice(0, text.length - word.length);
  return `${start}${value}${value.endsWith(':') ? '' : ' '}`;
}
