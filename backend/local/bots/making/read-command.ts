/*
 * Turns a "/bot" text into a command to dismiss, remember, forget or make. The two narrow patterns
 * are tried first, and what fits neither goes to botCreationDraft as a possible job.
 */
import { botCreationDraft } from '#common/texts/bot-draft.ts';

const UNITS: Record<string, number> = { m: 60_000, h: 3_600_000, d: 86_400_000 };
const LONGEST_MS = 30 * 86_400_000;

const DISMISS = /^\s*\/bot\s+dismiss\s+@?([a-z0-9][a-z0-9_-]*)\s*$/i;
const NOTE = /^\s*\/bot\s+(remember|forget)\s+@?([a-z0-9][a-z0-9_-]*)\s+(\S.*)$/is;
const REMIX = /^remix\s+@?[a-z0-9][a-z0-9_-]{0,19}\s*/i;

/** What a "/bot" text asks for; nothing where it can't be read. */
export type BotCommand =
  | { kind: 'dismiss'; name: string }
  | { kind: 'remember' | 'forget'; name: string; text: string }
  | {
      kind: 'make';
      job: string;
      mode?: 'fast' | 'expert';
      model?: string;
      /** For how long it stays, where that was said. */
      lasts?: number;
      /** The bot to make it from. */
      from?: string;
    };

export function readCommand(text: string): BotCommand | undefined {
  const [, dismissed] = DISMISS.exec(text) ?? [];
  if (dismissed) return { kind: 'dismiss', name: dismissed };
  const [, about, name, words] = NOTE.exec(text) ?? [];
  if (about && name && words) {
    const kind = about.toLowerCase() === 'remember' ? 'remember' : 'forget';
    return { kind, name, text: words.trim() };
  }

  const draft = botCreationDraft(text);
  if (!draft) return;
  const { job, model, inheritFrom: from, insertAt } = draft;
  // The job is the end of the text, so the flags are what lies between insertAt and it. A "--ttl"
  // among the job's own words isn't taken for a flag.
  const flags = text.slice(insertAt, text.length - job.length);
  const [, mode] = /\s(fast|expert)\s*$/i.exec(text.slice(0, insertAt)) ?? [];
  const [, ttl] = /--ttl\s+(\S+)/i.exec(flags) ?? [];
  const lasts = ttl === undefined ? undefined : readSpan(ttl);
  if (ttl !== undefined && !lasts) return;
  return {
    kind: 'make',
    job: (from ? job.replace(REMIX, '') : job).trim(),
    mode: mode?.toLowerCase() as 'fast' | 'expert' | undefined,
    model,
    lasts,
    from,
  };
}

/** "30m", "2h" or "3d", up to a month. */
function readSpan(text: string): number | undefined {
  const [, count, unit = ''] = /^(\d{1,5})([mhd])$/i.exec(text) ?? [];
  // "2h" gives 2 × 3,600,000 = 7,200,000. Without a match the count is NaN, which fails the check
  // below, as do "0m" and "31d".
  const span = Number(count) * (UNITS[unit.toLowerCase()] ?? 0);
  return span > 0 && span <= LONGEST_MS ? span : undefined;
}
