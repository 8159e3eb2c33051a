/** Which apps are published, and whose they are. */
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import type { FileRow } from '#backend/local/bot-things/tables.ts';
import { filesOf } from '#backend/local/computer/files.ts';
import type { PublishedRow } from '#backend/local/published-apps/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { memberOf, permissionsOf } from '#backend/local/shared/rights.ts';
import type { Account, ServerRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

const DOMAIN = 'apps.localhost';

export const hostOf = ({ slug }: Pick<PublishedRow, 'slug'>) => `${slug}.${DOMAIN}`;

export const publishedUrl = ({ address }: Pick<Backend, 'address'>, host: string): string =>
  `http://${host}:${new URL(address()).port}/`;

/** The app that stands at a host name, its own domains included. */
export function publishedAt(tables: Tables, host = ''): PublishedRow | undefined {
  const name = host.replace(/:\d+$/, '').toLowerCase();
  return tables.publishedApps.find(
    (app) =>
      hostOf(app) === name ||
      app.domains.some(({ hostname, active }) => active && hostname === name),
  );
}

export type AppFiles = {
  folder: string;
  files: ReadonlyMap<string, Pick<FileRow, 'path' | 'content' | 'encoding'>>;
};

/** What it consists of: the bot's files as they are now, or as the bot left them. */
export function filesOfPublished(tables: Tables, app: PublishedRow): AppFiles | undefined {
  const served = tables.apps.get(app.app_id);
  if (served) {
    const people = audienceOf(tables, served.place_id);
    return { folder: served.folder, files: filesOf(tables, served.bot_id, people) };
  }
  const kept = tables.keptFiles.filter(({ bot_id }) => bot_id === app.bot_id);
  if (kept.length) return { folder: '', files: new Map(kept.map((file) => [file.path, file])) };
}

export const mayPublishIn = (server: ServerRow | undefined, { _id }: Account): boolean =>
  server !== undefined && permissionsOf(server, _id).includes('can_publish_apps');

/** How somebody stands to an app: nothing where they can't know of it. */
export function relationTo(tables: Tables, me: Account, app: PublishedRow) {
  const server = tables.servers.get(app.server_id ?? '');
  if (!app.server_id) return app.by_id === me._id ? { canChange: true } : undefined;
  return memberOf(server, me._id) && { canChange: mayPublishIn(server, me) };
}
