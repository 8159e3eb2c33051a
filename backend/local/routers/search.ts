/*
 * Answers a search within one room. The query is parsed into words and filters, `matcher` turns
 * these into one test for a row, and that test runs over the messages of each place in the room
 * that the searcher has. Nothing is indexed: each request reads the rows anew, sorts what fits and
 * cuts one page out of it.
 */
import { searchHit } from '#backend/local/messages/found-messages.ts';
import { textOf } from '#backend/local/messages/message-records.ts';
import { isInRoom, type Place, placesOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { hasAllWords } from '#common/search/has-all-words.ts';
import { parseSearch, type SearchedPart, type SearchQuery } from '#common/search/parse-search.ts';
import { plainLetters } from '#common/search/plain-letters.ts';
import { mentions } from '#common/texts/mentions.ts';
import { parseReferences } from '#common/texts/references.ts';

const PAGE = 25;

export const search: Router<'search'> = {
  messages({ room, query, page, tz }, call) {
    const { me, tables, now } = call;
    // Null tells somebody outside the room apart from a member whose search finds nothing.
    if (!isInRoom(tables, me._id, room)) return null;
    const fits = matcher(tables, parseSearch(query, tz, now()));
    // Going through the searcher's own places is what keeps messages from channels closed to them
    // out of both the hits and the total.
    const found = placesOf(tables, me._id)
      .filter((place) => place.room === room)
      .flatMap((place) => tables.messages.in(place.id).filter((row) => fits(row, place)))
      .sort((a, b) => b.created_at - a.created_at);
    return {
      total: found.length,
      page,
      pages: Math.ceil(found.length / PAGE),
      hits: found.slice(page * PAGE, (page + 1) * PAGE).map((row) => searchHit(call, row)),
    };
  },
};

/** Several names of one filter widen the search, several filters narrow it. */
function matcher(tables: Tables, query: SearchQuery) {
  const { text, after = 0, before = Number.POSITIVE_INFINITY } = query;
  // No `from:` leaves this undefined and lets every author through; a name that nobody bears gives
  // an empty set, which lets none through.
  const authors = query.from.length ? idsOf(tables, query.from) : undefined;
  const called = idsOf(tables, query.mentions);
  const names = tables.accounts.filter(({ _id }) => called.has(_id)).map(({ name }) => name);

  // `after` is inclusive and `before` exclusive, so a message at midnight belongs to one day only.
  return (row: MessageRow, { channel }: Place): boolean =>
    !row.removed_at &&
    (row.kind === 'text' || row.kind === 'bot') &&
    row.created_at >= after &&
    row.created_at < before &&
    (!authors || authors.has(row.author_id)) &&
    (!query.in.length || isAmong(query.in, channel?.name)) &&
    (!query.mentions.length || names.some((name) => mentions(name, row.text))) &&
    query.has.every((part) => HAS[part](row)) &&
    says(wordsOf(row), text);
}

/**
 * The run up to the next blank belongs to the sign, which keeps flags and joined emoji whole.
 */
const EMOJI = /[\p{Extended_Pictographic}\p{Regional_Indicator}]\S*/gu;

/** Emoji aren't words: they are sought as they stand, and so are marks where nothing else is typed. */
const signsOf = (text: string): string[] =>
  (/[\p{L}\p{N}]/u.test(text) ? text.match(EMOJI) : text.match(/\S+/g)) ?? [];

/**
 * For `zebra 🦓` the word goes through `hasAllWords` and the emoji must occur as typed. A text of
 * filters alone leaves no signs to seek.
 */
const says = (words: string, text: string) =>
  hasAllWords(words, text) && signsOf(text).every((sign) => words.includes(sign));

const isAmong = (names: string[], name: string | null | undefined) =>
  !!name && names.some((each) => plainLetters(each) === plainLetters(name));

/** People and bots go by either of their names. */
function idsOf({ accounts, bots }: Tables, names: string[]): Set<string> {
  const isSought = (name: string | null) => isAmong(names, name);
  return new Set([
    ...accounts
      .filter(({ name, display }) => isSought(name) || isSought(display))
      .map((a) => a._id),
    ...bots.filter(({ name }) => isSought(name)).map(({ id }) => id),
  ]);
}

/**
 * A new searched part doesn't compile until it has its test here. `link` looks at the readable
 * text, so an address behind a label doesn't count.
 */
const HAS: Record<SearchedPart, (row: MessageRow) => boolean> = {
  file: ({ files }) => files.length > 0,
  image: ({ files }) => files.some(({ type }) => type.startsWith('image/')),
  link: (row) => /https?:\/\/\S/i.test(wordsOf(row)),
};

/** What people read of a message: of a reference its name, and not what it leads to. */
const wordsOf = (row: MessageRow): string =>
  parseReferences([textOf(row), row.forwarded?.text ?? '', ...(row.poll?.answers ?? [])].join('\n'))
    .map((piece) => (typeof piece === 'string' ? piece : piece.label))
    .join('');
