/** A person as members, friends, conversations and message authors show them. */
export type PersonRecord = {
  id: string;
  /** The account's name, the one written after an at sign. */
  name: string;
  display: string | null;
  /** The picture's address, or nothing. */
  avatar: string;
  status: PersonStatus;
  custom: string;
  /** When the custom status ends, in epoch milliseconds; 0 for no end. */
  customUntil: number;
};

/** The name that others read, which the person may have chosen. */
export const shownName = ({ name, display }: { name: string; display?: string | null }): string =>
  display || name;

/** The name in which the messages of deleted accounts stay. */
export const DELETED_USER = 'Deleted user';

export type PersonStatus = 'online' | 'idle' | 'dnd' | 'invisible';

/** The signed-in person, as only they see themselves. */
export type OwnRecord = PersonRecord & {
  isGuest: boolean;
  /** People who share only a public server with them may write to them and see them online. */
  dmPublic: boolean;
  /** A full account that can't be recovered yet, since it has no e-mail address. */
  needsEmail: boolean;
};

export type FriendRecord = { user: PersonRecord; online: boolean };

export type BlockedPerson = Pick<PersonRecord, 'id' | 'name' | 'display'>;
