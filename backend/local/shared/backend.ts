import type { Codes } from '#backend/local/account/codes.ts';
import type { Guesses } from '#backend/local/account/guesses.ts';
import type { Clock } from '#backend/local/clock/clock.ts';
import type { Repositories } from '#backend/local/github/repositories.ts';
import type { Hub } from '#backend/local/lines/hub.ts';
import type { Lines } from '#backend/local/lines/open-lines.ts';
import type { TypingList } from '#backend/local/messages/typing-list.ts';
import type { ModelService } from '#backend/local/minds/service.ts';
import type { PresenceList } from '#backend/local/people/presence-list.ts';
import type { Events } from '#backend/local/shared/events.ts';
import type { FileStore } from '#backend/local/storage/file-store.ts';
import type { Records } from '#backend/local/storage/records.ts';
import type { Account, BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Safe } from '#backend/local/storage/safe.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What every part of the backend works with. */
export type Backend = {
  tables: Tables;
  records: Records;
  files: FileStore;
  repositories: Repositories;
  safe: Safe;
  hub: Hub;
  events: Events;
  lines: Lines;
  codes: Codes;
  guesses: Guesses;
  presence: PresenceList;
  typing: TypingList;
  /** What a person hasn't read in a place and calls them, oldest first. */
  unreadCalls: (personId: string, placeId: string) => MessageRow[];
  now: () => number;
  clock: Clock;
  /** Where browsers on this machine reach it. */
  address: () => string;
  /** Where the models that bots think with are asked. */
  modelService: ModelService;
  /** What connectors reach on this machine besides the backend: nothing but in tests. */
  testServices: readonly string[];
  /** Bots stop once the credits of whoever pays are used up. They go on while this is a beta. */
  pausesBots: boolean;
  /** Stands for the mail that a real service would send. */
  mail: (address: string, text: string) => void;
  /**
   * Does what a procedure does, with this person's rights: for whoever acts on somebody's word, as a
   * bot whose step was approved. Open once all features have started. The server's log names a `bot`
   * that does it; whether the bot may is for the caller to ask.
   */
  run: (me: Account, name: string, input: unknown, bot?: BotRow) => unknown;
};

/** The same on behalf of a signed-in person. */
export type Call = Backend & { me: Account; bot?: BotRow };
