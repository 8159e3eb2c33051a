/*
 * Takes the browser back from a service's sign-in page: the code is handed in for a sign-in, the
 * connector is checked with it straight away, and a small page says how it went. It answers 502
 * where the sign-in went through but the check didn't end in ready, and 400 where the code or
 * state is missing or a step threw.
 */
import type { Services } from '#backend/local/connectors/services.ts';
import type { SignIns } from '#backend/local/connectors/sign-in.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { escapeHtml } from '#backend/local/web/answer.ts';
import { page } from '#backend/local/web/page.ts';
import type { Route } from '#backend/local/web/route.ts';

/** Where the browser comes back to once somebody has agreed, or has not. */
export const callbackRoute = (services: Services, signIns: SignIns): Route => ({
  method: 'GET',
  path: '/connectors/callback',
  async run({ url }) {
    const [state, code] = ['state', 'code'].map((name) => url.searchParams.get(name) ?? '');
    if (!state || !code) {
      signIns.refuse(state ?? '');
      return page('It isn’t connected', '<p>Begin again in Plenora if you want it to be.</p>', 400);
    }
    try {
      const link = await signIns.finish(state, code, url.searchParams.get('iss'));
      // A check that ends in needs_sign_in brings no error, so the default words take its place.
      const { status, error = 'it asks for another sign-in' } = await services.check(link);
      const name = escapeHtml(link.name);
      return status === 'ready'
        ? page('Connected', `<p>Bots can use ${name} now. Go back to Plenora.</p>`)
        : page('Signed in, but not connected', `<p>${name}: ${escapeHtml(error)}.</p>`, 502);
    } catch (failure) {
      // A service's own words may hold what it was sent.
      const said =
        failure instanceof Refusal ? failure.message : 'The service didn’t accept the sign-in.';
      return page('It isn’t connected', `<p>${escapeHtml(said)}</p>`, 400);
    }
  },
});
