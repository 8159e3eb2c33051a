import type { IncomingMessage } from 'node:http';

// A page can give this machine any other name, and then pass for one of the backend's own.
const HOST = /^(127\.0\.0\.1|localhost)(:\d+)?$/;
const APP = 'http://plenora.localhost';
const TEST_PAGE = /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/**
 * Whose pages may talk to the backend: the app's own and, while testing, the test pages.
 *
 * Programs send no origin. A page of the backend itself, such as the one of the browser sign-in, has
 * the host's.
 */
export function isWelcome({ headers }: IncomingMessage, test: boolean): boolean {
  const { origin, host = '' } = headers;
  if (!HOST.test(host)) return false;
  return (
    !origin || origin === APP || origin === `http://${host}` || (test && TEST_PAGE.test(origin))
  );
}

/** Lets the page of that origin read the answer. */
export function corsHeaders(origin: string | undefined): Headers {
  if (!origin) return new Headers();
  return new Headers({
    'access-control-allow-origin': origin,
    'access-control-allow-credentials': 'true',
    'access-control-allow-methods': 'GET, POST',
    'access-control-allow-headers': 'authorization, content-type, x-plenora-device',
    'access-control-expose-headers': 'set-auth-token',
    'access-control-max-age': '600',
    vary: 'origin',
  });
}
