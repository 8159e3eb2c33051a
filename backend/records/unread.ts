/** What waits for a person. A room is a server's id, or "dm:" and a conversation's. */
export type UnreadSummary = {
  rooms: string[];
  /** Channels and conversations where something unread makes itself known: not those of muted places. */
  channels: string[];
  /** Every unread channel, conversation and thread. */
  all: string[];
  /** Rooms with an unread message that mentions the person. */
  mentions: string[];
  /** The newest unread message of each room. */
  latest: Record<string, UnreadMessage>;
  dnd: boolean;
};

export type UnreadMessage = {
  channel_id: string;
  /** The channel's name; a conversation has none. */
  channel?: string;
  /** The thread of the channel that it stands in. */
  thread?: { id: string; name: string };
  author_id: string;
  author: string;
  bot: boolean;
  at: number;
  text: string;
};

/** The newest unread message of a room, as a desktop notification tells it. */
export type UnreadNotice = {
  room: string;
  at: number;
  dnd: boolean;
  title: string;
  path: string;
  dm: boolean;
  text: string;
  author: string;
  channel: string;
};
