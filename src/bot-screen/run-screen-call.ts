/** Does on the page what a bot's call asks for, and gives the answer as text. */
import { z } from 'zod';
import { MAX_SCREEN_ANSWER, type ScreenCall } from '#backend/records/screen-call.ts';
import { readJson } from '#realtime/read-json.ts';
import { asCaller, type Caller } from '#src/bot-screen/caller.ts';
import { inTurn } from '#src/bot-screen/in-turn.ts';
import { pace, unpaced } from '#src/bot-screen/pace.ts';
import { isStill } from '#src/bot-screen/pointer.ts';
import type { RecentChange } from '#src/bot-screen/recent-changes.ts';
import { screen } from '#src/bot-screen/screen.ts';
import { suggest } from '#src/bot-screen/suggestions.ts';
import { keepHistory, offerUndo } from '#src/bot-screen/undo.ts';
import { wishesOf } from '#src/bot-screen/wish.ts';
import { listCalmly } from '#weftkit/core/page/agent/agent.ts';
import type { AgentActResult, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';
import { withOffLimits } from '#weftkit/core/page/agent/guard.ts';

type Running = ScreenCall & {
  readonly bot: string;
  /** Who has the bot use this screen, where that's somebody else, to whom it was lent. */
  readonly asker?: string | undefined;
  /** What the person changed since the last answer. */
  takeChanges(): readonly RecentChange[];
};

/**
 * A value that is empty or no string counts as not given, so a bad filter never fails the whole
 * call.
 */
const given = z.string().min(1).optional().catch(undefined);
const input = z
  .object({
    text: given,
    within: given,
    kind: given,
    note: given,
    steps: z.array(z.unknown()).catch([]),
    changes: z.array(z.unknown()).catch([]),
  })
  .partial();
/**
 * Applied to the changes one by one in `run`, so a malformed one is dropped without losing the
 * others.
 */
const change = z.object({ ref: z.string(), key: z.string().optional(), value: z.unknown() });

/** Conversations, and with whom: whoever lends their screen doesn't lend those. */
const OWN = '[data-conversations]';

/** Never rejects: a bot is told what went wrong. */
export const runScreenCall = (
  call: Running,
  signal: AbortSignal,
  max = MAX_SCREEN_ANSWER,
): Promise<string> =>
  inTurn(() =>
    asCaller(callerOf(call), async () => {
      try {
        const { asker } = call;
        const result = await (asker
          ? withOffLimits(OWN, () => run(call, signal))
          : run(call, signal));
        // What the person writes meanwhile is nothing to others.
        const answer = JSON.stringify({ result, changes: asker ? [] : call.takeChanges() });
        // The cut falls wherever the length runs out, even inside a string, so a shortened answer
        // is no longer valid JSON.
        if (answer.length <= max) return answer;
        return `${answer.slice(0, max)}… [cut: read with text or within to see less]`;
      } catch (failure) {
        const error = failure instanceof Error ? failure.message : String(failure);
        return JSON.stringify({ error });
      }
    }),
  );

const readInput = (written: string) => readJson(input, written) ?? {};

/**
 * Reads the input ahead of `run`, because the order has to be in words before the first step may
 * need the owner's yes. The object is made anew for each call, so an agreement noted on it doesn't
 * carry over to the next.
 */
function callerOf({ bot, asker, input: written }: Running): Caller {
  if (!asker) return { bot };
  const steps = (readInput(written).steps ?? []) as AgentStep[];
  return { bot, others: { asker, order: wishesOf(steps) } };
}

async function run({ id, bot, asker, call, input: written }: Running, signal: AbortSignal) {
  // The call may have been stopped while it waited for its turn; then nothing on the page is
  // touched.
  signal.throwIfAborted();
  const { text, within, kind, note, steps = [], changes = [] } = readInput(written);
  if (call === 'read') {
    const seen = await (text || within || kind
      ? screen.query({ ...(text && { text }), ...(within && { within }), ...(kind && { kind }) })
      : listCalmly(screen));
    // Whoever borrows the screen gets only what isn't marked `offPage`. An answer that is no list
    // goes through as it is.
    return asker && Array.isArray(seen) ? seen.filter(({ offPage }) => !offPage) : seen;
  }
  if (call === 'act') return act(steps as AgentStep[], bot, signal);
  const suggested = changes.flatMap((given) => change.safeParse(given).data ?? []);
  const { skipped, ...result } = await suggest(
    { id, bot, note: note ?? '', changes: suggested },
    signal,
  );
  // Counts malformed changes along with those that didn't go on: of 5 given, 4 well-formed and 3
  // applied, `suggest` skips 1 and this makes it 2.
  return { ...result, skipped: skipped + changes.length - suggested.length };
}

/**
 * Steps may be spread out into more than the bot sent. `origin` leads from a performed step back
 * to the bot's own, `last` marks those to report, and `opened` holds the refs to close again
 * afterwards if they are still open.
 */
async function act(given: readonly AgentStep[], bot: string, signal: AbortSignal) {
  keepHistory();
  const { steps, origin, last, opened } = isStill()
    ? unpaced(given)
    : pace(given, await listCalmly(screen));
  const result = await screen.act({ steps }, { signal });
  const stillOpen = result.open?.filter(({ ref }) => opened.includes(ref)) ?? [];
  // Closed without the signal, so a call that is stopped by now still tidies up. This comes before
  // `offerUndo`.
  for (const { ref } of stillOpen) {
    await screen.act({ steps: [{ ref, action: 'setOpen', args: [false] }] });
  }
  offerUndo(bot);

  // The bot hears of its own steps, not of those in between.
  const own = (step: number) => origin[step] ?? step;
  // Compares positions as performed, before `own` translates them. With `origin` [0, 0, 1] and
  // `last` true for 1 and 2, the bot reads of steps 0 and 1; a failure at performed step 0 is told
  // as well, though it isn't a last one.
  const isTold = ({ step }: { step: number }) => last[step] || step === result.error?.step;
  const open = result.open?.filter((component) => !stillOpen.includes(component));
  return {
    ...result,
    ...(result.error && { error: { ...result.error, step: own(result.error.step) } }),
    steps: result.steps.filter(isTold).map((report) => ({ ...report, step: own(report.step) })),
    ...(open && { open }),
  } satisfies AgentActResult;
}
