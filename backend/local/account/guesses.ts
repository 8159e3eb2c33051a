import { Refusal } from '#backend/local/shared/refusal.ts';

const WINDOW_MS = 10 * 60_000;
const GUESSES = 20;

/** Slows down whoever guesses passwords and codes: so many in ten minutes for each account. */
export function createGuesses(now: () => number) {
  const made = new Map<string, number[]>();
  const recent = (subject: string) =>
    (made.get(subject) ?? []).filter((at) => at > now() - WINDOW_MS);

  return {
    /** Comes before it is known whether the guess is wrong: many may be made at once. */
    count(subject: string) {
      made.set(subject, [...recent(subject), now()]);
    },

    /** Refuses whoever has guessed too often. */
    requirePatience(subject: string) {
      if (recent(subject).length < GUESSES) return;
      throw new Refusal(429, 'RATE_LIMITED', 'Those were a lot of tries. Wait ten minutes.');
    },

    /** It was right. */
    forget(subject: string) {
      made.delete(subject);
    },
  };
}

export type Guesses = ReturnType<typeof createGuesses>;
