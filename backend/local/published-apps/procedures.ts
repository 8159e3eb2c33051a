/*
 * Answers what the client asks about published apps: listing them, moving one to a server, giving
 * it domains, and limiting who gets in. Changes to an app go through requireChangeable, which
 * builds on requireApp, so not knowing of an app and not being allowed to change it give different
 * refusals. A domain is first stored as pending, becomes active once its CNAME points at the app's
 * host, and only then does publishedAt find the app by it. Opening a preview has a wider rule of
 * its own, as people who merely know the bot may do that.
 */
import { resolveCname } from 'node:dns/promises';
import { verifiedDomain } from '#backend/local/people/email-domain.ts';
import { authorName } from '#backend/local/people/people.ts';
import {
  filesOfPublished,
  hostOf,
  mayPublishIn,
  publishedAt,
  publishedUrl,
  relationTo,
} from '#backend/local/published-apps/published.ts';
import type { PublishedRow } from '#backend/local/published-apps/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { requireServer, serversOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { PublishedApp } from '#backend/records/published-app.ts';

/**
 * A label has 1 to 63 characters, 1 + 61 + 1 at most, and no hyphen at either end.
 */
const LABEL = '[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?';
/**
 * At least one dot is needed, so "localhost" alone fails, and so does a name with a port.
 */
const HOSTNAME = new RegExp(`^(?:${LABEL}\\.)+${LABEL}$`);
/** Names of the client and of this backend's own hosts. */
const OURS = /^(?:plenora\.localhost|(?:.+\.)?apps\.localhost)$/;
const MOST_DOMAINS = 20;

export const appProcedures: Router<'apps'> = {
  server({ serverId }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    const apps = call.tables.publishedApps.filter(({ server_id }) => server_id === serverId);
    return { apps: apps.map((app) => record(call, app)), canChange: mayPublishIn(server, call.me) };
  },

  mine(_, call) {
    const { me, tables } = call;
    // An app that has moved to a server no longer shows here, even for the one who published it.
    const own = tables.publishedApps.filter((app) => !app.server_id && app.by_id === me._id);
    return {
      apps: own.map((app) => record(call, app)),
      servers: serversOf(tables, me._id)
        .filter((server) => server.kind === 'business' && mayPublishIn(server, me))
        .map(({ _id, name }) => ({ id: _id, name })),
    };
  },

  move({ projectId, serverId }, call) {
    const app = requireChangeable(call, projectId);
    const server = requireServer(call.tables, call.me, serverId);
    // An app moves once, from its publisher to a business server. One that belongs to a server
    // already can't go to another.
    if (app.server_id || server.kind !== 'business' || !mayPublishIn(server, call.me)) {
      throw forbidden();
    }
    // Whom it lets in is for the server to say.
    call.tables.publishedApps.patch(projectId, { server_id: serverId, protected: undefined });
  },

  domains({ projectId }, call) {
    const app = requireApp(call, projectId);
    return {
      domains: app.domains.map(({ id, hostname, active }) => ({
        domainId: id,
        hostname,
        status: active ? 'active' : 'pending',
        ...(!active && { dns: { type: 'CNAME', name: hostname, target: hostOf(app) } }),
      })),
      signInDomains: signInDomains(call, app),
      ...(app.protected && { protected: app.protected }),
    };
  },

  addDomain({ projectId, hostname: typed }, call) {
    const { domains } = requireChangeable(call, projectId);
    // Lower case comes first, because HOSTNAME takes nothing else and publishedAt compares with a
    // lowered host.
    const hostname = typed.toLowerCase();
    if (!HOSTNAME.test(hostname) || OURS.test(hostname)) {
      throw new Refusal(400, 'BAD_DOMAIN', "That domain can't be used.");
    }
    // Adding a name again changes nothing. This stands before the count, so it is no error for an
    // app that has its 20 domains.
    if (domains.some((one) => one.hostname === hostname)) return;
    if (domains.length >= MOST_DOMAINS) {
      throw new Refusal(409, 'TOO_MANY', `An app has at most ${MOST_DOMAINS} domains.`);
    }
    // Only active domains count as taken, so two apps can wait for the same name. Whichever is
    // confirmed first gets it, which is why domainStatus checks this again.
    requireFree(call, hostname);
    // This machine answers to each of these by itself.
    const active = hostname.endsWith('.localhost');
    const domain = { id: crypto.randomUUID(), hostname, active };
    call.tables.publishedApps.patch(projectId, { domains: [...domains, domain] });
  },

  domainStatus: {
    async waits({ projectId, domainId }, call) {
      // This runs before the lookup and again after it. While DNS answers, the domain may be
      // removed, the app may change hands or its row may be replaced, so nothing of the first
      // reading but the host name is used later.
      const find = () => {
        const app = requireChangeable(call, projectId);
        const domain = app.domains.find(({ id }) => id === domainId);
        if (!domain) throw notFound('domain');
        return { app, domain };
      };
      const { hostname, active } = find().domain;
      if (active) return { status: 'active' };
      // A lookup that fails counts as no targets, and the domain stays pending instead of the call
      // failing.
      const targets = await resolveCname(hostname).catch((): string[] => []);
      return call.records.together(() => {
        const { app, domain } = find();
        // The target has to be the app's host as it is now. If a new name turned "our-tools" into
        // "tools" during the lookup, a record for "our-tools.apps.localhost" would leave the
        // domain pending.
        if (!targets.includes(hostOf(app))) return { status: 'pending' };
        requireFree(call, hostname);
        // Comparing by identity works because the app and the domain come from the same find.
        const domains = app.domains.map((one) => (one === domain ? { ...one, active: true } : one));
        call.tables.publishedApps.patch(projectId, { domains });
        return { status: 'active' };
      });
    },
  },

  removeDomain({ projectId, domainId }, call) {
    const { domains } = requireChangeable(call, projectId);
    call.tables.publishedApps.patch(projectId, {
      domains: domains.filter(({ id }) => id !== domainId),
    });
  },

  protect({ projectId, on }, call) {
    const app = requireChangeable(call, projectId);
    const domains = signInDomains(call, app);
    // An empty list must not be stored: guard takes it as protected, and nobody's domain would be
    // in it.
    if (on && !domains.length) {
      throw new Refusal(409, 'NO_DOMAIN', 'There is no email domain to let in.');
    }
    // The list goes into the app's row, and guard reads it there without asking signInDomains.
    // Turning it off leaves undefined, which guard takes as open to everybody.
    call.tables.publishedApps.patch(projectId, { protected: on ? domains : undefined });
  },
};

