/** A bot's call for somebody's screen, as the window hears of it that is to answer. */
export type ScreenReply = {
  /** The bot's reply. */
  messageId: string;
  botId: string;
  bot: string;
  /** The person lent the bot their screen: nobody asks them for leave. */
  lent: boolean;
  /** Who asked the bot, where that's somebody else. */
  asker?: string;
  calls: ScreenCall[];
};

export type ScreenCall = {
  id: string;
  call: ScreenCallKind;
  /** JSON text. */
  input: string;
};

export type ScreenCallKind = 'read' | 'act' | 'suggest';

/** A bot that may use the person's screen until then, in epoch milliseconds. */
export type ScreenLoan = { key: string; until: number };

/** A setting that the person picked while a bot had their screen. */
export type ScreenChange = { label: string; key: string; value: unknown; previous: unknown };

/** The longest answer to a call, before the words that say it was cut. */
export const MAX_SCREEN_ANSWER = 38_000;
