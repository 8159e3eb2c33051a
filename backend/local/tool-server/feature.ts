/** The workshop's list of tools as a service that connectors lead to: one is there without a network. */
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { LIST_PATH, signInRoutes } from '#backend/local/tool-server/sign-in.ts';
import { forgetTokens, personBehind } from '#backend/local/tool-server/tokens.ts';
import { LIST_TOOLS, openList } from '#backend/local/tool-server/tools.ts';
import { type Answer, json, readBody, type Visit } from '#backend/local/web/answer.ts';

export const toolServer: Feature = {
  start(backend) {
    // Tokens live in a table of their own, so they have to be dropped here when an id is removed.
    // An id that no token names changes nothing.
    backend.events.removed.listen((id) => forgetTokens(backend, id));
    return { routes: [...signInRoutes, { method: 'POST', path: LIST_PATH, run: answer }] };
  },
};

async function answer({ backend, request, url }: Visit): Promise<Answer> {
  const me = personBehind(backend, request.headers.authorization);
  // The body is read before the caller is turned away, so a client without a token can finish
  // sending and still see the 401. A body over the limit is refused with 413 even before that.
  const body = (await readBody(request)).toString();
  if (!me) {
    // This address is the first route of signInRoutes. A client that gets the 401 follows it to
    // learn where to sign in.
    const about = `${backend.address()}/.well-known/oauth-protected-resource${LIST_PATH}`;
    return json({ error: 'invalid_token' }, 401, {
      'www-authenticate': `Bearer resource_metadata="${about}"`,
    });
  }
  // Node types a header as a string, a list or undefined. Request wants pairs of strings, so the
  // other two kinds are left out.
  const headers = Object.entries(request.headers).flatMap(([name, value]) =>
    typeof value === 'string' ? [[name, value] as [string, string]] : [],
  );
  const response = await serve(backend, me, new Request(url, { method: 'POST', headers, body }));
  return {
    status: response.status,
    headers: Object.fromEntries(response.headers),
    body: Buffer.from(await response.arrayBuffer()),
  };
}

/**
 * Builds a server and a transport for one request and closes them after it, so nothing is carried
 * over from one call to the next.
 */
async function serve(backend: Backend, me: Account, request: Request): Promise<Response> {
  const [{ McpServer }, { WebStandardStreamableHTTPServerTransport }] = await Promise.all([
    import('@modelcontextprotocol/sdk/server/mcp.js'),
    import('@modelcontextprotocol/sdk/server/webStandardStreamableHttp.js'),
  ]);
  const server = new McpServer({ name: 'Tool list', version: '1' });
  for (const { name, text, readOnly, input, run } of LIST_TOOLS) {
    server.registerTool(
      name,
      { description: text, inputSchema: input, annotations: { readOnlyHint: readOnly } },
      (given: Record<string, unknown>) => {
        try {
          // The list is opened anew for each tool call, so the right to see it is checked at that
          // moment and not just at sign-in.
          const said = run(openList(backend, me), given, { tables: backend.tables, me });
          return { content: [{ type: 'text' as const, text: said }] };
        } catch (failure) {
          // A Refusal becomes an ordinary result marked as an error, so the bot can read why.
          // Other failures are thrown on to the library.
          if (!(failure instanceof Refusal)) throw failure;
          return { content: [{ type: 'text' as const, text: failure.message }], isError: true };
        }
      },
    );
  }
  // With plain JSON in place of an event stream, the answer is complete at once, and answer() can
  // read it whole into a buffer.
  const transport = new WebStandardStreamableHTTPServerTransport({ enableJsonResponse: true });
  await server.connect(transport);
  try {
    // The await matters: without it, finally would close the server while the request is still
    // being handled.
    return await transport.handleRequest(request);
  } finally {
    await server.close();
  }
}
