/** Asks the services that connectors lead to: which tools they have, and to use one of them. */
import type { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { findLink, type Link, learn } from '#backend/local/connectors/links.ts';
import { reachedHere } from '#backend/local/connectors/own-address.ts';
import { createSafeFetch, unreachable } from '#backend/local/connectors/safe-fetch.ts';
import type { SignIns } from '#backend/local/connectors/sign-in.ts';
import { openSignIn } from '#backend/local/connectors/sign-in.ts';
import type { ConnectorRow, KeptTool } from '#backend/local/environments/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { takesIn } from '#common/environment.ts';

const MAX_TOOLS = 200;
const MAX_WORDS = 1_000;
const MAX_INPUT = 20_000;
const CHECK_MS = 15_000;
const USE_MS = 60_000;

const NEEDS_SIGN_IN = new Refusal(401, 'NEEDS_SIGN_IN', 'It needs a sign-in.');

export type Services = ReturnType<typeof createServices>;

export function createServices(backend: Backend, signIns: SignIns) {
  const { tables, safe } = backend;
  let isOver = false;

  /** The environment's secrets, opened, for the hosts that they are for. */
  const secretsOf = ({ environment }: Link) =>
    tables.secrets
      .filter(({ environment_id }) => environment_id === environment.id)
      .flatMap(({ sealed, ...secret }) => {
        const value = safe.open(sealed);
        return value === undefined ? [] : [{ ...secret, value }];
      });

  async function open<Result>(
    link: Link,
    timeMs: number,
    work: (client: Client) => Promise<Result>,
    token: string | undefined,
  ): Promise<Result> {
    const [{ Client: Opened }, { StreamableHTTPClientTransport }] = await Promise.all([
      import('@modelcontextprotocol/sdk/client/index.js'),
      import('@modelcontextprotocol/sdk/client/streamableHttp.js'),
    ]);
    const secrets = secretsOf(link);
    const fetchSafely = createSafeFetch({
      own: reachedHere(backend, link.url),
      timeMs,
      headersFor: (url) =>
        Object.fromEntries(
          secrets
            .filter(({ hosts }) => hosts.some((host) => takesIn(host, url)))
            .map(({ header, prefix, value }) => [header, prefix ? `${prefix} ${value}` : value]),
        ),
    });
    const transport = new StreamableHTTPClientTransport(new URL(link.url), {
      // Nothing is heard from it but answers: no line stays open for more. Some hang up before they answer,
      // and go on for whoever comes back with the number of the last thing heard.
      fetch: async (to, init) =>
        init?.method === 'GET' && !new Headers(init.headers).has('last-event-id')
          ? new Response(null, { status: 405 })
          : fetchSafely(to, init),
      ...(token && { requestInit: { headers: { authorization: `Bearer ${token}` } } }),
    });
    const client = new Opened({ name: 'Plenora', version: '1' });
    try {
      await client.connect(transport, { timeout: timeMs });
      return await work(client);
    } finally {
      const ended = transport.sessionId ? transport.terminateSession() : Promise.resolve();
      // It forgets by itself whom it doesn't hear from.
      ended.catch(() => {}).finally(() => client.close().catch(() => {}));
    }
  }

  /** Fails with words of our own: a service's may hold what it was sent. */
  async function ask<Result>(
    link: Link,
    timeMs: number,
    work: (client: Client) => Promise<Result>,
  ): Promise<Result> {
    const token = await signIns.tokenOf(link);
    try {
      return await open(link, timeMs, work, token);
    } catch (failure) {
      if (!isUnauthorized(failure)) throw inWords(failure);
      const now = findLink(backend, link.environment.id, link.name);
      // It may lead to another service by now, whose token is none of this one's business.
      const renewed = now?.url === link.url ? await signIns.tokenOf(now, token) : undefined;
      if (!renewed) throw NEEDS_SIGN_IN;
      try {
        return await open(link, timeMs, work, renewed);
      } catch (again) {
        throw isUnauthorized(again) ? NEEDS_SIGN_IN : inWords(again);
      }
    }
  }

  /** Nothing that was entered or issued comes back in an answer. */
  function withoutSecrets(link: Link, text: string): string {
    const { tokens, client } = openSignIn(backend, link) ?? {};
    const values = [
      ...secretsOf(link).map(({ value }) => value),
      tokens?.access_token,
      tokens?.refresh_token,
      client?.client_secret,
    ];
    return values.reduce<string>(
      (left, value) => (value ? left.replaceAll(value, '•••') : left),
      text,
    );
  }

  async function readTools(link: Link): Promise<KeptTool[]> {
    const { ListToolsResultSchema } = await import('@modelcontextprotocol/sdk/types.js');
    return ask(link, CHECK_MS, async (client) => {
      const tools: KeptTool[] = [];
      const until = performance.now() + CHECK_MS;
      let cursor: string | undefined;
      let pages = 0;
      do {
        // Each page may come in time, and all of them take an hour.
        if (performance.now() > until) throw unreachable('it took too long');
        const page = await client.request(
          { method: 'tools/list', ...(cursor && { params: { cursor } }) },
          ListToolsResultSchema,
          { timeout: CHECK_MS },
        );
        pages++;
        if (tools.length + page.tools.length > MAX_TOOLS || pages > MAX_TOOLS) {
          throw unreachable(`it has more than ${MAX_TOOLS} tools`);
        }
        for (const { name, description, annotations, inputSchema } of page.tools) {
          const size = JSON.stringify(inputSchema).length;
          // It is called by its whole name. One that long is no name.
          if (name.length > MAX_WORDS) continue;
          tools.push({
            name,
            ...(description && {
              description: withoutSecrets(link, description).slice(0, MAX_WORDS),
            }),
            ...(annotations?.readOnlyHint === true && { readOnly: true }),
            input: size > MAX_INPUT ? { type: 'object' } : inputSchema,
          });
        }
        cursor = page.nextCursor;
      } while (cursor);
      return tools;
    });
  }

  return {
    /** Who still waits for an answer keeps nothing of it. */
    close() {
      isOver = true;
    },

    /** Finds out how a connector stands, and keeps it. */
    async check(link: Link): Promise<Pick<ConnectorRow, 'status' | 'error'>> {
      let news: Pick<ConnectorRow, 'status' | 'error'> & Partial<ConnectorRow>;
      try {
        news = { status: 'ready', tools: await readTools(link) };
      } catch (failure) {
        const { message } = inWords(failure);
        news =
          failure === NEEDS_SIGN_IN
            ? { status: 'needs_sign_in' }
            : { status: 'failed', error: message };
      }
      if (!isOver) learn(backend, link, news);
      const { status, error } = news;
      return { status, ...(error && { error }) };
    },

    /** What a tool answers, as text. */
    async use(
      { environment, name, url }: Link,
      tool: string,
      input: Record<string, unknown>,
      signal?: AbortSignal,
    ): Promise<{ text: string; failed: boolean }> {
      const link = findLink(backend, environment.id, name);
      // What was agreed to for one service is none of another's business.
      if (link?.url !== url) {
        throw new Refusal(404, 'NOT_FOUND', `${name} isn’t connected any more.`);
      }
      const { CallToolResultSchema } = await import('@modelcontextprotocol/sdk/types.js');
      try {
        const {
          content,
          structuredContent,
          isError = false,
        } = await ask(link, USE_MS, (client) =>
          client.request(
            { method: 'tools/call', params: { name: tool, arguments: input } },
            CallToolResultSchema,
            { timeout: USE_MS, signal },
          ),
        );
        const texts = content.map((part) => {
          if (part.type === 'text') return part.text;
          if (part.type === 'resource' && 'text' in part.resource) return part.resource.text;
          if (part.type === 'resource_link') {
            return [part.title ?? part.name, part.uri, part.description].filter(Boolean).join('\n');
          }
          return `(${part.type})`;
        });
        // Those that give both say the same in words.
        if (!texts.length && structuredContent) texts.push(JSON.stringify(structuredContent));
        return { text: withoutSecrets(link, texts.join('\n')) || 'Done.', failed: isError };
      } catch (failure) {
        if (failure === NEEDS_SIGN_IN) {
          learn(backend, link, { status: 'needs_sign_in' });
          throw new Refusal(401, 'NEEDS_SIGN_IN', `${name} needs a sign-in.`);
        }
        throw new Refusal(502, 'UNREACHABLE', `Couldn’t ask ${name}: ${inWords(failure).message}.`);
      }
    },
  };
}

const isUnauthorized = (failure: unknown) => (failure as { code?: unknown })?.code === 401;

function inWords(failure: unknown): Refusal {
  if (failure instanceof Refusal) return failure;
  const { code } = failure as { code?: unknown };
  if (typeof code === 'number' && code >= 400) return unreachable(`it answers with status ${code}`);
  // As the protocol counts them.
  if (code === -32001) return unreachable('it took too long');
  return unreachable('it doesn’t answer as a connector does');
}
