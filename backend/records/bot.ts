/** A bot of a room. */
export type RoomBot = {
  id: string;
  name: string;
  face?: string;
  /** The channel or thread it lives in. */
  channel_id: string;
  home?: string;
  /** Further channels it works in. */
  groups?: string[];
  teammate?: boolean;
  worker?: 'coordinator' | 'thread';
  /** Its maker. */
  by_id: string;
  by: string;
  /** Its job, in its maker's words. */
  prompt: string;
  /** Its tone. */
  personality?: string;
  task?: string;
  mode?: 'fast' | 'expert';
  /** When it leaves, in epoch milliseconds. */
  expires_at?: number;
  paused: boolean;
  /** The apps that it serves. */
  previews?: BotPreview[];
  /** The one model that it always answers with; without it, each request finds its own. */
  model?: string;
  /** The person may change it, in whatever way. */
  canEditModel: boolean;
  canReadFiles?: boolean;
  /** The person may begin a chat of their own with it, or has one. */
  canMessage?: boolean;
};

/** One thing that a bot remembers. */
export type BotNote = { id: string; text: string };

/** A file of a bot's computer; its path begins with "/workspace/". */
export type BotFile = { path: string; size: number };

/** Daily work of a bot. */
export type BotRoutine = {
  id: string;
  text: string;
  paused: boolean;
  /** How the last run went: "Ran", or "Skipped" and why. */
  last?: string;
  /** The next run, in epoch milliseconds. */
  nextAt?: number;
  time: string;
  timeZone: string;
};

/** An app that a bot serves. */
export type BotPreview = { url: string; title: string };

/** What a bot has run, as its computer shows it. */
export type BotStep = {
  id: string;
  tool: string;
  arg: string;
  status: 'running' | 'stopped' | 'done' | 'error';
  output?: string;
};

export type BotActivity = {
  name: string;
  working: boolean;
  /** The newest comes last. */
  steps: BotStep[];
  previews: BotPreview[];
};

/** A stored copy that can be downloaded under its name. */
export type BotDownload = { key: string; name: string };

/** A bot as its maker finds it among their own. */
export type OwnBot = {
  id: string;
  name: string;
  face?: string;
  /** A server's id, or "dm:" and a conversation's. */
  room: string;
  /** Where it lives. */
  channel: string;
  thread?: string;
  /** Those made for one job leave again. */
  kind: 'quick' | 'staying';
  job: string;
  /** Its place in words. */
  where: string;
  model?: string;
  paused: boolean;
};

export type ReachableBot = {
  id: string;
  name: string;
  face?: string;
  /** The person may bring it into conversations. */
  canAdd: boolean;
};

/** A bot as its link shows it. */
export type SharedBot = {
  name: string;
  face?: string;
  by: string;
  job: string;
  /** It comes with routing that somebody wrote for it. */
  routing: boolean;
  connectors: string[];
  routines: { time: string; text: string }[];
};
