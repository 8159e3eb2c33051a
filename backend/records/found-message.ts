import type { MessageRecord } from '#backend/records/message.ts';

/** The thread that a message is in. */
type InThread = { id: string; parent_id: string; name: string };

/** A message as a search finds it. */
export type SearchHit = MessageRecord & {
  /** A conversation has none. */
  channel_name?: string;
  in_thread?: InThread;
};

/** One page of what a search found, the newest first. */
export type SearchResults = {
  total: number;
  /** Counted from 0. */
  page: number;
  pages: number;
  hits: SearchHit[];
};

/** A message that speaks to the person, from anywhere. */
export type MentionRecord = SearchHit & {
  room: string;
  /** The server's name, or the conversation's. */
  place: string;
};
