import type { ReactNode } from 'react';

export type BotMood = 'thinking' | 'replying' | 'asking' | 'error' | 'asleep';

/** A bot that a project runs: its coordinator, or the one that works a single thread. */
export type BotWorker = 'coordinator' | 'thread';

/** How a person or a bot shows, in every avatar, name row, profile card and call tile. */
export type MemberLook = {
  name: string;
  /** Another name that they go by, and are found by. */
  alias?: string;
  /** The person's own colour, laid over the muted surface behind their initials. */
  tint?: string;
  /** The address of their picture. */
  image?: string;
  /** Absent while they are simply online. */
  status?: 'idle' | 'dnd' | 'invisible' | 'offline';
  /** Their status in their own words. */
  custom?: string;
  initials?: string;
  bot?: true;
  /** What a bot's face is drawn from, as a rule its id. */
  seed?: string;
  mood?: BotMood;
  worker?: BotWorker;
  /** Drawn in place of any avatar. */
  icon?: ReactNode;
  /** Set by those who know: whether the avatar carries a status badge. */
  online?: boolean;
  id?: string;
};
