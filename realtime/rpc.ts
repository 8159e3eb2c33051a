/**
 * Calls the backend's named procedures: one POST each.
 *
 * The shell process and the window's page use the same code; they differ in the request function
 * and in who adds the account's token.
 */
import { z } from 'zod';
import type { Answer, InputArguments, ProcedureName } from '#realtime/procedure-types.ts';
import { readJson } from '#realtime/read-json.ts';

const replyIssue = z.object({ path: z.string(), message: z.string() });
export type RpcIssue = z.infer<typeof replyIssue>;

/** What the backend answers: `data`, or what went wrong. */
const rpcReply = z.object({
  data: z.unknown().optional(),
  error: z
    .object({
      code: z.string(),
      message: z.string(),
      issues: z.array(replyIssue).optional().catch(undefined),
    })
    .optional(),
});
export type RpcReply = z.infer<typeof rpcReply>;

/** The backend refused or failed; `message` is its own sentence for the person. */
export class RpcError extends Error {
  override name = 'RpcError';
  code: string;
  /** The HTTP status. */
  status: number;
  issues: RpcIssue[] | undefined;

  constructor(status: number, error?: RpcReply['error']) {
    super(error?.message ?? `HTTP ${status}`);
    this.code = error?.code ?? 'INTERNAL';
    this.status = status;
    this.issues = error?.issues;
  }
}

export type Fetch = (address: string, options?: RequestInit) => Promise<Response>;

type ClientOptions = {
  fetch?: Fetch;
  /** "/rpc" unless given. */
  basePath?: string;
  token?: string | (() => string | undefined);
  headers?: Record<string, string>;
};

export type Client = ReturnType<typeof createClient>;

export function createClient(baseUrl: string, options: ClientOptions = {}) {
  const { fetch = globalThis.fetch, basePath = '/rpc', token, headers } = options;
  const base = baseUrl.replace(/\/$/, '') + basePath;

  return {
    async call<Name extends ProcedureName>(
      name: Name,
      ...[input]: InputArguments<Name>
    ): Promise<Answer<Name>> {
      const bearer = typeof token === 'function' ? token() : token;
      const response = await fetch(`${base}/${name}`, {
        method: 'POST',
        headers: {
          'content-type': 'application/json',
          ...(bearer && { authorization: `Bearer ${bearer}` }),
          ...headers,
        },
        body: input === undefined ? '' : JSON.stringify(input),
      });
      const body = await response.text();
      // Only an empty body means that there is no data; one that can't be read is a failure.
      const reply = body ? readJson(rpcReply, body) : {};
      if (!response.ok || !reply || reply.error) throw new RpcError(response.status, reply?.error);
      // The declaration that both sides share vouches for the form of the data.
      return reply.data as Answer<Name>;
    },
  };
}

type Split<Name extends ProcedureName> = Name extends `${infer Router}.${infer Own}`
  ? { router: Router; own: Own; name: Name }
  : never;

/** `rpc.messages.send({ … })` */
export type Rpc = {
  [Any in Split<ProcedureName> as Any['router']]: {
    [Each in Extract<Split<ProcedureName>, { router: Any['router'] }> as Each['own']]: (
      ...input: InputArguments<Each['name']>
    ) => Promise<Answer<Each['name']>>;
  };
};

const NAME = Symbol.for('plenora.rpc.name');

export function createRpc({ baseUrl = '', ...options }: ClientOptions & { baseUrl?: string } = {}) {
  const client = createClient(baseUrl, options);

  const at = (path: string[]): unknown =>
    new Proxy(() => {}, {
      get(_, key) {
        if (typeof key === 'string') return at([...path, key]);
        return key === NAME ? path.join('.') : undefined;
      },
      apply: (_, _self, [input]) => client.call(path.join('.') as ProcedureName, input),
    });

  return at([]) as Rpc;
}
