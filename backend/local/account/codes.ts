import { randomBytes, randomInt } from 'node:crypto';
import type { Guesses } from '#backend/local/account/guesses.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

const MINUTE_MS = 60_000;
const CODE_MS = 10 * MINUTE_MS;
// Six digits are soon guessed by who may try forever.
const TRIES = 5;
const CODES_A_MINUTE = 5;

/** Codes and links that work once and not for long. A restart ends them all. */
export function createCodes(now: () => number, guesses: Guesses) {
  const mailed = new Map<string, { code: string; until: number; tries: number; made: number[] }>();
  const tickets = new Map<string, { subject: string; until: number }>();

  return {
    /** Six digits to type, for one purpose such as "verify:<person>". */
    make(purpose: string): string {
      // A new code isn't there for more guesses.
      guesses.requirePatience(purpose);
      const made = (mailed.get(purpose)?.made ?? []).filter((at) => at > now() - MINUTE_MS);
      if (made.length >= CODES_A_MINUTE) {
        throw new Refusal(429, 'RATE_LIMITED', 'Those were a lot of codes. Wait a minute.');
      }
      const code = String(randomInt(1_000_000)).padStart(6, '0');
      mailed.set(purpose, { code, until: now() + CODE_MS, tries: 0, made: [...made, now()] });
      return code;
    },

    /** Whether it is the code; that ends it. */
    use(purpose: string, code: string): boolean {
      const held = mailed.get(purpose);
      if (!held || held.until <= now() || held.tries >= TRIES) return false;
      held.tries++;
      guesses.count(purpose);
      if (held.code !== code.trim()) return false;
      guesses.forget(purpose);
      mailed.delete(purpose);
      return true;
    },

    /** A text that nobody guesses and that stands for the subject. */
    makeTicket(subject: string): string {
      const ticket = randomBytes(16).toString('hex');
      tickets.set(ticket, { subject, until: now() + CODE_MS });
      return ticket;
    },

    /** What the ticket stands for, if it begins with `kind`. */
    readTicket(kind: string, ticket: string): string | undefined {
      const held = tickets.get(ticket);
      if (!held || held.until <= now() || !held.subject.startsWith(kind)) return;
      return held.subject.slice(kind.length);
    },

    endTicket(ticket: string) {
      tickets.delete(ticket);
    },
  };
}

export type Codes = ReturnType<typeof createCodes>;
