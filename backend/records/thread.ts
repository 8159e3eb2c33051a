import type { MarkRecord } from '#backend/records/mark.ts';
import type { MessageRecord } from '#backend/records/message.ts';

/** A thread as lists and forums show it. */
export type ThreadRecord = {
  id: string;
  name: string;
  /** What a forum's post is tagged with. */
  tags: string[];
  mark: MarkRecord | null;
  /** How many messages it holds, the one it started from aside. */
  count: number;
  created_at: number;
  /** When somebody wrote in it last. */
  last_at: number | null;
  archived: boolean;
  unread: boolean;
  /** The message it started from, unless that was deleted. */
  starter: MessageRecord | null;
};

/** One page of a forum, the newest posts first. */
export type ForumPage = {
  posts: ThreadRecord[];
  /** Nothing older remains. */
  done: boolean;
};

/** A thread that is open. */
export type ThreadDetail = {
  name: string;
  mark: MarkRecord | null;
  archived: boolean;
  /** The asking person may archive it and change its mark. */
  manage: boolean;
  /** It belongs to a bot project. */
  project: boolean;
  /** It was moved into a project from a channel. */
  moved: boolean;
  starter: MessageRecord | null;
};
