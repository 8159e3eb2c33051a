import { peopleIn } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What bots are called that nobody has named. */
const NAMES =
  'Wren Moss Juno Otis Pixel Clover Nori Basil Ember Quill Sage Tally Birch Fable Maple Onyx Rook Sorrel Tansy Vesper'.split(
    ' ',
  );

const LONGEST = 20;

/**
 * A name that commands can read, as near to the wish as can be, and that nobody else in the room
 * has, bot or person: they are called by it.
 */
export function botName(tables: Tables, room: string, wish = '', except?: string): string {
  const bots = tables.bots.filter((bot) => bot.room === room && bot.id !== except && !bot.worker);
  const people = peopleIn(tables, room).flatMap((id) => tables.accounts.get(id) ?? []);
  const taken = new Set([...bots, ...people].map(({ name }) => name.toLowerCase()));
  const isFree = (name: string) => !taken.has(name.toLowerCase());
  const plain = wish
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .trim()
    .replace(/\s+/g, '-')
    .replace(/[^a-z0-9_-]/gi, '')
    .replace(/^[_-]+/, '')
    .slice(0, LONGEST)
    .replace(/[_-]+$/, '');
  const base = plain || (NAMES.find(isFree) ?? 'Bot');
  for (let count = 1; ; count++) {
    const end = count === 1 ? '' : `${count}`;
    const name = base.slice(0, LONGEST - end.length) + end;
    if (isFree(name)) return name;
  }
}
