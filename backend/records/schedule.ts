/** What a group's bots are asked at a set time. */
export type GroupSchedules = {
  canCreate: boolean;
  paused: boolean;
  /** Sent back with a new request: it is made for the project as it is now. */
  epoch: number;
  bots: { id: string; name: string }[];
  rows: ScheduleRow[];
};

export type ScheduleRow = {
  id: string;
  /** The bot's name. */
  target: string;
  repeat?: 'daily';
  state: 'pending' | 'dispatched' | 'invalidated';
  /** The time with its offset and zone. */
  resolved: string;
  timeZone: string;
  /** The latest occurrence. */
  lastAt?: number;
  lastState?: 'dispatched' | 'skipped';
  lastReason?: string;
  outcome?: ScheduleOutcome;
  text: string;
  /** Why it won't run. */
  reason?: string;
  canCancel: boolean;
};

export type ScheduleOutcome = {
  state:
    | 'waiting'
    | 'running'
    | 'error'
    | 'finished'
    | 'stopped'
    | 'continued'
    | 'needs_decision'
    | 'unknown'
    | 'unavailable';
  replyId?: string;
  occurrenceAt?: number;
};

/** Where the reply to a scheduled request stands. */
export type ScheduledReply = {
  /** Whom it was found for. */
  viewerId: string;
  room: string;
  channelId: string;
  thread?: string;
  message: { id: string; at: number };
};
