import { freeSlug } from '#common/slug.ts';

const SMALL_WORDS = new Set('a an the to of for and or in on at with by from is it as'.split(' '));
const MOST_WORDS = 4;
const MOST_LETTERS = 30;

/** The key of a new ticket: "Fix the login page for Safari users" gives "fix-login-page-safari". */
export function ticketSlug(title: string, taken: Iterable<string>): string {
  const plain = title.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase();
  const words = plain.match(/[a-z\d]+/g) ?? [];
  const telling = words.filter((word) => !SMALL_WORDS.has(word)).slice(0, MOST_WORDS);
  const base = cut(telling) || cut(words) || 'ticket';
  const keys = new Set(taken);
  return freeSlug(base, (key) => keys.has(key));
}

const cut = (words: string[]) => words.join('-').slice(0, MOST_LETTERS).replace(/-+$/, '');
