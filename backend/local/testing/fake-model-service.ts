import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type Anthropic from '@anthropic-ai/sdk';

export const GOOD_KEY = 'sk-ant-good-7Qw2';

export type Asked = Anthropic.MessageCreateParams;

type Block = string | { use: string; input: unknown };

/** What it is to do with one request, and what goes wrong. */
export type Told =
  | {
      /** Texts, and calls of tools. */
      blocks: Block[];
      /**
       * Within the last block: the connection breaks, nothing more comes, or the token limit is reached.
       * Or it is too busy before the first one.
       */
      fault?: 'breaks' | 'hangs' | 'limit' | 'busy';
    }
  | { status: number; type: string; message: string; retryAfter?: number }
  /** As without a network. */
  | 'away';

/** What to do may depend on what is asked. */
export type Telling = Told | ((asked: Asked) => Told);

/** Stands in for the service: it streams what it is told to, and fails as told. */
export async function startFakeModelService() {
  const told: Telling[] = [];
  const asked: Asked[] = [];
  const open = new Set<ServerResponse>();
  let key = GOOD_KEY;

  async function answer(request: IncomingMessage, response: ServerResponse) {
    let body = '';
    for await (const piece of request) body += piece;
    if (request.headers.authorization !== `Bearer ${key}`) {
      return fail(response, {
        status: 401,
        type: 'authentication_error',
        message: 'invalid x-api-key',
      });
    }
    if (request.url?.startsWith('/v1/models')) {
      response.setHeader('content-type', 'application/json');
      response.end(JSON.stringify({ data: [], has_more: false }));
      return;
    }
    const params: Asked = JSON.parse(body);
    asked.push(params);
    open.add(response);
    response.on('close', () => open.delete(response));
    const next = told.shift() ?? { blocks: ['Nothing more.'] };
    const now = typeof next === 'function' ? next(params) : next;
    if (now === 'away') response.destroy();
    else if ('status' in now) fail(response, now);
    else await stream(response, params.model, now);
  }

  const server = createServer((request, response) => {
    // Whoever asked may be gone by now.
    answer(request, response).catch(() => response.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Answers the next requests like this, one after the other; what it was told before is forgotten. */
    tell: (...next: typeof told) => void told.splice(0, told.length, ...next),
    /** All requests for an answer, oldest first. */
    asked,
    /** How many answers are still on their way. */
    open: () => open.size,
    /** The good key is no good any more, or is again. */
    revoke(on = true) {
      key = on ? '' : GOOD_KEY;
    },
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

function fail(response: ServerResponse, told: Extract<Told, { status: number }>) {
  const { status, type, message, retryAfter } = told;
  response.writeHead(status, {
    'content-type': 'application/json',
    ...(retryAfter && { 'retry-after': `${retryAfter}` }),
  });
  response.end(JSON.stringify({ type: 'error', error: { type, message } }));
}

async function stream(
  response: ServerResponse,
  model: string,
  { blocks, fault }: Extract<Told, { blocks: Block[] }>,
) {
  const send = (type: string, data: object) =>
    response.write(`event: ${type}\ndata: ${JSON.stringify({ type, ...data })}\n\n`);
  response.writeHead(200, { 'content-type': 'text/event-stream' });
  const usage = { input_tokens: 100, output_tokens: 1 };
  const message = { id: 'm', type: 'message', role: 'assistant', content: [], model, usage };
  send('message_start', { message: { ...message, stop_reason: null, stop_sequence: null } });
  if (fault === 'busy') {
    send('error', { error: { type: 'overloaded_error', message: 'Overloaded' } });
    response.end();
    return;
  }

  for (const [index, block] of blocks.entries()) {
    const isText = typeof block === 'string';
    const whole = isText ? block : JSON.stringify(block.input);
    const isLast = index === blocks.length - 1;
    const said = fault && isLast ? whole.slice(0, whole.length / 2) : whole;
    const content_block = isText
      ? { type: 'text', text: '' }
      : { type: 'tool_use', id: crypto.randomUUID(), name: block.use, input: {} };
    send('content_block_start', { index, content_block });
    for (const piece of said.match(/.{1,20}/gs) ?? []) {
      const delta = isText
        ? { type: 'text_delta', text: piece }
        : { type: 'input_json_delta', partial_json: piece };
      send('content_block_delta', { index, delta });
      // A long input comes at once; texts are for watching.
      if (isText) await wait(2);
    }
    if (isLast && fault === 'hangs') return;
    if (isLast && fault === 'breaks') {
      // What was said before has to arrive.
      await wait(50);
      response.destroy();
      return;
    }
    send('content_block_stop', { index });
  }
  const calls = blocks.some((block) => typeof block !== 'string');
  const stop_reason = fault === 'limit' ? 'max_tokens' : calls ? 'tool_use' : 'end_turn';
  send('message_delta', {
    delta: { stop_reason, stop_sequence: null },
    usage: { output_tokens: 50 },
  });
  send('message_stop', {});
  response.end();
}
