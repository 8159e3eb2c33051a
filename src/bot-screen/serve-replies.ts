/**
 * Runs the calls that bots' replies make for this screen.
 *
 * The first call of a reply asks for leave, which holds until the reply ends or the person says stop.
 * Other windows of theirs hear of the same calls: whoever takes one first runs it, and nobody else.
 */
import type { ScreenCall, ScreenReply } from '#backend/records/screen-call.ts';
import { type Clock, every, wait } from '#realtime/clock.ts';
import { askPerson } from '#src/bot-screen/ask-person.ts';
import { keepRecentChanges } from '#src/bot-screen/recent-changes.ts';
import { runScreenCall } from '#src/bot-screen/run-screen-call.ts';
import { screenState } from '#src/bot-screen/state.ts';

type Backend = {
  /** Whether this window may run the call, or go on with it. */
  take(call: { messageId: string; id: string }): Promise<boolean>;
  answer(call: { messageId: string; id: string; output: string }): Promise<unknown>;
  /** Ends the loan of this screen to a bot. */
  takeBack(botId: string): void;
  readonly clock: Clock;
};

/** One reply, for as long as it lives. */
type Served = {
  readonly reply: ScreenReply;
  readonly running: Map<string, AbortController>;
  /** Aborted once the person has said no, or stop. */
  readonly refusal: AbortController;
  leave: Promise<boolean> | undefined;
  changes: ReturnType<typeof keepRecentChanges> | undefined;
};

const REFUSED = JSON.stringify({
  error: "They don't want their screen used. Ask them to do it themselves.",
});

/** The window in use goes first. */
const UNUSED_MS = 1_000;
const ALIVE_MS = 20_000;
const AGAIN_MS = 2_000;
const LEAVE_MS = 120_000;

export function serveReplies({ take, answer, takeBack, clock }: Backend) {
  const served = new Map<string, Served>();
  const begun = new Set<string>();

  function begin(reply: ScreenReply): Served {
    const one: Served = {
      reply,
      running: new Map(),
      refusal: new AbortController(),
      leave: undefined,
      changes: undefined,
    };
    served.set(reply.messageId, one);
    return one;
  }

  function finish(one: Served) {
    served.delete(one.reply.messageId);
    for (const run of one.running.values()) run.abort();
    one.changes?.stop();
    hideUse(one);
  }

  const leaveOf = (one: Served, signal: AbortSignal) => {
    one.leave ??= askForLeave(one, signal, clock);
    return one.leave;
  };

  async function run(one: Served, call: ScreenCall, signal: AbortSignal): Promise<string> {
    const refused = one.refusal.signal;
    if (refused.aborted || !(await leaveOf(one, signal)) || refused.aborted) return REFUSED;
    one.changes ??= keepRecentChanges();
    showUse(one, takeBack);
    const { bot, asker } = one.reply;
    const output = await runScreenCall(
      { ...call, bot, asker, takeChanges: one.changes.take },
      AbortSignal.any([signal, refused]),
    );
    return refused.aborted ? REFUSED : output;
  }

  async function serve(one: Served, call: ScreenCall) {
    const controller = new AbortController();
    const { signal } = controller;
    one.running.set(call.id, controller);
    const about = { messageId: one.reply.messageId, id: call.id };
    /** The network may be away for a while: the call lives on until the backend drops it. */
    const insist = async <Result>(ask: () => Promise<Result>): Promise<Result | undefined> => {
      while (!signal.aborted) {
        try {
          return await ask();
        } catch {
          await wait(clock, AGAIN_MS);
        }
      }
    };
    let stayAlive = () => {};
    try {
      if (!document.hasFocus()) await wait(clock, UNUSED_MS);
      if (!(await insist(() => take(about)))) return;
      // It may have ended while the answer was on its way.
      if (signal.aborted) return;
      stayAlive = every(clock, ALIVE_MS, () => void take(about).catch(() => {}));
      const output = await run(one, call, signal);
      await insist(() => answer({ ...about, output }));
    } finally {
      stayAlive();
      one.running.delete(call.id);
    }
  }

  return {
    /** The living replies that use this screen, with the calls that wait. */
    update(replies: readonly ScreenReply[]) {
      const living = new Set(replies.map(({ messageId }) => messageId));
      for (const one of [...served.values()]) if (!living.has(one.reply.messageId)) finish(one);
      for (const reply of replies) {
        const one = served.get(reply.messageId) ?? begin(reply);
        const waiting = new Set(reply.calls.map(({ id }) => id));
        for (const [id, running] of one.running) if (!waiting.has(id)) running.abort();
        for (const call of reply.calls) {
          if (begun.has(call.id)) continue;
          begun.add(call.id);
          void serve(one, call);
        }
      }
    },

    end() {
      for (const one of [...served.values()]) finish(one);
    },
  };
}

async function askForLeave({ reply, refusal }: Served, signal: AbortSignal, clock: Clock) {
  if (reply.lent) return true;
  const late = new AbortController();
  const release = clock.after(LEAVE_MS, () => late.abort());
  const question = {
    bot: reply.bot,
    wish: 'use your screen',
    sentence: 'It reads what is on it and works the controls until its reply ends.',
  };
  const yes = await askPerson(question, AbortSignal.any([signal, late.signal]));
  release();
  if (!yes) refusal.abort();
  return yes;
}

function showUse(one: Served, takeBack: Backend['takeBack']) {
  const { messageId, botId, bot, lent } = one.reply;
  const { uses } = screenState.get();
  if (uses.some((use) => use.messageId === messageId)) return;
  const stop = () => {
    one.refusal.abort();
    // Or the next order would begin without a question.
    if (lent) takeBack(botId);
    one.changes?.stop();
    hideUse(one);
  };
  screenState.set({ uses: [...uses, { messageId, bot, stop }] });
}

function hideUse({ reply: { messageId } }: Served) {
  const { uses } = screenState.get();
  screenState.set({ uses: uses.filter((use) => use.messageId !== messageId) });
}
