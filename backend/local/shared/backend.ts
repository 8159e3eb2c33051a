import type { Codes } from '#backend/local/account/codes.ts';
import type { Guesses } from '#backend/local/account/guesses.ts';
import type { Hub } from '#backend/local/lines/hub.ts';
import type { Lines } from '#backend/local/lines/open-lines.ts';
import type { TypingList } from '#backend/local/messages/typing-list.ts';
import type { PresenceList } from '#backend/local/people/presence-list.ts';
import type { Pip } from '#backend/local/pip/pip.ts';
import type { FileStore } from '#backend/local/storage/file-store.ts';
import type { Records, Tables } from '#backend/local/storage/records.ts';
import type { Account } from '#backend/local/storage/rows.ts';

/** What every part of the backend works with. */
export type Backend = {
  tables: Tables;
  records: Records;
  files: FileStore;
  hub: Hub;
  lines: Lines;
  codes: Codes;
  guesses: Guesses;
  presence: PresenceList;
  typing: TypingList;
  pip: Pip;
  now: () => number;
  /** Stands for the mail that a real service would send. */
  mail: (address: string, text: string) => void;
};

/** The same on behalf of a signed-in person. */
export type Call = Backend & { me: Account };
