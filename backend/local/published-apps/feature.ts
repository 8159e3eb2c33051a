import { signInRoutes } from '#backend/local/published-apps/guests.ts';
import { keepCopied } from '#backend/local/published-apps/keep-copied.ts';
import { appProcedures, platformProcedures } from '#backend/local/published-apps/procedures.ts';
import { filesOfPublished } from '#backend/local/published-apps/published.ts';
import { bookVisits } from '#backend/local/published-apps/visits.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** Apps of bots that stand under names of their own. */
export const publishedApps: Feature = {
  start(backend) {
    backend.events.removed.listen((id) => settleGone(backend, id));
    const close = bookVisits(backend);
    return {
      procedures: { apps: appProcedures, platform: platformProcedures },
      routes: signInRoutes,
      close,
    };
  },
};

/** An app goes with its owner. When its bot or place goes, it stays as it was. */
function settleGone(backend: Backend, goneId: string) {
  const { tables } = backend;
  const { publishedApps: published, apps, keptFiles, appGuests } = tables;
  for (const [botId, app] of published) {
    if ((app.server_id ?? app.by_id) === goneId) {
      published.delete(botId);
      for (const [id, { bot_id }] of keptFiles) if (bot_id === botId) keptFiles.delete(id);
      for (const [id, { bot_id }] of appGuests) if (bot_id === botId) appGuests.delete(id);
      continue;
    }
    const served = apps.get(app.app_id);
    if (!served || ![served.bot_id, served.place_id].includes(goneId)) continue;
    keepCopied(backend, botId, served);
    // Nobody reads any more where it was made, if that is what has gone.
    const left = tables.botFiles.filter(
      (file) => file.bot_id === botId && file.place_id === goneId && file.content !== null,
    );
    const files = filesOfPublished(tables, app)?.files.values() ?? [];
    for (const { path, content, encoding } of [...left, ...files]) {
      if (!path.startsWith(`${served.folder}/`)) continue;
      const own = path.slice(served.folder.length);
      keptFiles.set(`${botId}${own}`, { bot_id: botId, path: own, content, encoding });
    }
  }
}
