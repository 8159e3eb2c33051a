const APP = /^http:\/\/plenora\.localhost(:\d+)?$/;
const TEST_PAGE = /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/**
 * Whose pages may talk to the backend: the app's own and, while testing, the test pages.
 *
 * Programs send no origin. The backend's own pages, such as the one of the browser sign-in, have
 * its own.
 */
export function isWelcome(
  origin: string | undefined,
  ownPort: number | undefined,
  test: boolean,
): boolean {
  return (
    !origin ||
    origin === `http://127.0.0.1:${ownPort}` ||
    APP.test(origin) ||
    (test && TEST_PAGE.test(origin))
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
