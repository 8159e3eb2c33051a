/*
 * Gives bots a tool that publishes an app they serve, once a person agrees. Both asks and run go
 * through requireBot and settle: the first to word the question with the real address, the second
 * to act on what is true after the answer. The row is stored by bot, so publishing again replaces
 * the app or its name but keeps its domains. The person who agrees becomes its publisher, and so
 * needs the right to change an app that is already there.
 */
import { z } from 'zod';
import { appsOf } from '#backend/local/apps/apps.ts';
import { logAct } from '#backend/local/audit/log-act.ts';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import type { AppRow } from '#backend/local/bot-things/tables.ts';
import { refused } from '#backend/local/computer/paths.ts';
import { authorName } from '#backend/local/people/people.ts';
import {
  hostOf,
  mayPublishIn,
  publishedUrl,
  relationTo,
} from '#backend/local/published-apps/published.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { botMay } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

const MAX_SLUG = 40;

type Wish = { title?: string | undefined; name?: string | undefined };

export const publishTool = {
  publish: botTool<Wish>({
    text: 'Publishes an app that you serve under an address of its own, for everybody on this machine. Somebody has to agree first. Changed files show there, too.',
    input: z.object({
      title: z.string().max(100).optional().describe('Which app, where you serve several'),
      name: z.string().max(100).optional().describe('What its address begins with'),
    }),
    arg: ({ name = '' }) => name,
    // The wish is settled before anybody is asked, so a bot without the right or without such an
    // app fails here and no one is bothered.
    asks(wish, at) {
      requireBot(at);
      const { app, slug } = settle(wish, at);
      const url = publishedUrl(at.backend, hostOf({ slug }));
      return {
        what: `Publish the app "${app.title}" at ${url}`,
        why: 'Everybody on this machine can open it there, and sees what changes in it.',
      };
    },
    run(wish, at) {
      const { backend, bot, by: me } = at;
      const { tables, records, now } = backend;
      // The publisher is the person who agreed, so without one there is nobody to own the app.
      if (!me) throw forbidden();
      requireBot(at);
      const server = tables.servers.get(bot.room);
      // In a room that isn't a server there is no such right to check, and the person's agreement
      // is enough.
      if (server && !mayPublishIn(server, me)) throw forbidden("They can't publish apps here.");
      // It is worked out again, as apps and names may have changed since the question. If somebody
      // took the name meanwhile, the address can differ from the one agreed to.
      const { app, slug } = settle(wish, at);
      const before = tables.publishedApps.get(bot.id);
      // It would go to whoever agrees, with its domains.
      if (before && !relationTo(tables, me, before)?.canChange) {
        throw forbidden(`Your app is ${authorName(tables, before.by_id)}'s: they have to agree.`);
      }
      records.together(() => {
        // The order matters: the old row overrides the empty domains, and the new values override
        // the old row. So domains, protection and a server from before survive, while app, name,
        // publisher and time are renewed.
        tables.publishedApps.set(bot.id, {
          domains: [],
          ...before,
          bot_id: bot.id,
          app_id: app.id,
          slug,
          by_id: me._id,
          at: now(),
          ...(server?.kind === 'business' && { server_id: server._id }),
        });
        if (server) {
          const act = { kind: 'publish', targetName: slug, detail: { step: 'published' } };
          logAct({ ...backend, me, bot }, server._id, act);
        }
      });
      const link = `app:platform-preview:${bot.id}`;
      at.reply.add({ type: 'open', label: app.title, link });
      return `Published at ${publishedUrl(backend, hostOf({ slug }))}`;
    },
  }),
};

/** Nobody is asked for what the bot may not do anyway. */
function requireBot({ backend: { tables }, bot }: ToolCall) {
  // Outside a server the bot needs no grant.
  if (!tables.servers.has(bot.room) || botMay(tables, bot, 'can_publish_apps')) return;
  // Scripts pass it on to people, and a model knows its name.
  throw forbidden(
    `${bot.name} may not publish here. Who runs the server can let it, on the bot's page.`,
  );
}

function settle({ title, name }: Wish, { backend: { tables }, bot, placeId }: ToolCall) {
  const apps = appsOf(tables, bot.id, audienceOf(tables, placeId));
  // Without a title the last app in the list is taken. Where two share a title, the first one
  // wins.
  const app = title ? apps.find((one) => one.title === title) : apps.at(-1);
  if (!app) throw refused('There is no such app. Serve it with "preview" first.');
  return { app, slug: slugFor(tables, bot.id, name, app) };
}

/** One that is published already keeps its name, unless it gets another. */
function slugFor(tables: Tables, botId: string, name: string | undefined, app: AppRow): string {
  const before = tables.publishedApps.get(botId);
  // Publishing again without a name keeps the address, even if another app is chosen whose title
  // differs.
  if (before && name === undefined) return before.slug;
  // NFKD splits "é" into "e" and an accent, so the plain letter can stay in the name. Cutting at
  // 40 characters may end on a hyphen, which is then dropped, leaving 39.
  const wish = slugOf((name ?? app.title).normalize('NFKD'), 'app')
    .slice(0, MAX_SLUG)
    .replace(/-$/, '');
  // The bot's own row doesn't count as taken. Otherwise asking for the name it already has would
  // make it give way to itself.
  return freeSlug(
    wish,
    (slug) =>
      tables.apps.has(slug) ||
      tables.publishedApps.find((one) => one.bot_id !== botId && one.slug === slug),
  );
}
