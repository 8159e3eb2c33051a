import type { z } from 'zod';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { OpenReply } from '#backend/local/replies/open-reply.ts';
import type { Account } from '#backend/local/storage/rows.ts';

/** Something that bots use: scripts call it by its name, and a model reads what it is for. */
export type BotTool<Input = unknown> = {
  text: string;
  input: z.ZodType<Input>;
  /** What its step says after the verb. */
  arg?(input: Input): string;
  /** It puts parts of its own into the reply, in place of a step. */
  isQuiet?: boolean;
  /** Its answer is for the bot alone: others read the reply. */
  isConfidential?: boolean;
  /** How long an answer the bot hears, where that is more than usual. */
  heard?: number;
  /** What somebody has to agree to first, if anything. */
  asks?(input: Input, at: ToolCall): Question | undefined | Promise<Question | undefined>;
  /** Answers in words. A `Refusal` tells the bot what was wrong. */
  run(input: Input, at: ToolCall): ToolAnswer | Promise<ToolAnswer>;
};

/** What a bot wants to do, named in full, and perhaps why. */
export type Question = {
  what: string;
  why?: string;
  /** What people see before they decide, as a command and what it says. */
  look?: { command: string; says: string };
};

export type ToolCall = Asked & {
  reply: OpenReply;
  /** Aborted once the reply ends. */
  signal: AbortSignal;
  /** Who agreed, where somebody had to: it is done with their rights. */
  by?: Account;
};

/** How a call of a tool went, as the bot hears it. */
export type ToolResult = {
  text: string;
  failed?: boolean;
  /** Why, for scripts: that of the `Refusal`, or "DECLINED" where somebody said no. */
  code?: string;
};

type ToolAnswer = string | ToolResult;

/** Keeps the input's type within one tool; a list of them needs only what all have in common. */
export const botTool = <Input>(tool: BotTool<Input>): BotTool => tool;
