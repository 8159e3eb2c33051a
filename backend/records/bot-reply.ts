/** What a message of a bot carries; it changes for as long as the bot works. */
export type BotReply = {
  status: 'thinking' | 'streaming' | 'error' | 'done';
  parts: ReplyPart[];
  /** The last sign of life, in epoch milliseconds. */
  beat?: number;
  /** When it was finished: others may have written meanwhile. */
  ended?: number;
  error?: string;
  /** It failed at a limit of the person's plan. */
  cap?: boolean;
  routing?: { model: string; fallback?: boolean; reason: string };
  stopped?: { by: string };
  undo?: 'ready' | 'undoing' | 'done';
  /** Whom it works for. */
  for?: string;
  for_id?: string;
  crossed?: { payer: string; ai?: boolean; sandbox?: boolean; credits?: boolean; low?: boolean };
};

/** Whether the bot is still at it. */
export const isWorking = ({ status }: Pick<BotReply, 'status'>): boolean =>
  status === 'thinking' || status === 'streaming';

/** What it says in words. */
export const botText = ({ parts }: BotReply): string =>
  parts.map((part) => (part.type === 'text' ? part.text : '')).join('');

export type ReplyPart =
  | { type: 'text'; text: string }
  | {
      type: 'step';
      tool: string;
      arg: string;
      status: 'running' | 'stopped' | 'done' | 'error';
      output?: string;
    }
  | {
      type: 'screen_call';
      id: string;
      call: 'read' | 'act' | 'suggest';
      /** JSON text. */
      input: string;
      status: 'waiting' | 'answered' | 'done' | 'error';
      note?: string;
    }
  | { type: 'screen'; id: string; steps: { ref: string; action: string; args?: unknown }[] }
  | { type: 'plan'; steps: { text: string; status: 'done' | 'active' | 'pending' }[] }
  | {
      type: 'approval';
      key: string;
      what: string;
      command?: string;
      why?: string;
      status: 'pending' | 'approved' | 'refused';
      by?: string;
      unasked?: boolean;
    }
  | {
      type: 'profile';
      name: string;
      face: string;
      job: string;
      tone: string;
      place?: string;
      status: 'draft' | 'saved';
      link?: string;
    }
  | { type: 'open'; label: string; link: string }
  | { type: 'preview'; title: string; url: string; gone?: boolean };
