/** Signs connectors in: somebody agrees in their browser, and the service then knows this backend. */
import { randomBytes } from 'node:crypto';
import type {
  AuthorizationServerMetadata,
  OAuthClientInformationMixed,
  OAuthTokens,
} from '@modelcontextprotocol/sdk/shared/auth.js';
import { findLink, type Link, learn, requireLink } from '#backend/local/connectors/links.ts';
import { reachedHere } from '#backend/local/connectors/own-address.ts';
import {
  createSafeFetch,
  type SafeFetch,
  unreachable,
} from '#backend/local/connectors/safe-fetch.ts';
import { mayChange } from '#backend/local/environments/rights.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';

const PATIENCE_MS = 10 * 60_000;
// One that ends on the way would be refused.
const EARLY_MS = 30_000;

/** What a ticket stands for with which somebody agrees at the backend's own pages. */
export const OWN_SIGN_IN = 'own-sign-in:';

type Server = {
  server: string;
  metadata?: AuthorizationServerMetadata | undefined;
  client: OAuthClientInformationMixed;
  resource?: string | undefined;
};

/** Kept sealed. */
export type SignIn = Server & { tokens: OAuthTokens; endsAt?: number | undefined };

type Begun = Server & {
  environmentId: string;
  name: string;
  url: string;
  personId: string;
  verifier: string;
  until: number;
};

const strangeSignIn = () => unreachable('its sign-in belongs to something else');

const loadAuth = () => import('@modelcontextprotocol/sdk/client/auth.js');

export const callbackOf = ({ address }: Pick<Backend, 'address'>) =>
  `${address()}/connectors/callback`;

export function openSignIn({ safe }: Backend, { state }: Link): SignIn | undefined {
  const text = state.sealed && safe.open(state.sealed);
  return text ? JSON.parse(text) : undefined;
}

function knownClient({ safe }: Backend, { state }: Link): OAuthClientInformationMixed | undefined {
  const text = state.client && safe.open(state.client);
  return text ? JSON.parse(text) : undefined;
}

function sealed({ safe, now }: Backend, server: Server, tokens: OAuthTokens): string {
  const endsAt = tokens.expires_in ? now() + tokens.expires_in * 1_000 : undefined;
  return safe.seal(JSON.stringify({ ...server, tokens, endsAt } satisfies SignIn));
}

