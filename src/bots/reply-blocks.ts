/** Groups the parts of a bot's reply into what shows together. */
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import {
  type ToolStep,
  toScreenStep,
  toStep,
} from '#storybook/src/components/app/bot-reply/tool-step.tsx';

type Alone = 'text' | 'plan' | 'approval' | 'profile' | 'open' | 'preview';

export type ReplyBlock = Extract<ReplyPart, { type: Alone }> | { type: 'steps'; steps: ToolStep[] };

export function replyBlocks(parts: readonly ReplyPart[]): ReplyBlock[] {
  const blocks: ReplyBlock[] = [];
  for (const part of parts) {
    // What a setup bot did on the screen shows there.
    if (part.type === 'screen') continue;
    if (part.type !== 'step' && part.type !== 'screen_call') {
      blocks.push(part);
      continue;
    }
    const step = part.type === 'step' ? toStep(part) : toScreenStep(part);
    const last = blocks.at(-1);
    if (last?.type === 'steps') last.steps.push(step);
    else blocks.push({ type: 'steps', steps: [step] });
  }
  return blocks;
}
