import type { MarkRecord } from '#backend/records/mark.ts';

export type ChannelType = 'text' | 'voice' | 'forum';

export type ChannelRecord = {
  _id: string;
  server_id: string;
  name: string;
  type: ChannelType;
  topic: string;
  /** The heading it is listed under; empty for none. */
  category: string;
  private: boolean;
  /** Who sees a private channel besides the owner and the admins: grant subjects. */
  viewers: string[];
  mark: MarkRecord | null;
  /** How long a member waits between two messages. */
  slow_seconds: number;
  /** What posts of a forum can be tagged with. */
  tags: string[];
  bot_project?: boolean;
  bot_archived?: boolean;
  bot_cards?: boolean;
  /** Stands only on a channel whose bots work to a schedule. */
  bot_paused?: boolean;
};

/** A channel among those of all servers of a person. */
export type PlacedChannelRecord = ChannelRecord & { server_name: string };