export const platformProcedures: Router<'platform'> = {
  openPreview({ projectId }, call) {
    const { tables, me } = call;
    const app = tables.publishedApps.get(projectId);
    const bot = tables.bots.get(projectId);
    // Whoever meets the bot has read there where its app is.
    const knows = app && (relationTo(tables, me, app) || (bot && knowsBot(tables, me._id, bot)));
    // An app that doesn't exist, one that the caller can't know of and one without files get the
    // same answer.
    if (!app || !knows || !filesOfPublished(tables, app)) throw notFound('app');
    return { url: publishedUrl(call, hostOf(app)) };
  },
};

function record(call: Call, app: PublishedRow): PublishedApp {
  const { bot_id, slug, by_id, at } = app;
  return {
    projectId: bot_id,
    slug,
    // The reply that built it may have been undone.
    ...(filesOfPublished(call.tables, app) && { url: publishedUrl(call, hostOf(app)) }),
    by: authorName(call.tables, by_id),
    at,
    protected: app.protected !== undefined,
  };
}

/**
 * Somebody without a relation to the app is told it isn't there, so an id reveals nothing to them.
 */
function requireApp({ tables, me }: Call, id: string): PublishedRow {
  const app = tables.publishedApps.get(id);
  if (!app || !relationTo(tables, me, app)) throw notFound('app');
  return app;
}

/**
 * The refusal here meets members of the app's server who lack the right to publish. Publishers may
 * change what is their own, and strangers have already failed in requireApp.
 */
function requireChangeable(call: Call, id: string): PublishedRow {
  const app = requireApp(call, id);
  if (!relationTo(call.tables, call.me, app)?.canChange) throw forbidden();
  return app;
}

function requireFree({ tables }: Call, hostname: string) {
  if (!publishedAt(tables, hostname)) return;
  throw new Refusal(409, 'TAKEN', 'Another app has that domain.');
}

/** Those of the server, or of the publisher's own address. */
function signInDomains({ tables }: Call, app: PublishedRow): string[] {
  // Once an app belongs to a server, its publisher's own address no longer matters, even where the
  // server has no domains.
  if (app.server_id) return tables.servers.get(app.server_id)?.email_domains ?? [];
  const own = verifiedDomain(tables.accounts.get(app.by_id));
  return own ? [own] : [];
}
