/** Asks a model, and writes into the reply what it says while it says it. */
import { setTimeout as wait } from 'node:timers/promises';
import type Anthropic from '@anthropic-ai/sdk';
import type { APIError } from '@anthropic-ai/sdk';
import type { Turn } from '#backend/local/billing/tables.ts';
import { countAnswer } from '#backend/local/billing/turns.ts';
import { keyOf } from '#backend/local/minds/keys.ts';
import type { Limits } from '#backend/local/minds/limits.ts';
import { openClient, sayServiceFailure } from '#backend/local/minds/service.ts';
import { createTextWriter } from '#backend/local/minds/text-writer.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { ToolResult } from '#backend/local/replies/tool.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

const FIRST_WAIT_MS = 1_000;
const BUSY = new Set(['overloaded_error', 'api_error', 'rate_limit_error', 'timeout_error']);
/** Roughly how many letters a token has. */
const TOKEN = 4;

const SOON_MS = 100;
const MOST_REST_MS = 50;

type Question = Anthropic.MessageStreamParams;

type Heard = { message: Anthropic.Message; results: Anthropic.ToolResultBlockParam[] };

const CUT =
  "This call was cut off, since the answer got too long, and wasn't run. Do it in smaller steps.";
const ENOUGH = "This call wasn't run: what one request may take is used up.";

/**
 * Tries again for a while, as long as nothing of an answer has come. One that breaks off is asked for once
 * more, unless a tool has run for it: people would pay for the whole turn again if they had to do that.
 */
export async function hearAnswer(
  asked: Asked,
  desk: Desk,
  question: Question,
  limits: Limits,
): Promise<Heard> {
  const { backend, replyId } = asked;
  const service = backend.modelService;
  const start = desk.reply.read().parts.length;
  let until = performance.now() + service.patienceMs;
  let hasBroken = false;
  for (let wait = FIRST_WAIT_MS; ; wait *= 2) {
    // Somebody may have taken it back since the last answer.
    const key = keyOf(backend, backend.tables.turns.get(replyId)?.key ?? '');
    if (key === undefined) throw new Refusal(403, 'NO_KEY', 'The model key was removed.');
    const client = await openClient(service, key);
    const calls = createCalls(desk, limits);
    try {
      return await hear(asked, desk, client, question, calls);
    } catch (failure) {
      if (failure instanceof Refusal) throw failure;
      const hasRun = calls.results.length > 0;
      calls.show();
      // Fails by itself where it is the reply that has ended.
      const hasBegun = desk.reply.read().parts.length > start || hasRun;
      const asksFor = waitOf(failure, wait);
      const isOver = hasBegun ? hasRun || hasBroken : performance.now() + (asksFor ?? 0) > until;
      if (isOver || asksFor === undefined) {
        throw new Refusal(502, 'NO_ANSWER', sayServiceFailure(failure, hasBegun));
      }
      if (hasBegun) {
        desk.reply.cut(start);
        hasBroken = true;
        until = performance.now() + service.patienceMs;
      }
      await desk.reply.pause(asksFor);
    }
  }
}

async function hear(
  asked: Asked,
  desk: Desk,
  client: Anthropic,
  question: Question,
  calls: ReturnType<typeof createCalls>,
): Promise<Heard> {
  const writer = createTextWriter(desk.reply);
  const meter = createMeter();
  const turn = asked.backend.tables.turns.get(asked.replyId);
  const { signal } = desk;
  function count() {
    const taken = meter.taken();
    try {
      if (taken && turn) keepUse(asked, turn, question.model, taken);
    } catch {
      // It couldn't be saved, which has been logged. A listener that throws would end the program.
    }
  }
  // At once: where the program ends, nothing can be kept a moment later.
  signal.addEventListener('abort', count);
  const stream = client.messages.stream(question, { signal });
  try {
    for await (const event of stream) {
      meter.read(event);
      if (event.type === 'content_block_start') {
        // Nothing is missing of a call that something follows.
        await calls.run();
        if (event.content_block.type === 'tool_use') calls.begin(event.content_block);
      } else if (event.type === 'content_block_delta') {
        if (event.delta.type === 'text_delta') writer.write(event.delta.text);
        if (event.delta.type === 'input_json_delta') calls.write(event.delta.partial_json);
      } else if (event.type === 'content_block_stop') writer.end();
    }
    const message = await stream.finalMessage();
    if (!message.stop_reason) throw new Error('It ended before its end');
    if (message.stop_reason === 'max_tokens') calls.drop();
    else await calls.run();
    return { message, results: calls.results };
  } finally {
    signal.removeEventListener('abort', count);
    if (!signal.aborted) count();
  }
}

