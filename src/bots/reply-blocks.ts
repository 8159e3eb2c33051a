/** Groups the parts of a bot's reply into what shows together. */
import { z } from 'zod';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { readJson } from '#realtime/read-json.ts';
import {
  type ToolStep,
  toScreenStep,
  toStep,
} from '#storybook/src/components/app/bot-reply/tool-step.tsx';

/**
 * Parts of these types become a block each and are never merged with their neighbours.
 */
type Alone = 'text' | 'plan' | 'approval' | 'profile' | 'open' | 'preview';

type StartedThread = { name: string; status: Extract<ReplyPart, { type: 'step' }>['status'] };

type Viewer = Pick<PersonRecord, 'id' | 'name' | 'display'>;

/**
 * The part of a screen call's input that matters here: whose screen was asked for.
 */
const lent = z.object({ person: z.string() });

export type ReplyBlock =
  | Extract<ReplyPart, { type: Alone }>
  | { type: 'steps'; steps: ToolStep[] }
  | { type: 'started'; threads: StartedThread[] };

export function replyBlocks(
  { parts, ...reply }: Pick<BotReply, 'parts' | 'for' | 'for_id'>,
  me?: Viewer,
): ReplyBlock[] {
  // Only neighbours are merged: step, step, text, step gives a block of two steps, the text, and a
  // block of one step. The order of the parts is kept.
  const blocks: ReplyBlock[] = [];
  // A skipped screen part doesn't end a run, so the steps before and after it still share a block.
  for (const part of parts) {
    // What a setup bot did on the screen shows there.
    if (part.type === 'screen') continue;
    if (part.type !== 'step' && part.type !== 'screen_call') {
      blocks.push(part);
      continue;
    }
    // Tested before the step is converted, since a started thread shows as a thread and not among
    // the steps.
    const thread = startedBy(part);
    const last = blocks.at(-1);
    if (thread) {
      // Pushes into the array made in this call, never into the reply's own parts.
      if (last?.type === 'started') last.threads.push(thread);
      else blocks.push({ type: 'started', threads: [thread] });
      continue;
    }
    const step =
      part.type === 'step' ? toStep(part) : toScreenStep(part, screenOwner(part.input, reply, me));
    if (last?.type === 'steps') last.steps.push(step);
    else blocks.push({ type: 'steps', steps: [step] });
  }
  return blocks;
}

/** Whose screen a call was for, unless that's the viewer. */
function screenOwner(input: string, reply: Pick<BotReply, 'for' | 'for_id'>, me?: Viewer) {
  const lender = readJson(lent, input)?.person.trim().replace(/^@/, '');
  if (lender) {
    // Compared without regard to case with both the name and the display name. Without a viewer
    // nothing matches, and the lender is named.
    const own = [me?.name, me?.display].map((name) => name?.toLowerCase());
    return own.includes(lender.toLowerCase()) ? undefined : lender;
  }
  // With no lender in the input, the screen counts as that of the person the reply is for, who is
  // named just when a viewer is known and the ids differ.
  return me && reply.for_id !== undefined && reply.for_id !== me.id ? reply.for : undefined;
}

/** A coordinator starts each thread by a step, which shows as that thread. */
function startedBy(part: ReplyPart): StartedThread | undefined {
  if (part.type !== 'step' || part.tool !== 'team_start' || !part.arg) return;
  // The first line of the argument is the thread's name: "Boats\ncount them" gives "Boats". A step
  // without an argument was ruled out above and stays an ordinary step.
  const [name = ''] = part.arg.split('\n', 1);
  return { name, status: part.status };
}
