import { restTurn } from '#backend/local/billing/turns.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import { openReply } from '#backend/local/replies/open-reply.ts';
import { shorten } from '#backend/local/replies/shorten.ts';
import { showHidden } from '#backend/local/replies/show-hidden.ts';
import type { BotTool, Question, ToolResult } from '#backend/local/replies/tool.ts';
import { BadInput, Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { ReplyPart } from '#backend/records/bot-reply.ts';

const STEP_MS = 600;
// Quick enough to wait for, and slow enough to stop a long one.
const PIECE_MS = 100;
const PIECE = /(?:\S+\s*){1,2}/g;

/** What a reply keeps of a command or an output: it is kept anew with every change. */
const SHOWN = 2_000;
const HEARD = 8_000;
const MAX_NAME = 64;

export type Desk = ReturnType<typeof createDesk>;

/** Where a bot writes its reply, part by part. Everything fails once the signal is aborted. */
export function createDesk(asked: Asked, tools: Record<string, BotTool>, signal: AbortSignal) {
  const reply = openReply(asked.backend, asked.replyId, signal);
  const decisions = new Map<string, (by: Account | undefined) => void>();
  const pause = () => reply.pause(STEP_MS);
  const toolOf = (name: string) => (Object.hasOwn(tools, name) ? tools[name] : undefined);

  /** Shows that a tool is called, while what it is to do may still be on its way. */
  const begin = (name: string) => show({ ...stepOf(name), status: 'running' }, undefined);

  /** Resolves once somebody has decided, with who agreed. */
  function ask(key: string, question: Question, index?: number): Promise<Account | undefined> {
    // Beside words, the card shows no reason of its own.
    const what = showHidden([question.what, question.why].filter(Boolean).join('. '));
    const part = { type: 'approval', key, what, status: 'pending' } as const;
    if (index === undefined) reply.add(part);
    else reply.put(index, part);
    restTurn(asked.backend, asked.replyId, true);
    return new Promise((resolve, reject) => {
      decisions.set(key, (by) => {
        restTurn(asked.backend, asked.replyId, false);
        resolve(by);
      });
      signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
  }

  /** Shows a step, in its place where it has one. */
  function show(step: Step & { status: StepStatus; output?: string }, index: number | undefined) {
    if (toolOf(step.tool)?.isQuiet) return;
    if (index === undefined) return reply.add(step);
    reply.put(index, step);
    return index;
  }

  /** Shows how a step went, and cuts to size what the bot hears. */
  function finish(
    step: Step,
    { text, failed, code }: ToolResult,
    index: number | undefined,
  ): ToolResult {
    const status = failed ? 'error' : 'done';
    const isShown = failed || !toolOf(step.tool)?.isConfidential;
    show({ ...step, status, ...(isShown && { output: shorten(text, SHOWN) }) }, index);
    const heard = shorten(text, toolOf(step.tool)?.heard ?? HEARD);
    return { text: heard, failed, ...(code !== undefined && { code }) };
  }

  return {
    signal,
    reply,
    pause,
    begin,
    ask,
    tools,

    /**
     * Uses a tool: checks the input, shows the step, asks where somebody has to agree, and answers in
     * words, also when it failed. It throws only when the reply itself has ended.
     */
    async use(name: string, input: unknown, begun?: number): Promise<ToolResult> {
      const tool = toolOf(name);
      let step = stepOf(name);
      let index = begun;
      try {
        if (!tool) throw new Refusal(404, 'NOT_FOUND', `There is no tool "${step.tool}".`);
        const checked = tool.input.safeParse(input);
        if (!checked.success) throw new BadInput(checked.error.issues);
        const call = { ...asked, reply, signal };
        step = stepOf(name, shorten(tool.arg?.(checked.data) ?? '', SHOWN));
        const question = await tool.asks?.(checked.data, call);
        const { look } = question ?? {};
        if (look) finish(stepOf('exec', look.command), { text: look.says }, undefined);
        const by = question && (await ask(crypto.randomUUID(), question, index));
        if (question) {
          // The question stands where the step began.
          index = undefined;
          // Scripts pass it on to people as it is.
          if (!by) return { text: 'Somebody said no to that.', failed: true, code: 'DECLINED' };
          // While they thought about it, a name may have come to mean something else.
          const now = await tool.asks?.(checked.data, call);
          if (now && (now.what !== question.what || now.look?.says !== look?.says)) {
            throw hasChanged();
          }
        }
        index = show({ ...step, status: 'running' }, index);
        const answer = await tool.run(checked.data, { ...call, by });
        return finish(step, typeof answer === 'string' ? { text: answer } : answer, index);
      } catch (failure) {
        signal.throwIfAborted();
        const code = failure instanceof Refusal ? { code: failure.code } : {};
        return finish(step, { text: inWords(failure), failed: true, ...code }, index);
      }
    },

    /** Ends the step of a call that can't be run. */
    fail: (name: string, text: string, begun?: number) =>
      finish(stepOf(name), { text, failed: true }, begun),

    async say(text: string) {
      const index = reply.read().parts.length;
      let said = '';
      for (const piece of text.match(PIECE) ?? []) {
        said += piece;
        reply.put(index, { type: 'text', text: said });
        await reply.pause(PIECE_MS);
      }
    },

    /** Shows what is being done, then does it. Without an output it has failed. */
    async step(tool: string, arg: string, work: () => string | undefined): Promise<boolean> {
      const step = { type: 'step', tool, arg } as const;
      const index = reply.add({ ...step, status: 'running' });
      await pause();
      const output = work();
      const failed = output === undefined;
      reply.put(index, failed ? { ...step, status: 'error' } : { ...step, status: 'done', output });
      return !failed;
    },

    /** Gives how to tick the next step off. */
    plan(texts: string[]): () => void {
      const index = reply.read().parts.length;
      let done = 0;
      const show = () =>
        reply.put(index, {
          type: 'plan',
          steps: texts.map((text, place) => ({
            text,
            status: place < done ? 'done' : place === done ? 'active' : 'pending',
          })),
        });
      show();
      return () => {
        done++;
        show();
      };
    },

    decide: (key: string, by: Account | undefined) => decisions.get(key)?.(by),
    beat: reply.beat,
  };
}

type StepStatus = Extract<ReplyPart, { type: 'step' }>['status'];
type Step = ReturnType<typeof stepOf>;

const stepOf = (name: string, arg = '') =>
  ({ type: 'step', tool: name.slice(0, MAX_NAME), arg }) as const;

const hasChanged = () =>
  new Refusal(409, 'CHANGED', "That isn't what somebody agreed to any more. Nothing was done.");

/** What a bot is told of a failure. What nobody expected goes to the console. */
function inWords(failure: unknown): string {
  if (!(failure instanceof Refusal)) {
    console.error('[backend]', failure);
    return "That didn't work: something went wrong on the backend.";
  }
  const issues = failure instanceof BadInput ? failure.issues : [];
  return [failure.message, ...issues.map(({ path, message }) => `${path}: ${message}`)].join('\n');
}
