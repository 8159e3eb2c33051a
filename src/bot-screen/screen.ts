/**
 * The one agent of this window: for bots that help the person, and for the app's own forms.
 *
 * Made as early as possible, since it only hears of what changes from then on.
 */
import { askPerson } from '#src/bot-screen/ask-person.ts';
import { callerName } from '#src/bot-screen/caller.ts';
import { point, ring } from '#src/bot-screen/pointer.ts';
import { isPutBack } from '#src/bot-screen/put-back.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';
import { registerTools } from '#weftkit/core/page/agent/register-tools.ts';

const ASK_MS = 120_000;
const WRITTEN = 80;

export const screen = createAgent({
  timeout: ASK_MS,
  async allow(step, { signal, element }) {
    // The person wants it back: nobody has to show or ask them.
    if (isPutBack(step)) return true;
    await point(step.ref, element, signal);
    if (!step.confirm) return true;
    ring(element, true);
    const question = { bot: callerName(), wish: wishOf(step), sentence: step.confirm, element };
    try {
      return await askPerson(question, signal);
    } finally {
      ring(undefined);
    }
  },
});

// An assistant of the browser's own asks as a bot does.
if (typeof document !== 'undefined') registerTools(screen, { allow: () => true });

function wishOf({ action, target, label, args }: PlannedStep): string {
  const quoted = (text: string) => `“${cut(text)}”`;
  if (action === 'press') return `press ${quoted(target || label || 'something')}`;
  const what = label ? quoted(label) : 'something';
  const to = target ?? inWords(args[0]);
  return to ? `change ${what} to ${quoted(to)}` : `change ${what}`;
}

function inWords(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  if (Array.isArray(value)) return value.map(inWords).filter(Boolean).join(', ');
  return ['string', 'number'].includes(typeof value) ? String(value) : '';
}

const cut = (text: string) => (text.length > WRITTEN ? `${text.slice(0, WRITTEN)}…` : text);
