/**
 * Lets people give connectors their way into the list of tools.
 *
 * Only this backend's own connectors come back from here: a code goes to no other address.
 */
import { createHash } from 'node:crypto';
import { callbackOf, OWN_SIGN_IN } from '#backend/local/connectors/sign-in.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { endToken, issueToken } from '#backend/local/tool-server/tokens.ts';
import { type Answer, escapeHtml, json, readForm, readInput } from '#backend/local/web/answer.ts';
import { page } from '#backend/local/web/page.ts';
import { accountIn, passwordForm } from '#backend/local/web/password-form.ts';
import type { Route } from '#backend/local/web/route.ts';

export const LIST_PATH = '/tools/mcp';
const CLIENT = 'plenora';
const KIND = 'tool-list:';

const refuse = (error: string) => json({ error }, 400);

/**
 * A connector goes through these in order: the two addresses under /.well-known tell it where
 * everything is, register gives it a client id, sign-in sends a code to its callback, and token
 * trades that code for a bearer token. Revoke ends the token.
 */
export const signInRoutes: Route[] = [
  {
    method: 'GET',
    path: `/.well-known/oauth-protected-resource${LIST_PATH}`,
    run({ backend: { address } }) {
      return json({ resource: address() + LIST_PATH, authorization_servers: [address()] });
    },
  },
  {
    method: 'GET',
    path: '/.well-known/oauth-authorization-server',
    run({ backend: { address } }) {
      return json({
        issuer: address(),
        authorization_endpoint: `${address()}/tools/sign-in`,
        token_endpoint: `${address()}/tools/token`,
        registration_endpoint: `${address()}/tools/register`,
        revocation_endpoint: `${address()}/tools/revoke`,
        response_types_supported: ['code'],
        grant_types_supported: ['authorization_code'],
        code_challenge_methods_supported: ['S256'],
        token_endpoint_auth_methods_supported: ['none'],
      });
    },
  },
  {
    method: 'POST',
    path: '/tools/register',
    async run({ backend, request }) {
      const { redirect_uris } = Object(await readInput(request));
      // Comparing as JSON demands a list with exactly one entry, this backend's own callback. A
      // missing list, a second address or another order of things is refused. Object() above lets
      // an empty body get this far without throwing.
      if (JSON.stringify(redirect_uris) !== JSON.stringify([callbackOf(backend)])) {
        return refuse('invalid_redirect_uri');
      }
      // Nothing is stored: whoever registers gets the same client id, which isMeant later compares
      // with.
      const client = { client_id: CLIENT, redirect_uris, token_endpoint_auth_method: 'none' };
      return json(client, 201);
    },
  },
  {
    method: 'GET',
    path: '/tools/sign-in',
    run: ({ backend, url }) => (isMeant(backend, url) ? form(backend, url) : strange()),
  },
  {
    method: 'POST',
    path: '/tools/sign-in',
    async run({ backend, request, url }) {
      // The form posts to the address it was shown at, query included, so the query comes from the
      // browser again and is checked a second time.
      if (!isMeant(backend, url)) return strange();
      const given = await readForm(request);
      // The page holds two forms. The password form sends an email field; the “Connect as” button
      // sends no fields, so the account comes from the ticket in the address. The problem beside
      // it is shown only if that ticket no longer leads to an account.
      const { account, problem } = given.has('email')
        ? await accountIn(backend, given)
        : {
            account: holderOf(backend, url),
            problem: 'That took too long. Begin it again in Plenora.',
          };
      if (!account) return form(backend, url, problem);
      // This comes after the check for an account, so a mistyped password leaves the ticket usable
      // for the next try.
      backend.codes.endTicket(url.searchParams.get('ticket') ?? '');
      const challenge = url.searchParams.get('code_challenge');
      const to = new URL(callbackOf(backend));
      to.searchParams.set('state', url.searchParams.get('state') ?? '');
      // The code stands for both the person and the challenge, such as “tool-list:p1/abc…”. The
      // token route splits the two at the slash, which the challenge can't contain because isMeant
      // allows just letters, digits, “_” and “-”.
      to.searchParams.set('code', backend.codes.makeTicket(`${KIND}${account._id}/${challenge}`));
      // A 303 makes the browser fetch the callback with GET and not post the form there again.
      return { status: 303, headers: { location: to.href } };
    },
  },
  {
    method: 'POST',
    path: '/tools/token',
    async run({ backend, request }) {
      const given = await readForm(request);
      const code = given.get('code') ?? '';
      const [personId = '', challenge] = (backend.codes.readTicket(KIND, code) ?? '').split('/');
      // The code is ended before the proof is checked, so it is good for one try: a wrong verifier
      // uses it up as well.
      backend.codes.endTicket(code);
      const proof = createHash('sha256').update(given.get('code_verifier') ?? '');
      // The verifier's SHA-256 in base64url must equal the challenge from the sign-in address. An
      // unknown code leaves the challenge undefined, which equals no digest. The account is looked
      // up too, as it may have gone since the code was made.
      if (!backend.tables.accounts.has(personId) || proof.digest('base64url') !== challenge) {
        return refuse('invalid_grant');
      }
      const access_token = backend.records.together(() => issueToken(backend, personId));
      return json({ access_token, token_type: 'Bearer' }, 200, { 'cache-control': 'no-store' });
    },
  },
  {
    method: 'POST',
    path: '/tools/revoke',
    async run({ backend, request }) {
      const given = await readForm(request);
      // The answer is the same whether or not the token was known.
      endToken(backend, given.get('token') ?? '');
      return json({});
    },
  },
];

/**
 * Holds for a request with the fixed client id, this backend's callback and an S256 challenge. A
 * SHA-256 digest has 32 bytes, which base64url writes as 43 characters without padding, hence the
 * length in the pattern.
 */
function isMeant(backend: Backend, { searchParams }: URL): boolean {
  return (
    searchParams.get('client_id') === CLIENT &&
    searchParams.get('redirect_uri') === callbackOf(backend) &&
    searchParams.get('code_challenge_method') === 'S256' &&
    /^[\w-]{43}$/.test(searchParams.get('code_challenge') ?? '')
  );
}

const strange = () =>
  page('This sign-in can’t be used', '<p>Begin it in Plenora, from a connector.</p>', 400);

/** Whoever began it in the program, for a while. */
function holderOf({ codes, tables }: Backend, { searchParams }: URL): Account | undefined {
  // This just reads the ticket. The page needs it when it is shown and again when it is posted,
  // and the post handler ends it.
  const id = codes.readTicket(OWN_SIGN_IN, searchParams.get('ticket') ?? '');
  return tables.accounts.get(id ?? '');
}

function form(backend: Backend, url: URL, problem = ''): Answer {
  const holder = holderOf(backend, url);
  // The name goes into the markup as it is, since page() escapes its title but not its content.
  const name = holder && escapeHtml(authorName(backend.tables, holder._id));
  const known = holder
    ? `<form method="post"><button autofocus>Connect as ${name}</button></form>
      <p>Or use the email and password of another account here.</p>`
    : '<p>Use the email and password of your account here.</p>';
  return page(
    'Connect the list of tools',
    `<p>Bots will read the list of tools, and change it in your name once somebody agrees.</p>
    ${known}
    ${passwordForm('Connect', problem)}`,
  );
}
