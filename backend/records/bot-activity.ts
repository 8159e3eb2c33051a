/** What the bots of a backend have been doing, for whoever wants to look behind it. */
export type ActivityReport = {
  /** How often bots may hand something on to one another. */
  max_hops: number;
  bots: ActiveBot[];
  turns: BotTurn[];
  decisions: BotDecision[];
};

export type ActiveBot = {
  key: string;
  name: string;
  role: string;
  /** The name of its channel. */
  where: string;
  model?: string;
  paused: boolean;
  ready: boolean;
  owes_report: boolean;
  /** The name of the bot that leads it; none for one that leads. */
  lead?: string;
  routines: { text: string; due_at: number; paused: boolean; last?: string }[];
  pull_requests: { url: string; checks: string; fixes: number }[];
};

export type BotTurn = {
  id: string;
  at: number;
  bot: string;
  where: string;
  /** "turn" for a bot's own; any other for what bots say to one another. */
  kind: string;
  for: string;
  hops: number;
  limited: boolean;
  status: string;
  error?: string;
  text?: string;
  tools: { status: string; tool: string; arg?: string; output?: string }[];
  approvals: { status: string; what: string }[];
};

/** Whether bots speak up in a conversation; scores go from 0 to 1. */
export type BotDecision = {
  _id: string;
  at: number;
  why: string;
  where: string;
  model: string;
  emoji?: string;
  error?: string;
  bots: {
    key: string;
    name: string;
    quiet: number;
    react: number;
    say: number;
    annoyance: number;
    outcome: string;
  }[];
};