type Taken = NonNullable<ReturnType<ReturnType<typeof createMeter>['taken']>>;

function keepUse(
  { backend, bot, replyId, placeId }: Asked,
  turn: Turn,
  model: string,
  taken: Taken,
) {
  const { tables, records, now } = backend;
  const id = crypto.randomUUID();
  const tokens = Object.values(taken).reduce((sum, count) => sum + count, 0);
  records.together(() => {
    const payer_id = turn.key ?? '';
    tables.modelUses.set(id, { at: now(), reply_id: replyId, payer_id, model, ...taken });
    countAnswer(backend, id, { turn, botId: bot.id, placeId }, tokens);
  });
}

/** The calls of tools in an answer. One is under way at a time. */
function createCalls(desk: Desk, limits: Limits) {
  const results: Heard['results'] = [];
  let call:
    | { id: string; name: string; input: string; at: number; step: number | undefined }
    | undefined;

  function end({ text, failed = false }: ToolResult) {
    if (!call) return;
    results.push({ type: 'tool_result', tool_use_id: call.id, content: text, is_error: failed });
    call = undefined;
  }

  /** The step of a call that isn't there as a whole. */
  function show() {
    if (call) call.step ??= desk.begin(call.name);
  }

  return {
    results,
    show,
    begin({ id, name }: Anthropic.ToolUseBlock) {
      call = { id, name, input: '', at: performance.now(), step: undefined };
    },
    write(piece: string) {
      if (!call) return;
      call.input += piece;
      // What it is to do may take a minute to write. Most is there at once, and shows as a whole.
      if (performance.now() - call.at > SOON_MS) show();
    },
    async run() {
      if (!call) return;
      if (!limits.takeCall()) return end({ text: ENOUGH, failed: true });
      const began = performance.now();
      end(await desk.use(call.name, parse(call.input), call.step));
      // A model may call a thousand at once, and everybody else wants their turn.
      await wait(Math.min((performance.now() - began) * 2, MOST_REST_MS));
    },
    /** Half of what it was to do may be missing. */
    drop() {
      if (call) end(desk.fail(call.name, CUT, call.step));
    },
  };
}

/** What can't be read is for the tool to refuse. */
function parse(json: string): unknown {
  try {
    return JSON.parse(json || '{}');
  } catch {
    return undefined;
  }
}

/** Counts what an answer takes. One that is broken off doesn't tell how much it has written. */
function createMeter() {
  let usage: Anthropic.Usage | undefined;
  let letters = 0;
  return {
    read(event: Anthropic.MessageStreamEvent) {
      if (event.type === 'message_start') usage = event.message.usage;
      else if (event.type === 'content_block_delta') letters += lengthOf(event.delta);
      else if (event.type === 'message_delta' && usage) {
        usage = { ...usage, output_tokens: event.usage.output_tokens };
        letters = 0;
      }
    },
    taken: () =>
      usage && {
        input: usage.input_tokens,
        cached: usage.cache_creation_input_tokens ?? 0,
        reused: usage.cache_read_input_tokens ?? 0,
        output: Math.max(usage.output_tokens, Math.ceil(letters / TOKEN)),
      },
  };
}

function lengthOf(delta: Anthropic.RawContentBlockDelta): number {
  if (delta.type === 'text_delta') return delta.text.length;
  if (delta.type === 'input_json_delta') return delta.partial_json.length;
  return delta.type === 'thinking_delta' ? delta.thinking.length : 0;
}

/** How long to wait before it is worth asking again, if it is at all. */
function waitOf(failure: unknown, usual: number): number | undefined {
  const { status, headers, type } = failure as Partial<APIError>;
  // Within an answer, a failure has no status; where the connection broke, it has no type either.
  const isPassing =
    status === undefined ? !type || BUSY.has(type) : status === 429 || status >= 500;
  if (!isPassing) return;
  const seconds = Number(headers?.get('retry-after') ?? 0);
  return Math.max(usual, seconds * 1_000 || 0);
}
