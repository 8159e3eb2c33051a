/** Sizes, times and forms of words that the client and the backend agree on. */
import { escapePattern } from '#common/texts/escape-pattern.ts';

/** How often a window tells that its person is there. */
export const HEARTBEAT_MS = 30_000;

/** The longest message, in characters. */
export const MAX_TEXT = 16_000;

/** How long a caller waits for an answer. */
export const CALL_RING_MS = 30_000;

/** How long the person who answers a call of two waits for the caller. */
export const CALLER_WAIT_MS = 15_000;

/** A call of two ends this long after the other person left. */
export const LEFT_MS = 5_000;

/** A person alone in a call leaves it after this long. */
export const CALL_IDLE_MS = 900_000;

/** How long before that they are warned, and how long the warning stays. */
export const IDLE_WARN_MS = 60_000;

/** What may be an e-mail address. */
export const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** "/bot", alone or with anything behind it. */
export const BOT_COMMAND = /^\/bot(?!\S)/i;

export const CATCH_UP_COMMAND = /^\/catch\s?up\s*$/i;

export const BRIEF_COMMAND = /^\/brief(?:\s+(?:refresh|reset|off|on))?\s*$/i;

/** The end of a name in a pattern: "@Ann" is in neither "@Anna" nor "@Ann.b", but in "Hi @Ann." */
export const NAME_END = String.raw`(?!\.?[\p{L}\p{N}_-])`;

/** Whether a text calls somebody by their account name, in any letter case. */
export function mentions(name: string, text: string): boolean {
  // The name in a reference carries a backslash where a mark would be read.
  const words = text.replaceAll('\\_', '_');
  return words.includes('@') && new RegExp(`@${escapePattern(name)}${NAME_END}`, 'iu').test(words);
}
