import type { Desk } from '#backend/local/bots/desk.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account, BotRow } from '#backend/local/storage/rows.ts';

/** What a bot is asked, and where it answers. */
export type Asked = {
  backend: Backend;
  bot: BotRow;
  asker: Account;
  text: string;
  replyId: string;
};

/** Something that bots can do: answers how, or nothing where it isn't asked for. */
export type Skill = (asked: Asked) => ((desk: Desk) => Promise<void>) | undefined;
