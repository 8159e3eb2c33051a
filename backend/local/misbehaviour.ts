import type { Answer } from '#backend/local/web/answer.ts';
import { json } from '#backend/local/web/answer.ts';
import type { RpcReply } from '#realtime/rpc.ts';

type Trouble = {
  /**
   * What it befalls: the end of the path, such as "messages.send", for one person alone with their
   * token before it ("<token>/rpc/messages.send"); every answer where not given.
   */
  to?: string;
  /**
   * "drop" does the work and cuts the connection; "hold" does it and answers when told to behave.
   * A code is answered in place of the work; with `late`, when told to behave.
   */
  how: 'drop' | 'hold' | { status: number; code: string; message?: string; late?: boolean };
  /** Only every so many answers. */
  every?: number;
  /** Only so many times. */
  times?: number;
};

/** What goes wrong with answers, for tests. */
export function createMisbehaviour() {
  let troubles: { trouble: Trouble; seen: number; done: number }[] = [];
  let release = () => {};
  let held = new Promise<void>((resolve) => {
    release = resolve;
  });

  return {
    misbehave(trouble: Trouble) {
      troubles.push({ trouble, seen: 0, done: 0 });
    },

    /** Ends all trouble, and lets out what was held back. */
    behave() {
      troubles = [];
      release();
      held = new Promise((resolve) => {
        release = resolve;
      });
    },

    /** Answers a request as told: nothing for a connection to cut. */
    async apply(path: string, work: () => Promise<Answer>): Promise<Answer | undefined> {
      const how = troubles.find((entry) => strikes(entry, path))?.trouble.how;
      if (typeof how === 'object') {
        const { status, code, message = `As told: ${code}`, late } = how;
        if (late) await held;
        return json(
          { code, error: { code, message } } satisfies RpcReply & { code: string },
          status,
        );
      }
      const wait = held;
      const answer = await work();
      if (how === 'hold') await wait;
      return how === 'drop' ? undefined : answer;
    },
  };
}

export type Misbehaviour = ReturnType<typeof createMisbehaviour>;

function strikes(entry: { trouble: Trouble; seen: number; done: number }, path: string): boolean {
  const { to = '', every = 1, times = Number.POSITIVE_INFINITY } = entry.trouble;
  if (!path.endsWith(to) || entry.done >= times || ++entry.seen % every) return false;
  entry.done++;
  return true;
}
