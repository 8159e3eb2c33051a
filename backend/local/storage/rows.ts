import type { PermissionName } from '#backend/permission-names/index.ts';
import type { RoomBot } from '#backend/records/bot.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { EmojiRecord } from '#backend/records/emoji.ts';
import type { MarkRecord } from '#backend/records/mark.ts';
import type { LinkPreview, MessageFile, MessageKind } from '#backend/records/message.ts';
import type { NotifyPrefs } from '#backend/records/notify.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { BotRole, MemberRecord, ServerRecord } from '#backend/records/server.ts';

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
  /** Paid for in a business server. */
  seat?: boolean;
  /** When they asked for one, and how the last such wish was answered. */
  seat_asked?: number;
  seat_answer?: { ok: boolean; at: number };
};

/** A subject is "user:<person or bot>" or "server:<server>#<role>". */
export type Grant = {
  permission: PermissionName;
  subject: string;
  /** Who gave it, and when. */
  by_id?: string;
  at?: number;
};

export type ServerRow = ServerRecord & {
  rules: string;
  /** What people who look for a server read. */
  description?: string;
  /** A public server that the directory shows. */
  listed?: boolean;
  /** Somebody wishes that. Whoever has the code with this hash can fulfil it. */
  listing_ask?: string;
  /** Nobody new comes in until then. */
  joins_paused_until?: number;
  /** Whoever joins a business server needs a verified address at one of these. */
  email_domains?: string[];
  /** How many are paid for. */
  seats_paid?: number;
  members: Member[];
  grants: Grant[];
  /** Bots are no members. These have a role all the same. */
  bot_roles?: Record<string, BotRole[]>;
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
  /** Among the first of its project. */
  pinned?: boolean;
  /** The ticket that it works on. */
  card?: string;
  /** The channel that it was moved from, into a project. */
  from_id?: string;
};

/**
 * Between people, apart from any server: two of them, or a group that more can be added to. Or
 * somebody's own with a bot.
 */
export type Conversation = {
  _id: string;
  people: string[];
  group?: {
    /** Empty to call it after its people. */
    name: string;
    mark: MarkRecord | null;
  };
  /** The bot that the only person here talks with. */
  bot_id?: string;
  /** Here somebody makes a bot for a channel, or changes the one named. It stands in no list. */
  setup?: { channel_id: string; bot_id?: string; made?: true };
  /** Put aside until somebody writes here. */
  archived?: boolean;
  /** Whom somebody is about to write to: it shows to them once something is written. */
  unseen_by?: string;
};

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
  /** The bot that wrote it in its author's name. */
  written_by?: string;
  /** The message that a bot's reply does something about. */
  request_id?: string;
  /** What its asker had written before that, if it answers all of it at once. */
  earlier_ids?: string[];
  /** What was done of it before it was begun anew. */
  steps_taken?: string[];
  /** What a bot's reply was asked for, where no message or record holds it. */
  order?: string;
  poll?: Poll;
  forwarded?: Forward;
} & MessageKind;

export type Poll = {
  answers: string[];
  multi: boolean;
  closed: boolean;
  /** What each person picked, by the answers' places. */
  votes: Record<string, number[]>;
};

/** What a forwarded message said, and where. */
export type Forward = {
  author_id: string;
  at: number;
  channel_id: string;
  text: string;
  files: string[];
};

/** What somebody has set for themselves. */
export type Prefs = NotifyPrefs & {
  blocked: string[];
  /** Models that the bots of this person don't use. */
  hiddenModels?: string[];
};

export type Ban = { server_id: string; person_id: string; name: string; reason?: string };

export type Emoji = EmojiRecord & { server_id: string };

/** Lets somebody without an e-mail address choose a new password. Kept under the code's hash. */
export type ResetCode = { person_id: string; until: number; used?: boolean };

/** How far somebody has read a channel. */
export type ReadMark = {
  until: number;
  /** Where they had been before they marked something as unread. */
  furthest?: number;
  /** Messages up to there that a bot was still writing: they are unread once they are finished. */
  awaited?: string[];
};

export type BotRow = Omit<RoomBot, 'model' | 'previews' | 'canEditModel' | 'canReadFiles'> & {
  /** Empty once it was dismissed. */
  room: string;
};

export type Invite = {
  code: string;
  server_id: string;
  by_id: string;
  ends_at: number | null;
  uses_left: number | null;
  /** How many have come in by it. */
  uses?: number;
};

export type Upload = {
  key: string;
  name: string;
  type: string;
  size: number;
  /** Of a picture, in pixels. */
  width?: number;
  height?: number;
  owner_id: string;
  /** A picture of a person or server, which everybody sees. */
  open?: boolean;
  /** A copy that is only there to be fetched. */
  temporary?: boolean;
};

/** The shared document of a card's text. */
export type CardTextRow = {
  state: string;
  /** Who wrote last, until somebody has put that into the card as well. */
  unsaved?: { by: string; at: number };
};
