/**
 * Reads and works the page for a model, or for the app itself, through the components' own operations.
 *
 * It sees what people see, less what screens put off limits, and changes nothing before whoever has a
 * say in it was asked.
 */

import { createTurns } from '#common/turns.ts';
import { keepWriting } from '#weftkit/core/foundation/popups/focus/kept-writing.ts';
import type {
  Agent,
  AgentActResult,
  AgentComponent,
  AgentQuery,
  AgentStep,
  Allow,
} from '#weftkit/core/page/agent/agent-types.ts';
import { cancelled, type Turn } from '#weftkit/core/page/agent/approval.ts';
import { capture, changesBetween, valuesOf } from '#weftkit/core/page/agent/changes.ts';
import { describe, type Found, messageOf } from '#weftkit/core/page/agent/describe.ts';
import { guardedActions } from '#weftkit/core/page/agent/guard.ts';
import { list, scan } from '#weftkit/core/page/agent/lookup.ts';
import { settle } from '#weftkit/core/page/agent/outcome.ts';
import { perform } from '#weftkit/core/page/agent/perform.ts';
import { ask } from '#weftkit/core/page/agent/query.ts';
import { atOnce, inPieces } from '#weftkit/core/page/agent/slices.ts';
import { entries, install, listen } from '#weftkit/core/page/observe/registry.ts';

type Options = {
  /** Asked before each change. */
  readonly allow?: Allow;
  /** How long an answer of `allow` may take, in ms. */
  readonly timeout?: number;
};

type CallerAct = (
  steps: readonly AgentStep[],
  allow: Allow,
  signal?: AbortSignal,
) => Promise<AgentActResult>;

/** An agent's `act` to the form of it that asks its caller as well. */
export const callerActions = new WeakMap<object, CallerAct>();

const calmSnapshots = new WeakMap<object, () => Promise<AgentComponent[]>>();

/** An agent's snapshot, taken so that the person can type meanwhile. */
export const listCalmly = async ({ snapshot }: Pick<Agent, 'snapshot'>) =>
  (await calmSnapshots.get(snapshot)?.()) ?? snapshot();

const TIMEOUT_MS = 300_000;

export function createAgent({ allow, timeout = TIMEOUT_MS }: Options = {}): Agent {
  install();
  const inTurn = createTurns();
  const run = (steps: readonly AgentStep[], turn: Partial<Turn>) =>
    inTurn(async () => {
      const release = keepWriting();
      try {
        return await runSteps(steps, { allow, timeout, ...turn });
      } finally {
        release();
      }
    });

  const agent: Agent = {
    snapshot: () => atOnce(list()),
    act: ({ steps = [] }, { signal } = {}) => run(steps, { signal }),
    query: (input: AgentQuery = {}) => inTurn(() => ask(input)),
    subscribe: (listener) =>
      listen((change) => {
        if (!entries.get(change.ref)?.offLimits) listener(change);
      }),
  };
  guardedActions.set(agent.act, (steps, guard) => run(steps, { guard }));
  callerActions.set(agent.act, (steps, callerAllow, signal) => run(steps, { callerAllow, signal }));
  calmSnapshots.set(agent.snapshot, () => inPieces(list()));
  return agent;
}

async function runSteps(steps: readonly AgentStep[], turn: Turn): Promise<AgentActResult> {
  const start = capture(await inPieces(scan()));
  const touched = new Set<string>();
  const reports: AgentActResult['steps'][number][] = [];
  let error: AgentActResult['error'];
  let now = start;

  /** What a step has moved, and the next one is to move further. */
  let held: Found | undefined;

  for (const [index, step] of steps.entries()) {
    try {
      if (turn.signal?.aborted) throw cancelled(step);
      const next = steps[index + 1];
      const goesOn = next?.ref === step?.ref && next?.action === step?.action;
      const { found, result } = await perform(step, turn, now.found, goesOn);
      held = goesOn ? found : undefined;
      const { ref } = found.entry;
      const before = now;
      now = capture(await inPieces(scan()));
      touched.add(ref);
      const told = result === null || result === undefined || result === true ? {} : { result };
      reports.push({ step: index, ref, ...told, ...changesBetween(before, now) });
    } catch (failure) {
      if (held) settle(held);
      error = { step: index, message: messageOf(failure) };
      now = capture(await inPieces(scan()));
      break;
    }
  }

  const open = now.found.filter(
    ({ entry, instance }) => touched.has(entry.ref) && instance.get().open === true,
  );
  const appeared = now.found.filter(({ entry }) => !start.shown.has(entry.ref));
  return {
    ok: !error,
    ...(error && { error }),
    steps: reports,
    ...(open.length > 0 && { open: open.map(describe) }),
    appeared: appeared.map(describe),
    values: valuesOf(start, now, touched),
  };
}
