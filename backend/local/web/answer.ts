import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Backend } from '#backend/local/shared/backend.ts';
import { BadInput, Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { RpcReply } from '#realtime/rpc.ts';

/** A request, and who makes it. */
export type Visit = {
  backend: Backend;
  request: IncomingMessage;
  url: URL;
  /** What follows the route's own path. */
  rest: string;
  me: Account | undefined;
  /** The session that the bearer token stands for. */
  session: string | undefined;
};

export type Answer = {
  status: number;
  headers?: Record<string, string>;
  body?: string | Buffer;
  /** Goes on writing by itself, in place of a body. */
  stream?: (response: ServerResponse) => void;
};

/**
 * For whatever is no page. Browsers make one of it all the same, and an app that finds an empty page on its
 * own host, without a policy, has that page do what it may not do itself.
 */
export const NO_PAGE = { 'content-security-policy': "default-src 'none'; sandbox" };

export const json = (value: unknown, status = 200, headers?: Record<string, string>): Answer => ({
  status,
  headers: { 'content-type': 'application/json', ...headers },
  body: JSON.stringify(value),
});

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** A failure as the client reads it. What nobody expected goes to the console, not over the wire. */
export function failureAnswer(failure: unknown): Answer {
  if (failure instanceof Refusal) {
    const { status, code, message } = failure;
    const issues = failure instanceof BadInput ? failure.issues : undefined;
    return json({ error: { code, message, issues } } satisfies RpcReply, status);
  }
  // The address has a % that begins no character.
  if (failure instanceof URIError) return failureAnswer(unreadable());
  console.error('[backend]', failure);
  const error = { code: 'INTERNAL', message: 'Something went wrong on the backend.' };
  return json({ error } satisfies RpcReply, 500);
}

/**
 * The whole body.
 *
 * One that is too big is still read to its end: a browser that is cut off while it sends never sees
 * the answer.
 */
export async function readBody(request: IncomingMessage, limit = 1_000_000): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of request as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size <= limit) chunks.push(chunk);
    }
  } catch {
    // Broken off, such as an upload that is taken back. Nobody reads this answer.
    throw unreadable();
  }
  if (size > limit) throw new Refusal(413, 'TOO_BIG', 'That is too big.');
  return Buffer.concat(chunks);
}

/** What a page's form has sent. */
export const readForm = async (request: IncomingMessage) =>
  new URLSearchParams((await readBody(request)).toString());

/** A JSON body; nothing for an empty one. */
export async function readInput(request: IncomingMessage): Promise<unknown> {
  const text = (await readBody(request)).toString();
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    throw unreadable();
  }
}

const unreadable = () => new Refusal(400, 'BAD_REQUEST', "That can't be read.");
