/**
 * Makes things once, though the answer that tells of them may get lost.
 *
 * A message carries a key by which the backend knows a repeated request. Servers, groups, channels,
 * posts and polls carry none: before such a thing is asked for again, its list tells whether it is
 * there already.
 */
import { z } from 'zod';
import { type Clock, systemClock } from '#realtime/clock.ts';
import { readJson } from '#realtime/read-json.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { noAnswer } from '#src/lib/backend/failures.ts';
import { keepText, readKept } from '#src/lib/lasting-texts.ts';

/** Whoever asks for the same thing later than this wants another one. */
const SAME_WISH_MS = 600_000;

type Making<Item extends { id: string }, Made> = {
  make: () => Promise<Made>;
  /** What there is of its kind, as the backend has it now. */
  list: () => Promise<readonly Item[]>;
  /** What `make` would have answered for this item; nothing when it isn't what was wanted. */
  find: (item: Item) => Made | undefined;
};

/** A wish whose answer didn't come, and what there was before its first try. */
const lostWish = z.object({ before: z.array(z.string()), at: z.number() });
type LostWish = z.output<typeof lostWish>;

/** Keeps them beyond the program's end, which may come before the answer. */
type Shelf = { read(): string | undefined; write(text: string | undefined): void };

export function createMakeOnce(clock: Clock = systemClock, shelf?: Shelf) {
  let lost: Map<string, LostWish> | undefined;

  /** Read with the first wish: the page knows of no shelf while it loads. */
  function all() {
    const kept = () => readJson(z.record(z.string(), lostWish), shelf?.read() ?? '') ?? {};
    lost ??= new Map(Object.entries(kept()));
    return lost;
  }

  const isFresh = ({ at }: LostWish) => clock.now() - at < SAME_WISH_MS;

  function note(key: string, wish: LostWish | undefined) {
    const wishes = all();
    if (wish) wishes.set(key, wish);
    else wishes.delete(key);
    for (const [other, held] of wishes) if (!isFresh(held)) wishes.delete(other);
    shelf?.write(wishes.size ? JSON.stringify(Object.fromEntries(wishes)) : undefined);
  }

  /** @param wish what is wanted, word by word: the same again is another try of it */
  return async function makeOnce<Item extends { id: string }, Made>(
    wish: readonly unknown[],
    { make, list, find }: Making<Item, Made>,
  ): Promise<Made> {
    const key = stableKey(wish) ?? '';
    const there = await list();
    const known = all().get(key);
    const earlier = known && isFresh(known) ? known : undefined;

    if (earlier) {
      for (const item of there) {
        const made = earlier.before.includes(item.id) ? undefined : find(item);
        if (made === undefined) continue;
        note(key, undefined);
        return made;
      }
    }

    const before = earlier?.before ?? there.map(({ id }) => id);
    note(key, { before, at: clock.now() });
    try {
      const made = await make();
      note(key, undefined);
      return made;
    } catch (error) {
      // Refused now, but the try before it may still show up.
      if (!noAnswer(error)) note(key, earlier);
      throw error;
    }
  };
}

const SHELF = 'wishes';

/** The page's own. */
export const makeOnce = createMakeOnce(systemClock, {
  read: () => readKept(SHELF),
  write: (text) => keepText(SHELF, text),
});