export function createSignIns(backend: Backend) {
  const { now } = backend;
  const begun = new Map<string, Begun>();
  const renewals = new Map<string, Promise<string | undefined>>();
  const fetchFor = ({ url }: Pick<Link, 'url'>) =>
    createSafeFetch({ own: reachedHere(backend, url) });

  async function findServer(url: string, fetchFn: SafeFetch) {
    const { discoverOAuthServerInfo, extractWWWAuthenticateParams } = await loadAuth();
    const { checkResourceAllowed } = await import('@modelcontextprotocol/sdk/shared/auth-utils.js');
    const refused = await fetchFn(url, {
      method: 'POST',
      headers: {
        accept: 'application/json, text/event-stream',
        'content-type': 'application/json',
      },
      body: '{}',
      redirect: 'manual',
    });
    await refused.body?.cancel();
    const { resourceMetadataUrl, scope } = extractWWWAuthenticateParams(refused);
    const found = await discoverOAuthServerInfo(url, { resourceMetadataUrl, fetchFn });
    const { resourceMetadata: about, authorizationServerMetadata: metadata } = found;
    const isItsOwn =
      !about ||
      checkResourceAllowed({ requestedResource: url, configuredResource: about.resource });
    if (!isItsOwn) throw strangeSignIn();
    return {
      server: String(found.authorizationServerUrl),
      metadata,
      resource: about?.resource,
      scope: scope ?? about?.scopes_supported?.join(' '),
    };
  }

  /** Answers with the page to agree at. */
  async function begin(call: Call, link: Link): Promise<string> {
    const { registerClient, startAuthorization } = await loadAuth();
    const fetchFn = fetchFor(link);
    const redirectUrl = callbackOf(backend);
    const { scope, ...found } = await findServer(link.url, fetchFn);
    const { server, metadata, resource } = found;
    const client =
      knownClient(backend, link) ??
      (await registerClient(server, {
        metadata,
        fetchFn,
        scope,
        clientMetadata: {
          client_name: 'Plenora',
          redirect_uris: [redirectUrl],
          grant_types: ['authorization_code', 'refresh_token'],
          response_types: ['code'],
          token_endpoint_auth_method: 'none',
        },
      }));
    const state = randomBytes(24).toString('base64url');
    const { authorizationUrl, codeVerifier } = await startAuthorization(server, {
      metadata,
      clientInformation: client,
      redirectUrl,
      scope,
      state,
      resource,
    });
    const isSafe =
      authorizationUrl.protocol === 'https:' ||
      // Nobody else leads people to the backend's own page, and gets what they agree to there.
      reachedHere(backend, link.url).includes(authorizationUrl.origin);
    if (!isSafe) throw unreachable('its sign-in page isn’t reached by https');
    for (const [key, { until }] of begun) if (until <= now()) begun.delete(key);
    begun.set(state, {
      ...found,
      client,
      environmentId: link.environment.id,
      name: link.name,
      url: link.url,
      personId: call.me._id,
      verifier: codeVerifier,
      until: now() + PATIENCE_MS,
    });
    // The backend itself knows who asks: not everybody has a password.
    if (authorizationUrl.origin === backend.address()) {
      const ticket = backend.codes.makeTicket(OWN_SIGN_IN + call.me._id);
      authorizationUrl.searchParams.set('ticket', ticket);
    }
    return authorizationUrl.href;
  }

  /** What still stands of a sign-in that the browser comes back from. It works once. */
  function take(state: string): { wish: Begun; link: Link } {
    const wish = begun.get(state);
    begun.delete(state);
    const me = backend.tables.accounts.get(wish?.personId ?? '');
    const link = wish && findLink(backend, wish.environmentId, wish.name);
    if (!wish || !link || !me || wish.until <= now() || !mayStill(me, link, wish)) {
      throw new Refusal(
        410,
        'OVER',
        'This sign-in is over. Begin it again in Plenora, where you began it.',
      );
    }
    return { wish, link };
  }

  const mayStill = (me: Account, { environment, url }: Link, wish: Begun): boolean =>
    url === wish.url && mayChange({ tables: backend.tables, me }, environment, 'connectors');

  return {
    begin,

    /** Answers with the connector that is signed in now. */
    async finish(state: string, code: string, issuer: string | null): Promise<Link> {
      const { wish, link } = take(state);
      // Somebody else's code is none of this service's business.
      if (issuer && wish.metadata && issuer !== wish.metadata.issuer) throw strangeSignIn();
      const { exchangeAuthorization } = await loadAuth();
      const tokens = await exchangeAuthorization(wish.server, {
        metadata: wish.metadata,
        clientInformation: wish.client,
        authorizationCode: code,
        codeVerifier: wish.verifier,
        redirectUri: callbackOf(backend),
        resource: wish.resource,
        fetchFn: fetchFor(wish),
      });
      const { server, metadata, client, resource } = wish;
      learn(backend, link, {
        status: 'unknown',
        sealed: sealed(backend, { server, metadata, client, resource }, tokens),
        signed_at: now(),
      });
      return requireLink(backend, wish.environmentId, wish.name);
    },

    refuse: (state: string) => void begun.delete(state),

    /** Lets the service know that the token isn't used any more, if it wants to. */
    async end(link: Link) {
      const { metadata, tokens, client } = openSignIn(backend, link) ?? {};
      const { revocation_endpoint: endpoint } = Object(metadata) as {
        revocation_endpoint?: string;
      };
      if (!endpoint || !tokens) return;
      const body = new URLSearchParams({
        token: tokens.refresh_token ?? tokens.access_token,
        client_id: client?.client_id ?? '',
      });
      const answer = await fetchFor(link)(endpoint, { method: 'POST', body });
      await answer.body?.cancel();
    },

    /** The token that a connector is asked with: another than the one that it refused. */
    async tokenOf(link: Link, refused?: string): Promise<string | undefined> {
      const held = openSignIn(backend, link);
      if (!held) return;
      const { tokens, endsAt = Number.POSITIVE_INFINITY } = held;
      const refreshToken = tokens.refresh_token;
      const isGood = tokens.access_token !== refused;
      if (isGood && (endsAt - EARLY_MS > now() || !refreshToken)) return tokens.access_token;
      if (!refreshToken) return;
      // Each of these works once: whoever else needs it waits for the same answer.
      const known = renewals.get(refreshToken);
      if (known) return known;
      const renewal = renew(link, held, refreshToken)
        .catch((failure) => {
          // It is tried again the next time, and this token may hold until then.
          if (isGood && endsAt > now()) return tokens.access_token;
          throw failure;
        })
        .finally(() => renewals.delete(refreshToken));
      renewals.set(refreshToken, renewal);
      return renewal;
    },
  };

  async function renew(link: Link, held: SignIn, refreshToken: string) {
    const { refreshAuthorization } = await loadAuth();
    const { tokens: _, endsAt: __, ...server } = held;
    try {
      const tokens = await refreshAuthorization(held.server, {
        metadata: held.metadata,
        clientInformation: held.client,
        refreshToken,
        resource: held.resource,
        fetchFn: fetchFor(link),
      });
      const isKept = learn(backend, link, { sealed: sealed(backend, server, tokens) });
      return isKept ? tokens.access_token : undefined;
    } catch (failure) {
      // Somebody has to sign it in again, which the service itself then says.
      if (isFinal(failure)) return undefined;
      throw unreachable('its sign-in can’t be renewed at the moment');
    }
  }
}

/** What a service says that won't renew: it doesn't know us or the sign-in any more. */
const FINAL = [
  ...['invalid_grant', 'invalid_client', 'unauthorized_client', 'access_denied', 'invalid_token'],
  ...['invalid_request', 'invalid_scope', 'invalid_target', 'unsupported_grant_type'],
];

const isFinal = (failure: unknown) =>
  FINAL.includes(String((failure as { errorCode?: unknown }).errorCode));

export type SignIns = ReturnType<typeof createSignIns>;
