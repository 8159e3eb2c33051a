import type { PermissionName } from '#backend/permission-names/index.ts';
import type { RoomBot } from '#backend/records/bot.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { MarkRecord } from '#backend/records/mark.ts';
import type { LinkPreview, MessageFile, MessageKind } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { MemberRecord, ServerRecord } from '#backend/records/server.ts';

/** What the backend keeps. What a person gets to see is made from it for each of them anew. */

export type Account = Omit<PersonRecord, 'id'> & {
  _id: string;
  /** The id that signing in knows; everything else goes by `_id`. */
  auth_id: string;
  /** Under the top-level domain "invalid" for a guest, who has none. */
  email: string;
  email_verified: boolean;
  guest: boolean;
  /** Salted and hashed; nobody signs in to an account without one. */
  password: string | null;
  dm_public: boolean;
  /** Lives on this machine alone and counts as being about, day and night. */
  resident: boolean;
};

/** Kept under the hash of the bearer token. */
export type Session = { person_id: string; created_at: number };

export type Member = Pick<MemberRecord, 'role' | 'roles' | 'timeout' | 'joined'> & {
  person_id: string;
};

/** A subject is "user:<person>" or "server:<server>#<role>". */
export type Grant = { permission: PermissionName; subject: string };

export type ServerRow = ServerRecord & {
  rules: string;
  members: Member[];
  grants: Grant[];
  /** Every new account becomes a member. */
  for_everybody: boolean;
};

export type ChannelRow = ChannelRecord & {
  /** Where it stands among the channels of its server. */
  position: number;
};

/** A thread starts at a message of a channel or conversation; a forum's posts are threads too. */
export type Thread = {
  _id: string;
  parent_id: string;
  starter_id: string;
  created_at: number;
  name: string;
  tags: string[];
  archived: boolean;
  mark: MarkRecord | null;
};

/** Between people, apart from any server. */
export type Conversation = { _id: string; people: string[] };

export type MessageRow = {
  _id: string;
  channel_id: string;
  author_id: string;
  text: string;
  created_at: number;
  edited_at: number | null;
  files: MessageFile[];
  reply_to: string | null;
  reactions: { emoji: string; people: string[] }[];
  pinned: boolean;
  embeds: LinkPreview[];
  thread_id: string | null;
  /** The sender's own key: sending it again makes no second message. */
  client_key: string | null;
  removed_at: number | null;
} & MessageKind;

export type BotRow = RoomBot & { room: string };

export type Invite = {
  code: string;
  server_id: string;
  by_id: string;
  ends_at: number | null;
  uses_left: number | null;
};

export type Upload = {
  key: string;
  name: string;
  type: string;
  size: number;
  owner_id: string;
};
