import type { BotReply } from '#backend/records/bot-reply.ts';

/** A message of a channel, thread or conversation. */
export type MessageRecord = MessageFields & MessageKind;

type MessageFields = {
  id: string;
  channel_id: string;
  author_id: string;
  author_name: string;
  text: string;
  /** Epoch milliseconds. */
  created_at: number;
  edited_at: number | null;
  attachments: MessageFile[];
  reply_to: MessageQuote | null;
  reactions: Reaction[];
  pinned: boolean;
  embeds: LinkPreview[];
  thread: MessageThread | null;
  forwarded: ForwardedMessage | null;
  poll: PollRecord | null;
};

/** What kind of line it is, with what only that kind carries. */
export type MessageKind =
  | { kind: 'text' | 'joined'; data: null }
  | { kind: 'bot'; data: BotReply }
  | { kind: 'spawned'; data: BotSpawned }
  | { kind: 'dismissed'; data: BotDismissed }
  | { kind: 'moderated'; data: Moderation }
  | { kind: 'pinned'; data: PinNotice };

/** What `messages.list` answers. */
export type MessagePage = {
  /** Oldest first. */
  messages: MessageRecord[];
  /** The page reaches the newest message. */
  latest: boolean;
  /** Nothing older exists. */
  done: boolean;
  /** When the first unread message was written. */
  unreadFrom: number | null;
};

export type MessageFile = {
  key: string;
  name: string;
  url: string;
  type: string;
  size: number;
  width?: number;
  height?: number;
};

/** The message that another one answers. */
export type MessageQuote =
  | { id: string; gone: true }
  | {
      id: string;
      gone?: false;
      at: number;
      author_id: string;
      author_name: string;
      text: string;
      /** How many files it has. */
      files: number;
      bot: boolean;
    };

export type Reaction = { emoji: string; count: number; mine: boolean; names: string[] };

export type LinkPreview = {
  url: string;
  site?: string;
  title?: string;
  description?: string;
  color?: string;
  image?: string;
  /** The picture shows big under the text, not small beside it. */
  large?: boolean;
};

export type MessageThread = {
  id: string;
  name: string;
  count: number;
  archived: boolean;
  unread: boolean;
  last_at: number;
  latest: { author_id: string; author: string; bot: boolean; text: string; at: number } | null;
};

export type ForwardedMessage = {
  author_name: string;
  at: number;
  /** Where it came from, in words. */
  from?: string;
  files: string[];
  text: string;
};

export type PollRecord = {
  question?: string;
  answers: { text: string; count: number; mine: boolean }[];
  multi: boolean;
  voters: number;
  closed: boolean;
};

type BotSpawned = {
  bot: string;
  prompt: string;
  /** The bot it was made from. */
  from?: string;
  project?: boolean;
  lead?: boolean;
};

type BotDismissed = { bot: string; by?: string; idle?: boolean };

export type Moderation = {
  action: string;
  target: string;
  minutes?: number;
  on?: boolean;
  role?: string;
};

type PinNotice = { by: string; message_id: string; at: number | null };
