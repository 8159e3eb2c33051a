import type { BotReply } from '#backend/records/bot-reply.ts';
import type {
  LinkPreview,
  MessageFile,
  MessageThread,
  Moderation,
  PollRecord,
  Reaction,
} from '#backend/records/message.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** One row of a conversation, as the message views draw it. */
export type ChatLine = {
  /** The message's id; for a row still on its way, the key it has in the send queue. */
  id: string;
  /** The key a sent row had, so that it stays the same row when the stored message takes over. */
  rowKey?: string;
  outgoing?: 'sending' | 'failed';
  /** Why a send failed. */
  problem?: string;
  author: MemberLook;
  authorId: string;
  at: number;
  text: string;
  files?: MessageFile[];
  edited: boolean;
  mine: boolean;
  /** It came while the conversation was open. */
  live?: boolean;
  reply?: BotReply;
  /** What a bot's reply used up of the person's plan; told only to the one who pays. */
  overPlan?: { ai?: boolean; sandbox?: boolean; credits: boolean; low: boolean; server: boolean };
  event?: BotEvent;
  joined: boolean;
  mod?: Moderation & { by: string };
  replyTo?: RepliedLine;
  reactions: Reaction[];
  embeds: LinkPreview[];
  pinned: boolean;
  poll?: PollRecord;
  forwarded?: ForwardedLine;
  pin?: PinNotice;
  mentionsMe: boolean;
  thread?: ThreadSummary;
};

/** A bot was made here or sent away. */
export type BotEvent = {
  kind: 'spawned' | 'dismissed';
  member?: MemberLook;
  by?: string;
  bot: string;
  from?: string;
  prompt?: string;
  project?: boolean;
  lead?: boolean;
  idle?: boolean;
};

/** The message that a line answers; its words are empty once it is gone. */
export type RepliedLine = {
  id: string;
  author: string;
  text: string;
  /** How many files it has. */
  files: number;
  at?: number;
  gone?: true;
};

export type ForwardedLine = {
  author: string;
  at: number;
  /** Where it came from, in words. */
  from?: string;
  files: string[];
  text: string;
};

export type PinNotice = {
  by: string;
  messageId: string;
  /** When the pinned message was written, or null where nobody knows. */
  at: number | null;
};

/** The thread that started from a message. */
export type ThreadSummary = Omit<MessageThread, 'latest'> & {
  latest?: { author: MemberLook; text: string; at: number };
};
