/**
 * Asks services for connectors, and reaches nothing else.
 *
 * People name any address, and services lead on to others. So names are resolved here, and the very
 * address that was looked at is the one that is connected to: only public ones, by https, and each
 * redirect anew. The backend itself is the one exception.
 */
import { lookup } from 'node:dns/promises';
import { type IncomingMessage, request as plainRequest } from 'node:http';
import { request as secureRequest } from 'node:https';
import { Readable } from 'node:stream';
import ipaddr from 'ipaddr.js';
import { Refusal } from '#backend/local/shared/refusal.ts';

const TIME_MS = 30_000;
const MAX_BYTES = 5_000_000;
const MAX_HOPS = 5;

const REDIRECTS = [301, 302, 303, 307, 308];
const WITHOUT_BODY = [204, 205, 304];

/** All that another host learns after a redirect. Any other header may hold a secret. */
const HARMLESS = ['accept', 'content-type', 'mcp-protocol-version'];

export type SafeFetch = (address: string | URL, init?: RequestInit) => Promise<Response>;

type Options = {
  /** Where the backend is, and in tests what stands for services. */
  own: readonly string[];
  /** What goes to a host with each request, and to no other. */
  headersFor?: (url: URL) => Record<string, string>;
  timeMs?: number | undefined;
};

type Sent = { method: string; headers: Headers; body: Buffer | undefined; signal: AbortSignal };

export const unreachable = (message: string) => new Refusal(502, 'UNREACHABLE', message);

export function createSafeFetch({
  own,
  headersFor = () => ({}),
  timeMs = TIME_MS,
}: Options): SafeFetch {
  return async (address, { method = 'GET', headers, body, redirect = 'follow', signal } = {}) => {
    const limit = AbortSignal.timeout(timeMs);
    const given = new Response(body ?? null);
    const type = given.headers.get('content-type');
    const sent: Sent = {
      method,
      headers: new Headers(headers),
      body: body ? Buffer.from(await given.arrayBuffer()) : undefined,
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
    };
    if (type && !sent.headers.has('content-type')) sent.headers.set('content-type', type);

    let url = new URL(address);
    for (let hops = 0; ; hops++) {
      const hop = { ...sent, headers: new Headers(sent.headers) };
      for (const [name, value] of Object.entries(headersFor(url))) {
        if (!hop.headers.has(name)) hop.headers.set(name, value);
      }
      const response = await reach(url, hop, own);
      const to = REDIRECTS.includes(response.status) && response.headers.get('location');
      if (!to || redirect === 'manual') return response;
      await response.body?.cancel();
      if (redirect === 'error' || hops >= MAX_HOPS || !URL.canParse(to, url)) {
        throw unreachable('it leads on and on');
      }
      const next = new URL(to, url);
      if (response.status === 303 || (response.status < 303 && sent.method === 'POST')) {
        Object.assign(sent, { method: 'GET', body: undefined });
        sent.headers.delete('content-type');
      }
      if (next.origin !== url.origin) {
        if (sent.body) throw unreachable('it leads to another host');
        for (const name of [...sent.headers.keys()]) {
          if (!HARMLESS.includes(name)) sent.headers.delete(name);
        }
      }
      url = next;
    }
  };
}

async function reach(url: URL, sent: Sent, own: readonly string[]): Promise<Response> {
  const isOwn = own.includes(url.origin);
  if (url.protocol !== 'https:' && !isOwn) throw unreachable('it isn’t reached by https');
  const name = url.hostname.replace(/^\[|\]$/g, '');
  try {
    const host = isOwn ? name : await unlessLate(publicAddress(name), sent.signal);
    return await ask(url, host, sent);
  } catch (failure) {
    if (failure instanceof Refusal) throw failure;
    // Its own words may hold what was sent.
    throw unreachable(sent.signal.aborted ? 'it took too long' : 'no answer');
  }
}

/** The first address of a name that is open to everybody. */
async function publicAddress(name: string): Promise<string> {
  const found = ipaddr.isValid(name) ? [name] : (await lookup(name, { all: true })).map(byAddress);
  const open = found.find((address) => ipaddr.parse(address).range() === 'unicast');
  if (!open) throw unreachable('it leads to a private address');
  return open;
}

const byAddress = ({ address }: { address: string }) => address;

function unlessLate<Value>(work: Promise<Value>, signal: AbortSignal): Promise<Value> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason);
    if (signal.aborted) stop();
    signal.addEventListener('abort', stop, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop));
  });
}

function ask(url: URL, host: string, { method, headers, body, signal }: Sent): Promise<Response> {
  const isSecure = url.protocol === 'https:';
  const options = {
    host,
    port: url.port || (isSecure ? 443 : 80),
    path: url.pathname + url.search,
    method,
    signal,
    // None is kept for later: the next request looks at the address anew.
    agent: false,
    headers: {
      ...Object.fromEntries(headers),
      host: url.host,
      'accept-encoding': 'identity',
      ...(body && { 'content-length': body.length }),
    },
  } as const;
  const name = url.hostname;
  return new Promise((resolve, reject) => {
    const request = isSecure
      ? secureRequest({ ...options, ...(!ipaddr.isValid(name) && { servername: name }) })
      : plainRequest(options);
    request.on('response', (answer) => resolve(toResponse(answer)));
    request.on('error', reject);
    request.end(body);
  });
}

function toResponse(answer: IncomingMessage): Response {
  const { statusCode: status = 502, headers } = answer;
  const told = new Headers();
  for (const [name, value = ''] of Object.entries(headers)) {
    for (const each of [value].flat()) told.append(name, each);
  }
  if (WITHOUT_BODY.includes(status)) {
    answer.resume();
    return new Response(null, { status, headers: told });
  }
  const body = Readable.toWeb(Readable.from(upToLimit(answer))) as ReadableStream<Uint8Array>;
  return new Response(body, { status, headers: told });
}

async function* upToLimit(answer: IncomingMessage) {
  let size = 0;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > MAX_BYTES) throw unreachable('its answer is too long');
    yield piece;
  }
}
