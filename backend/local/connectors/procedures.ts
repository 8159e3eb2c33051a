/*
 * Answers the calls about connectors: what can be called in a channel, what an environment holds,
 * a search, and checking, signing in and signing out. Calls that name an environment go through
 * `requireEnvironment` or `requireChangeable` before a connector is looked up. The state comes
 * from links read afresh in each call, and signing in or out writes back through `learn`. Sealed
 * values stay here, since answers are built from picked fields.
 */
import { isSame, linksIn } from '#backend/local/connectors/for-bots.ts';
import {
  type Link,
  learn,
  levelOf,
  linksOf,
  requireLink,
} from '#backend/local/connectors/links.ts';
import type { Services } from '#backend/local/connectors/services.ts';
import type { SignIns } from '#backend/local/connectors/sign-in.ts';
import { attachedTo } from '#backend/local/environments/environments.ts';
import {
  mayChange,
  requireChangeable,
  requireEnvironment,
} from '#backend/local/environments/rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { LIST_PATH } from '#backend/local/tool-server/sign-in.ts';
import type { Connector } from '#backend/records/connector.ts';

const hostOf = (url: string) => new URL(url).host;

export const connectorProcedures = (
  services: Services,
  signIns: SignIns,
): Router<'connectors'> => ({
  // A place without a channel gets an empty list, not a refusal. A connector whose state is still
  // unknown is listed too, with `ready` false.
  commands({ channelId }, call) {
    const { tables, me } = call;
    if (!requirePlace(tables, me, channelId).channel) return [];
    return linksIn(call, channelId, me._id).map(({ command, name, url, state }) => ({
      ...{ command, name },
      host: hostOf(url),
      ready: state.status === 'ready',
    }));
  },

  list({ environmentId }, call) {
    const environment = requireEnvironment(call, environmentId);
    const { tables } = call;
    const level = levelOf(call, environment);
    const shared =
      level === 'global' ? undefined : attachedTo(tables, `server:${environment.server_id}`);
    // Empty for the global environment itself and where the server shares none; then neither
    // `replacesGlobal` nor `global` is in the answer. Trailing slashes don't count in the
    // comparison: a link ending in /mcp/ replaces one ending in /mcp.
    const above = shared ? linksOf(call, shared) : [];
    return {
      connectors: linksOf(call, environment).map((link) => ({
        ...toldLink(link),
        ...(above.some(({ url }) => isSame(url, link.url)) && { replacesGlobal: true }),
      })),
      canEdit: mayChange(call, environment, 'connectors'),
      level,
      ...(above.length && { global: { connectors: above.map(toldLink) } }),
    };
  },

  search({ query }, { address }) {
    const listing = {
      id: 'tool-list',
      title: 'Tool list',
      url: address() + LIST_PATH,
      description: 'What the workshop lends out, where it lies, and who has it.',
      reviewed: true,
    };
    // Each word must occur somewhere in the title or description, in any order: “who tool” finds
    // the listing, “tool calendar” is refused. A blank query leaves no words, and `every` is true
    // for none, so it finds the listing too.
    const words = query.toLowerCase().split(/\s+/).filter(Boolean);
    const about = `${listing.title} ${listing.description}`.toLowerCase();
    if (words.every((word) => about.includes(word))) return [listing];
    throw new Refusal(
      404,
      'NOT_ASKED',
      `Nothing here is called “${query.trim()}”, and the MCP Registry isn’t asked on this machine. Add a server by its link.`,
    );
  },

  check: {
    async waits({ environmentId, name }, call) {
      requireEnvironment(call, environmentId);
      return services.check(requireLink(call, environmentId, name));
    },
  },

  signIn: {
    async waits({ environmentId, name, clientId, clientSecret }, call) {
      requireChangeable(call, environmentId, 'connectors');
      const link = requireLink(call, environmentId, name);
      if (clientId) {
        const given = { client_id: clientId, ...(clientSecret && { client_secret: clientSecret }) };
        // The next sign-in needs it as well, and nobody has it any more.
        learn(call, link, { client: call.safe.seal(JSON.stringify(given)) });
      }
      try {
        // Looked up again because `learn` may just have stored a client, while `link` still holds
        // the state from before.
        return { url: await signIns.begin(call, requireLink(call, environmentId, name)) };
      } catch (failure) {
        // A Refusal brings its own words along: “no answer” becomes “Couldn’t reach it: no
        // answer.” Any other failure is told as a service without sign-in for apps, and its
        // message is not passed on.
        if (failure instanceof Refusal) {
          throw new Refusal(502, 'UNREACHABLE', `Couldn’t reach it: ${failure.message}.`);
        }
        throw new Refusal(
          502,
          'NO_SIGN_IN',
          `It doesn’t let apps sign in by themselves. Add it with an OAuth client${takesSecrets(call, environmentId) ? ', or a network secret for its host in the project’s settings' : ''}.`,
        );
      }
    },
  },

  signOut({ environmentId, name }, call) {
    requireChangeable(call, environmentId, 'connectors');
    const link = requireLink(call, environmentId, name);
    if (!link.state.sealed) return;
    // Whether or not the service wants to know.
    signIns.end(link).catch(() => {});
    // A new time makes `learn` turn down news gathered under a link with the earlier `signed_at`,
    // so a late answer can't bring the old tools back. This call's own news passes, as nothing is
    // awaited since `link` was read.
    const signed_at = call.now();
    learn(call, link, { status: 'needs_sign_in', tools: [], sealed: undefined, signed_at });
  },
});

/** Only projects have a screen for them. */
const takesSecrets = ({ tables }: Call, environmentId: string) =>
  [...tables.attached].some(
    ([target, { environment_id }]) =>
      environment_id === environmentId && target.startsWith('project:'),
  );

/**
 * Whether something is sealed is told as yes or no, and tools go out without their `input`.
 */
const toldLink = ({ name, url, command, state }: Link): Connector => ({
  ...{ name, url, command },
  status: state.status,
  ...(state.error && { error: state.error }),
  signedIn: !!state.sealed,
  tools: state.tools.map(({ input: _, ...tool }) => tool),
});
