import { shorten } from '#backend/local/replies/shorten.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

const MOST = 50;
const TOLD = 300;

/**
 * What a reply has done so far, in all its tries: whoever begins it anew is told, and does nothing twice.
 *
 * Each step is JSON, so that what a tool answered can't pass for another step.
 */
export function stepsTaken({ steps_taken = [], kind, data }: MessageRow): string[] {
  const parts = kind === 'bot' ? data.parts : [];
  const steps = parts.flatMap((part) => {
    // It says more than the step that follows it.
    if (part.type === 'approval' && part.status === 'approved') return { agreed: part.what };
    if (part.type !== 'step' || part.status === 'error') return [];
    const { tool, arg, status, output = '' } = part;
    return { tool, arg: shorten(arg, TOLD), status, output: shorten(output, TOLD) };
  });
  return [...steps_taken, ...steps.map((step) => JSON.stringify(step))].slice(-MOST);
}
