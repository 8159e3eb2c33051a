/*
 * Builds the HTTP server through which the backend answers pages, apps and sockets. A request is
 * first offered to the apps; what they don't take must come from a welcome origin, gets its CORS
 * headers, and is then read as a visit and handed to the first route that fits. Failures inside a
 * route become answers, while failures outside it cut the connection. Socket upgrades bypass all
 * this and go to their own door. The caller gets the server without it listening yet, together
 * with the function that forgets live state.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { accountRoutes } from '#backend/local/account/routes.ts';
import { answerApp } from '#backend/local/apps/door.ts';
import { createLive } from '#backend/local/lines/live.ts';
import type { Misbehaviour } from '#backend/local/misbehaviour.ts';
import type { ProcedureRunner } from '#backend/local/routers/procedures.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Running } from '#backend/local/shared/feature.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import {
  type Answer,
  failureAnswer,
  json,
  NO_PAGE,
  readInput,
  type Visit,
} from '#backend/local/web/answer.ts';
import { createOnce } from '#backend/local/web/only-once.ts';
import { corsHeaders, isWelcome } from '#backend/local/web/origins.ts';
import { createPageRoutes } from '#backend/local/web/pages.ts';
import type { Route } from '#backend/local/web/route.ts';
import { createSocketDoor } from '#backend/local/web/socket-door.ts';
import { uploadRoutes } from '#backend/local/web/uploads.ts';
import { readVisit } from '#backend/local/web/visit.ts';

const KEEP_MS = 75_000;

/** Everything that the backend answers over HTTP and sockets. */
export function createWebServer(
  backend: Backend,
  procedures: ProcedureRunner,
  running: Running[],
  misbehaviour: Misbehaviour,
  test: boolean,
) {
  const live = createLive(backend);
  const once = createOnce();
  // The first match wins, so account, upload and page routes go before those of the running
  // features, and these before the ones written out here.
  const routes: Route[] = [
    ...accountRoutes,
    ...uploadRoutes,
    ...createPageRoutes(),
    ...running.flatMap(({ routes = [] }) => routes),
    { method: 'GET', path: '/live', run: live.open },
    { method: 'POST', path: '/live', run: live.control },
    {
      method: 'POST',
      path: '/rpc/',
      async run({ me, request, rest }) {
        const input = await readInput(request);
        return once(request, async () => {
          // The account may have changed while that arrived.
          const now = backend.tables.accounts.get(me?._id ?? '');
          return json({ data: await procedures.run(now, rest, input) });
        });
      },
    },
    // There is never a newer build than the one that was made here.
    { method: 'GET', path: '/releases/', run: () => json({ releases: [] }) },
  ];

  async function work(visit: Visit): Promise<Answer> {
    try {
      const { pathname } = visit.url;
      // A path that ends in a slash takes everything below it: "/releases/" fits
      // "/releases/latest" and leaves "latest" as the rest, while "/live" fits only itself.
      const route = routes.find(
        ({ method, path }) =>
          method === visit.request.method &&
          (path.endsWith('/') ? pathname.startsWith(path) : pathname === path),
      );
      if (!route) throw notFound('page');
      // Broken escapes such as "%zz" throw here, and within the try that is a failure answer, not
      // a cut connection.
      const rest = decodeURIComponent(pathname.slice(route.path.length));
      // Without the await, a route's rejection would get past the catch below.
      return await route.run({ ...visit, rest });
    } catch (failure) {
      return failureAnswer(failure);
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const { origin } = request.headers;
    const app = await answerApp(backend, request);
    if (app) {
      response.writeHead(app.status, app.headers).end(app.body);
      return;
    }
    if (!isWelcome(request, test)) {
      response.writeHead(403, NO_PAGE).end();
      return;
    }
    // Set before anything is written, so that writeHead merges them into whichever answer follows,
    // failures too.
    response.setHeaders(corsHeaders(origin));
    if (request.method === 'OPTIONS') {
      response.writeHead(204).end();
      return;
    }
    const visit = readVisit(backend, request, test);
    // As it was asked, so that a test can let it befall one person alone.
    const [asked = ''] = (request.url ?? '').split('?');
    const answer = await misbehaviour.apply(asked, () => work(visit));
    // No answer means no status either: the client sees its connection break.
    if (!answer) {
      response.destroy();
      return;
    }
    response.writeHead(answer.status, answer.headers);
    // A stream takes the response over and has to end it itself.
    if (answer.stream) answer.stream(response);
    else response.end(answer.body);
  }

  const server = createServer((request, response) => {
    // Node doesn't wait for this promise, so a rejection that nobody caught would by default end
    // the whole process.
    handle(request, response).catch((failure) => {
      console.error('[backend]', failure);
      response.destroy();
    });
  });
  // Clients ask something every few seconds, and a new connection costs both sides more than the answer.
  server.keepAliveTimeout = KEEP_MS;
  // Such as an address that is too long, which any app can ask for.
  server.on('clientError', (_, socket) => {
    const headers = Object.entries(NO_PAGE).map(([name, value]) => `${name}: ${value}`);
    if (!socket.writable) return socket.destroy();
    // The request couldn't be parsed, so there is no response object and the answer is written by
    // hand. The two empty strings make the blank line that ends the headers.
    socket.end(['HTTP/1.1 400 Bad Request', 'connection: close', ...headers, '', ''].join('\r\n'));
  });
  server.on('upgrade', createSocketDoor(backend, procedures, test));
  return { server, forgetLive: live.forget };
}
