import { plainLetters } from '#common/search/plain-letters.ts';

/** A row that the search of the settings finds. */
export type SettingsEntry = {
  /** The id of the page that holds it. */
  readonly page: string;
  /** The row's `data-setting`. */
  readonly anchor: string;
  readonly label: string;
  /** Further words that find it, which nobody sees. */
  readonly keywords?: string | undefined;
};

/** Those that hold every word of the query somewhere, in the order in which they were given. */
export function findEntries(entries: readonly SettingsEntry[], query: string): SettingsEntry[] {
  const words = plainLetters(query).split(/\s+/).filter(Boolean);
  return entries.filter(({ label, keywords = '' }) => {
    const text = plainLetters(`${label} ${keywords}`);
    return words.every((word) => text.includes(word));
  });
}
