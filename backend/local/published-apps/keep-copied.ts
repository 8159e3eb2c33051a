/*
 * Copies the files of a served repository folder into keptFiles, where filesOfPublished looks once
 * the app's own row is gone. The copy's row is found at once, while it is still there, and the
 * reading is left to records.onceSaved and takes its turn under the copy's key.
 */
import type { AppRow } from '#backend/local/bot-things/tables.ts';
import { MAX_BYTES, MAX_FILES } from '#backend/local/computer/files.ts';
import { copyFolder, inTurn, openCopy } from '#backend/local/github/copies.ts';
import { filesIn } from '#backend/local/github/read-repository.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** A bot and its place go one after the other. */
const keeping = new Set<string>();

/** Keeps the files of an app that a bot serves from a repository, before its copy of that goes. */
export function keepCopied(backend: Backend, botId: string, { bot_id, place_id, folder }: AppRow) {
  const { tables, records } = backend;
  // The slashes at both ends keep a folder "site-old" from counting as part of a copy at "site".
  const found = [...tables.copies].find(
    ([, row]) =>
      row.bot_id === bot_id &&
      row.place_id === place_id &&
      `${folder}/`.startsWith(`${copyFolder(row.repo)}/`),
  );
  if (!found) return;
  const [key, row] = found;
  const keep = async () => {
    const { objects } = await openCopy({ backend }, key, row);
    // With a copy at "r/site", the folder "r/site/docs" gives "docs", and "r/site" itself gives an
    // empty path, the whole repository.
    const inner = folder.slice(copyFolder(row.repo).length + 1);
    const files = await filesIn(await objects.listing(row.files, inner));
    const size = files.reduce((sum, file) => sum + file.size, 0);
    // It is all or nothing: past either limit no file is kept.
    if (files.length > MAX_FILES || size > MAX_BYTES) return;
    const above = inner && `${inner}/`;
    const read = await objects.read(files.map(({ path }) => `${row.files}:${above}${path}`));
    records.together(() => {
      for (const [index, { path }] of files.entries()) {
        const content = read[index]?.bytes.toString('base64') ?? '';
        const file = { bot_id: botId, path: `/${path}`, content, encoding: 'base64' as const };
        tables.keptFiles.set(`${botId}/${path}`, file);
      }
    });
  };
  records.onceSaved(() => {
    // A second call for a copy that is already being kept is dropped. The key is freed even when
    // keeping fails.
    if (keeping.has(key)) return;
    keeping.add(key);
    inTurn(key, keep)
      .catch((failure) => console.error('[backend]', failure))
      .finally(() => keeping.delete(key));
  });
}
