/** Sizes, times and forms of words that the client and the backend agree on. */
/** How often a window tells that its person is there. */
export const HEARTBEAT_MS = 30_000;

/** The longest message, in characters. */
export const MAX_TEXT = 16_000;

/** The longest name of a file, as most systems have it. */
export const MAX_FILE_NAME = 255;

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
