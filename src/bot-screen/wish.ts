/** What a bot is about to do, as people are asked about it. */
import type { AgentStep, PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';
import { entries } from '#weftkit/core/page/observe/registry.ts';

/**
 * A text of exactly 80 characters stays whole; one of 81 is cut to its first 80 and gains an
 * ellipsis.
 */
const WRITTEN = 80;

export function wishOf({
  action,
  target,
  label,
  args,
}: Pick<PlannedStep, 'action' | 'target' | 'label' | 'args'>): string {
  if (action === 'press') return `press ${quoted(target || label || 'something')}`;
  const what = label ? quoted(label) : 'something';
  // An empty target counts as given, so the sentence then ends after the label and the arguments
  // aren't looked at.
  const to = target ?? inWords(args[0]);
  return to ? `change ${what} to ${quoted(to)}` : `change ${what}`;
}

/** All that a call is to do, in one sentence. */
export function wishesOf(steps: readonly AgentStep[]): string {
  const wishes = steps.map(({ ref, action, args = [] }) => {
    const label = entries.get(ref)?.label ?? ref;
    // Only a press takes its target from here; for the rest wishOf reads the first argument
    // itself. An empty target is left out below, so that a press falls back on the label.
    const target = action === 'press' ? inWords(args[0]) : undefined;
    return wishOf({ action, args, label, ...(target && { target }) });
  });
  return new Intl.ListFormat('en').format(wishes);
}

const quoted = (text: string) => `“${text.length > WRITTEN ? `${text.slice(0, WRITTEN)}…` : text}”`;

/**
 * Lists are worded item by item and empty results dropped: [true, '', 3] becomes "on, 3". Objects,
 * null and undefined give an empty string.
 */
function inWords(value: unknown): string {
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  if (Array.isArray(value)) return value.map(inWords).filter(Boolean).join(', ');
  return ['string', 'number'].includes(typeof value) ? String(value) : '';
}
