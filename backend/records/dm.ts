import type { MarkRecord } from '#backend/records/mark.ts';
import type { PersonRecord } from '#backend/records/person.ts';

/** A conversation as one of its people sees it. */
export type DmRecord = {
  id: string;
  /** The other side; for a group a record that has the group's name. */
  user: PersonRecord;
  group?: {
    members: PersonRecord[];
    /** Empty for one that is called after its people. */
    name: string;
  };
  /** Stands on a conversation with a bot. */
  bot?: true;
  with?: { id: string; name: string; face?: string };
  archived: boolean;
  mark: MarkRecord | null;
};
