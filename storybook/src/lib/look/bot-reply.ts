/** What a message of a bot carries, as the backend keeps changing it while the bot works. */
export type BotReply = {
  /** Any other word means finished. */
  status: 'thinking' | 'streaming' | 'error' | (string & {});
  parts: ReplyPart[];
  /** When the bot last gave a sign of life. */
  beat?: number;
  error?: string;
  /** The failure is a limit of the person's plan. */
  cap?: boolean;
  routing?: { model: string; fallback?: boolean; reason: string };
  stopped?: { by: string };
  undo?: 'ready' | 'undoing' | 'done';
  /** The name and the id of the person the bot works for. */
  for?: string;
  for_id?: string;
  crossed?: { payer: string } & AllowanceUsed;
};

/** Which allowances of a plan a reply used up, or nearly so. */
export type AllowanceUsed = { ai?: boolean; sandbox?: boolean; credits?: boolean; low?: boolean };

export type ReplyPart =
  | { type: 'text'; text: string }
  | { type: 'step'; tool: string; arg: string; status: string; output?: string }
  | ScreenCallPart
  | { type: 'screen'; id: string; steps: ScreenStep[] }
  | { type: 'plan'; steps: PlanStep[] }
  | ApprovalPart
  | ProfilePart
  | { type: 'open'; label: string; link: string }
  | { type: 'preview'; title: string; url: string; gone?: boolean };

export type ScreenCallPart = {
  type: 'screen_call';
  id: string;
  call: 'read' | 'act' | 'suggest';
  /** The call's arguments, as JSON. */
  input: string;
  status: 'waiting' | 'answered' | 'done' | 'error';
  note?: string;
};

export type ScreenStep = { ref: string; action: string; args?: unknown };

/** Any other status means not started. */
export type PlanStep = { text: string; status: 'done' | 'active' | 'pending' | (string & {}) };

/** A step that waits until a person allows it. */
export type ApprovalPart = {
  type: 'approval';
  key: string;
  what: string;
  command?: string;
  why?: string;
  /** Any other word means refused. */
  status: 'pending' | 'approved' | (string & {});
  by?: string;
  /** Someone else's message started the step. */
  unasked?: boolean;
};

/** A bot in the making, as it will show. */
export type ProfilePart = {
  type: 'profile';
  name: string;
  face: string;
  job: string;
  tone: string;
  place?: string;
  /** Any other word means made. */
  status: 'draft' | (string & {});
  link?: string;
};
