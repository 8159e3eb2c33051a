/** Reads a text that begins with "/bot": whether it makes a bot, which model it names, and the job. */
export type BotDraft = {
  /** Absent as well when "default" was chosen. */
  model?: string;
  /** Where the model flag stands. */
  range?: readonly [start: number, end: number];
  /** Where such a flag belongs. */
  insertAt: number;
  job: string;
  /** The bot whose remix is asked for. */
  inheritFrom?: string;
};

const COMMAND = /^\s*\/bot(?:\s+|$)/i;
const MODE = /^(?:fast|expert)(?:\s+|$)/i;
const FLAG = /^--(model|ttl)\s+(\S+)(?:\s+|$)/i;
/** These are about bots that exist. */
const OTHER = /^(?:dismiss|remember|forget)(?!\S)/i;
const REMIX = /^remix\s+@?([a-z0-9][a-z0-9_-]{0,19})(?!\S)/i;

export function botCreationDraft(text: string): BotDraft | undefined {
  const [command] = COMMAND.exec(text) ?? [];
  if (command === undefined) return;
  let at = command.length;
  at += MODE.exec(text.slice(at))?.[0].length ?? 0;
  const insertAt = at;

  let chosen: { model: string; range: readonly [number, number] } | undefined;
  while (text.startsWith('--', at)) {
    const [flag, name, value] = FLAG.exec(text.slice(at)) ?? [];
    if (flag === undefined || value === undefined) return;
    const end = at + flag.length;
    if (name?.toLowerCase() === 'model') {
      if (chosen) return;
      chosen = { model: value, range: [at, end] };
    }
    at = end;
  }

  const job = text.slice(at);
  if (OTHER.test(job)) return;
  const [, inheritFrom] = chosen ? [] : (REMIX.exec(job) ?? []);
  return {
    ...(chosen && { range: chosen.range }),
    ...(chosen && chosen.model !== 'default' && { model: chosen.model }),
    insertAt,
    job,
    ...(inheritFrom && { inheritFrom }),
  };
}

type BotSession = Pick<BotDraft, 'job' | 'model' | 'inheritFrom'> & {
  /** All but the model and the job. */
  prefix: string;
  modelChosen: boolean;
};

export function botSessionFrom(text: string): BotSession | undefined {
  const draft = botCreationDraft(text);
  if (!draft) return;
  const { range, job, model, inheritFrom } = draft;
  const rest = range ? text.slice(0, range[0]) + text.slice(range[1]) : text;
  if (!rest.endsWith(job)) return;
  const before = rest.slice(0, rest.length - job.length);
  return {
    prefix: /\s$/.test(before) ? before : `${before} `,
    job,
    model,
    modelChosen: !!range,
    ...(inheritFrom && { inheritFrom }),
  };
}

/** A text that is to make a bot, but doesn't say what for. */
export const lacksJob = (text: string) => botCreationDraft(text)?.job.trim() === '';
