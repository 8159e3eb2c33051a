/**
 * Makes things once, though the answer that tells of them may get lost.
 *
 * A message carries a key by which the backend knows a repeated request. Servers, groups, channels,
 * posts and polls carry none: before such a thing is asked for again, its list tells whether it is
 * there already.
 */
import { type Clock, systemClock } from '#realtime/clock.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { noAnswer } from '#src/lib/backend/failures.ts';

/** Whoever asks for the same thing later than this wants another one. */
const SAME_WISH_MS = 600_000;

type Making<Item extends { id: string }, Made> = {
  make: () => Promise<Made>;
  /** What there is of its kind, as the backend has it now. */
  list: () => Promise<readonly Item[]>;
  /** What `make` would have answered for this item; nothing when it isn't what was wanted. */
  find: (item: Item) => Made | undefined;
};

export function createMakeOnce(clock: Clock = systemClock) {
  /** A wish whose answer got lost, and what there was before its first try. */
  const lost = new Map<string, { before: ReadonlySet<string>; at: number }>();

  /** @param wish what is wanted, word by word: the same again is another try of it */
  return async function makeOnce<Item extends { id: string }, Made>(
    wish: readonly unknown[],
    { make, list, find }: Making<Item, Made>,
  ): Promise<Made> {
    const key = stableKey(wish) ?? '';
    const there = await list();
    const known = lost.get(key);
    const earlier = known && clock.now() - known.at < SAME_WISH_MS ? known : undefined;

    if (earlier) {
      for (const item of there) {
        const made = earlier.before.has(item.id) ? undefined : find(item);
        if (made === undefined) continue;
        lost.delete(key);
        return made;
      }
    }

    try {
      const made = await make();
      lost.delete(key);
      return made;
    } catch (error) {
      const before = earlier?.before ?? new Set(there.map(({ id }) => id));
      if (noAnswer(error)) lost.set(key, { before, at: clock.now() });
      // Refused now, but the try before it may still show up.
      else if (!earlier) lost.delete(key);
      throw error;
    }
  };
}

/** The page's own. */
export const makeOnce = createMakeOnce();
