/**
 * The one agent of this window: for bots that help the person, and for the app's own forms.
 *
 * Made as early as possible, since it only hears of what changes from then on.
 */
import { askPerson } from '#src/bot-screen/ask-person.ts';
import { callerName, callerNow } from '#src/bot-screen/caller.ts';
import { point, ring } from '#src/bot-screen/pointer.ts';
import { isPutBack } from '#src/bot-screen/put-back.ts';
import { stays } from '#src/bot-screen/stays.ts';
import { wishOf } from '#src/bot-screen/wish.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { registerTools } from '#weftkit/core/page/agent/register-tools.ts';

const ASK_MS = 120_000;

export const screen = createAgent({
  timeout: ASK_MS,
  async allow(step, { signal, element }) {
    // The person wants it back: nobody has to show or ask them.
    if (isPutBack(step)) return true;
    await point(step.ref, element, signal);
    const caller = callerNow();
    const others =
      step.confirm || caller?.agreed || !stays(step, element) ? undefined : caller?.others;
    if (!step.confirm && !others) return true;
    ring(element, true);
    const wish = others ? others.order : wishOf(step);
    const sentence =
      step.confirm ??
      `${others?.asker} asks for this on the screen that you lend. It may stay, or reach others.`;
    try {
      const yes = await askPerson({ bot: callerName(), wish, sentence, element }, signal);
      if (caller && others && yes) caller.agreed = true;
      return yes;
    } finally {
      ring(undefined);
    }
  },
});

// An assistant of the browser's own asks as a bot does.
if (typeof document !== 'undefined') registerTools(screen, { allow: () => true });
