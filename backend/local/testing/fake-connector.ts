import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';

type Asked = { url: string; headers: IncomingMessage['headers']; body: string };
type Answer = (asked: Asked, response: ServerResponse) => void;

/** Stands in for a service elsewhere, on this machine. It ends with the test. */
export async function startFakeConnector(answer: Answer) {
  const asked: Asked[] = [];
  const server = createServer(async (request, response) => {
    let body = '';
    for await (const piece of request) body += piece;
    const one = { url: request.url ?? '', headers: request.headers, body };
    asked.push(one);
    answer(one, response);
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  const { port } = server.address() as AddressInfo;
  return { origin: `http://127.0.0.1:${port}`, asked };
}

/** Answers as the protocol wants it, with these tools; a call of one answers with its name. */
export const withTools =
  (
    tools: object[],
    use: (asked: Asked) => string = ({ body }) => JSON.parse(body).params.name,
  ): Answer =>
  (asked, response) => {
    const { id, method } = JSON.parse(asked.body || '{}');
    if (id === undefined) {
      response.writeHead(202).end();
      return;
    }
    const results: Record<string, () => object> = {
      initialize: () => ({
        protocolVersion: '2025-06-18',
        capabilities: { tools: {} },
        serverInfo: { name: 'fake', version: '1' },
      }),
      'tools/list': () => ({ tools }),
      'tools/call': () => ({ content: [{ type: 'text', text: use(asked) }] }),
    };
    response.writeHead(200, { 'content-type': 'application/json' });
    response.end(JSON.stringify({ jsonrpc: '2.0', id, result: results[method]?.() }));
  };
