import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account, BotRow } from '#backend/local/storage/rows.ts';

/** What a bot is asked, and where it answers. */
export type Asked = {
  backend: Backend;
  bot: BotRow;
  asker: Account;
  text: string;
  replyId: string;
  /** The channel, thread or conversation that the reply stands in. */
  placeId: string;
};

/** Who makes or changes something of a bot, and where. Without a reply it isn't undone with one. */
export type Maker = Pick<Asked, 'backend' | 'bot' | 'placeId'> & { replyId?: string };
