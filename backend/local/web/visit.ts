import type { IncomingMessage } from 'node:http';
import { findSession, TOKEN } from '#backend/local/account/sessions.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Visit } from '#backend/local/web/answer.ts';

/** Reads whose request it is, and for what. */
export function readVisit(backend: Backend, request: IncomingMessage, test: boolean): Visit {
  const address = `http://127.0.0.1${request.url}`;
  // What can't be read as an address is answered like one that doesn't exist.
  const url = new URL(URL.canParse(address) ? address : 'http://127.0.0.1');
  let token = /^Bearer (.+)$/i.exec(request.headers.authorization ?? '')?.[1];
  // In tests no shell adds the header: the page's backend address carries the token.
  const [, first = '', ...others] = url.pathname.split('/');
  if (test && TOKEN.test(first)) {
    token = first;
    url.pathname = `/${others.join('/')}`;
  }
  const found = findSession(backend, token);
  return { backend, request, url, rest: '', me: found?.me, session: found?.session };
}
