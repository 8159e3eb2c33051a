/** Folders of bots' files that are served as apps. */
import { randomBytes } from 'node:crypto';
import { appUrl } from '#backend/local/apps/addresses.ts';
import { homeOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import type { AppRow } from '#backend/local/bot-things/tables.ts';
import { filesAt } from '#backend/local/computer/files.ts';
import { refused } from '#backend/local/computer/paths.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { permissionsOf, serverOf } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { BotPreview } from '#backend/records/bot.ts';

/** The apps that a bot serves, oldest first, as far as all these people may know of them. */
export function appsOf(tables: Tables, botId: string, people: readonly string[]): AppRow[] {
  const placed = knownTo(tables, people);
  return tables.apps
    .filter((app) => app.bot_id === botId && placed(app.place_id).isKnown)
    .sort((a, b) => a.at - b.at);
}

/** The same with their addresses, as people open them: in a server, those who may preview apps. */
export const previewsOf = (backend: Backend, botId: string, personId: string): BotPreview[] =>
  appsOf(backend.tables, botId, [personId])
    .filter(({ place_id }) => {
      const server = serverOf(backend.tables, place_id);
      return !server || permissionsOf(server, personId).includes('can_preview_apps');
    })
    .map(({ id, title }) => ({ url: appUrl(backend, id), title }));

/** Serves a folder. One that is served already keeps its address, and what people entered there. */
export function serveFolder(
  maker: Maker,
  { folder, title }: Pick<AppRow, 'folder' | 'title'>,
  hasPage = filesAt(maker).has(`${folder}/index.html`),
): AppRow {
  const { backend, bot, placeId, replyId } = maker;
  const { tables, now } = backend;
  const place_id = homeOf(tables, placeId);
  if (!hasPage) throw refused(`There is no "index.html" in ${folder}.`);
  const before = tables.apps.find(
    (app) => app.bot_id === bot.id && app.place_id === place_id && app.folder === folder,
  );
  const id = before?.id ?? randomBytes(10).toString('hex');
  const app = { id, bot_id: bot.id, place_id, at: now(), title, folder };
  changeThing(backend, 'apps', id, app, replyId);
  return app;
}
