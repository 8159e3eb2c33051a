/**
 * The calls of bots that wait for somebody's screen.
 *
 * They live as long as the process, as the replies do that made them. What a screen answers goes to the
 * bot alone: the whole channel reads the reply.
 */
import { authorName } from '#backend/local/people/people.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { sees } from '#backend/local/shared/rights.ts';
import type { ScreenCall, ScreenCallKind, ScreenReply } from '#backend/records/screen-call.ts';

/** A reply that has used a person's screen, until it ends. */
type Living = Omit<ScreenReply, 'calls'> & {
  personId: string;
  /** What the person has to see for the bot to use their screen. */
  placeId: string;
};

type Waiting = ScreenCall & {
  reply: Living;
  since: number;
  /** The window that runs it, and when that was last heard of. */
  window?: { id: string; at: number };
  answer(output: string): void;
  fail(why: string): void;
};

export type ScreenCalls = ReturnType<typeof createScreenCalls>;

/** As long as a step that waits for a yes, and then some. */
const ANSWER_MS = 10 * 60_000;
/** A hidden window gives a sign once a minute. */
const LOST_MS = 90_000;

const known = new WeakMap<object, ScreenCalls>();

/** Those of this backend: its tools make them, and its procedures answer. */
export function screenCallsOf(backend: Backend): ScreenCalls {
  let calls = known.get(backend.tables);
  if (!calls) {
    calls = createScreenCalls(backend);
    known.set(backend.tables, calls);
  }
  return calls;
}

function createScreenCalls({ tables, hub, now }: Backend) {
  const waiting = new Map<string, Waiting>();
  const living = new Set<Living>();
  const tell = ({ personId }: Living) => hub.fire(`screen:user:${personId}`);

  function livingReply(at: ToolCall, personId: string, lent: boolean) {
    const { replyId: messageId, bot } = at;
    for (const one of living) {
      if (one.messageId === messageId && one.personId === personId) return one;
    }
    const placeId = lent ? bot.channel_id : at.placeId;
    const reply = {
      ...{ messageId, botId: bot.id, bot: bot.name, lent, personId, placeId },
      ...(lent && { asker: authorName(tables, at.asker._id) }),
    };
    living.add(reply);
    return reply;
  }

  return {
    /** Shows the call in the reply, and waits for what the screen answers. */
    async ask(
      at: ToolCall,
      call: ScreenCallKind,
      input: string,
      { personId, lent }: { personId: string; lent: boolean },
    ): Promise<string> {
      const id = crypto.randomUUID();
      const part = { type: 'screen_call', id, call, input } as const;
      const index = at.reply.add({ ...part, status: 'waiting' });
      const reply = livingReply(at, personId, lent);
      let leave = () => {};
      try {
        const output = await new Promise<string>((answer, reject) => {
          const cancel = () => reject(at.signal.reason);
          at.signal.addEventListener('abort', cancel, { once: true });
          leave = () => at.signal.removeEventListener('abort', cancel);
          const fail = (why: string) => reject(new Refusal(408, 'NO_ANSWER', why));
          waiting.set(id, { id, call, input, reply, since: now(), answer, fail });
          tell(reply);
        });
        at.reply.put(index, { ...part, status: 'done' });
        return output;
      } catch (failure) {
        if (!at.signal.aborted) at.reply.put(index, { ...part, status: 'error' });
        throw failure;
      } finally {
        leave();
        waiting.delete(id);
        tell(reply);
      }
    },

    /** What a person's windows have to know: also of replies that are between two calls. */
    of: (personId: string): ScreenReply[] =>
      [...living]
        .filter((reply) => reply.personId === personId)
        .map(({ messageId, botId, bot, lent, asker }) => ({
          ...{ messageId, botId, bot, lent, ...(asker !== undefined && { asker }) },
          calls: [...waiting.values()]
            .filter(({ reply }) => reply.messageId === messageId && reply.personId === personId)
            .map(({ id, call, input }) => ({ id, call, input })),
        })),

    /** The reply has ended. */
    end(messageId: string) {
      for (const reply of living) {
        if (reply.messageId !== messageId) continue;
        living.delete(reply);
        tell(reply);
      }
    },

    /** The first window that asks gets it, and says again that it is still there. */
    take(personId: string, id: string, window: string): boolean {
      const one = waiting.get(id);
      if (one?.reply.personId !== personId || (one.window && one.window.id !== window))
        return false;
      one.window = { id: window, at: now() };
      return true;
    },

    answer(personId: string, id: string, output: string) {
      const one = waiting.get(id);
      if (one?.reply.personId === personId) one.answer(output);
    },

    /** The person took their screen back from a bot. */
    takeBack(personId: string, botId: string) {
      for (const { reply, fail } of waiting.values()) {
        if (reply.lent && reply.personId === personId && reply.botId === botId) {
          fail('They took their screen back.');
        }
      }
    },

    /** Fails what nobody answers any more, or was asked of somebody who has left. */
    lookAround() {
      for (const { reply, since, window, fail } of waiting.values()) {
        if (!sees(tables, reply.personId, reply.placeId)) {
          fail("They aren't here any more, so their screen is left alone.");
        } else if (window && now() - window.at > LOST_MS) {
          fail(
            'Their window closed while it worked on this, so some of it may be done. Look at the screen before you go on.',
          );
        } else if (now() - since > ANSWER_MS) {
          fail('Nobody answered at their screen. Ask them to open Plenora, or do without.');
        }
      }
    },
  };
}
