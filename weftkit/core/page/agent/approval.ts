/** Whoever has a say in a step is asked before it changes anything. */
import type { Allow, PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';
import { confirmOf, isSecret } from '#weftkit/core/page/agent/guard.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';
import { fold } from '#weftkit/core/page/agent/words.ts';
import { REDACTED } from '#weftkit/core/page/observe/registry.ts';

/** One call of the agent: who allows its steps, and what ends it. */
export type Turn = {
  readonly signal?: AbortSignal | undefined;
  /** The agent's own. */
  readonly allow?: Allow | undefined;
  /** The caller's, asked after it. */
  readonly callerAllow?: Allow | undefined;
  /** Asked right before each change. */
  readonly guard?: (() => boolean) | undefined;
  /** How long an answer may take, in ms. */
  readonly timeout: number;
};

export type Approvals = ReturnType<typeof createApprovals>;

/** The approvals of one step: what was allowed once isn't asked again. */
export function createApprovals(turn: Turn) {
  const given = new Set<string>();

  return {
    /** Asks, unless that was allowed already. Gives whether it had to, and fails after a no. */
    async ask(
      planned: Omit<PlannedStep, 'confirm'>,
      targets: readonly Element[],
      words: string,
    ): Promise<boolean> {
      const confirm = confirmOf(targets);
      const key = JSON.stringify([planned.args, fold(planned.target ?? ''), confirm]);
      if (given.has(key)) return false;
      // It may quote what stands there.
      const told = isSecret(targets) ? REDACTED : confirm;
      if (confirm && !turn.allow && !turn.callerAllow) {
        throw new StepError(`Needs a person: "${told}". Ask them to ${words} themselves.`);
      }
      const step = confirm === undefined ? planned : { ...planned, confirm };
      const refused = await refusalOf(turn, step, targets[0]);
      if (refused === 'agent' && confirm) {
        throw new StepError(`The person said no to "${told}".`);
      }
      if (refused) throw new StepError(`The app refused ${step.action} on ${step.ref}.`);
      given.add(key);
      return true;
    },
  };
}

export const cancelled = (step: { readonly action: string; readonly ref: string } | undefined) =>
  new StepError(`${step?.action} on ${step?.ref} was cancelled.`);

/** Who said no, if anybody did. */
export async function refusalOf(
  { allow, callerAllow, signal, timeout }: Turn,
  step: PlannedStep,
  element?: Element,
): Promise<'agent' | 'caller' | undefined> {
  if (signal?.aborted) throw cancelled(step);
  if (!allow && !callerAllow) return undefined;
  const asking = new AbortController();
  const context = { signal: asking.signal, ...(element && { element }) };
  const answer = async () => {
    if (allow && !(await allow(step, context))) return 'agent';
    if (callerAllow && !asking.signal.aborted && !(await callerAllow(step, context))) {
      return 'caller';
    }
    return undefined;
  };
  let end = () => {};
  const ended = new Promise<never>((_, reject) => {
    const timer = setTimeout(() => {
      const seconds = Math.round(timeout / 1000);
      reject(new StepError(`No answer to ${step.action} on ${step.ref} in ${seconds} seconds.`));
    }, timeout);
    const cancel = () => reject(cancelled(step));
    signal?.addEventListener('abort', cancel);
    end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    };
  });
  try {
    return await Promise.race([answer(), ended]);
  } catch (error) {
    asking.abort();
    throw error;
  } finally {
    end();
  }
}
