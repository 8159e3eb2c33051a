/**
 * The files of bots.
 *
 * What a bot changes where fewer people read stays there: all others go on having the file as it was.
 */
import { isUtf8 } from 'node:buffer';
import { audienceOf, homeOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import type { FileRow } from '#backend/local/bot-things/tables.ts';
import { HOME, refused, shortPath } from '#backend/local/computer/paths.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { Tables } from '#backend/local/tables.ts';

export const MAX_FILES = 1_000;
export const MAX_BYTES = 20_000_000;

/** A bot's files by their paths, as all these people may know them. */
export function filesOf(tables: Tables, botId: string, people: readonly string[]) {
  const files = [...versions(tables, botId, people).values()].flatMap(([file]) => file ?? []);
  return new Map(
    files
      .filter(({ content }) => content !== null)
      .sort((a, b) => (a.path < b.path ? -1 : 1))
      .map((file) => [file.path, file]),
  );
}

/** As a bot has them where it answers. */
export const filesAt = ({ backend: { tables }, bot, placeId }: Maker) =>
  filesOf(tables, bot.id, audienceOf(tables, placeId));

export const bytesOf = ({ content, encoding }: Pick<FileRow, 'content' | 'encoding'>): Buffer =>
  Buffer.from(content ?? '', encoding);

/** Nothing for a file that isn't text. */
export const textOf = ({ content, encoding }: FileRow): string | undefined =>
  encoding === 'utf8' ? (content ?? '') : undefined;

/** When others than this reply have last written it. */
export const othersWroteAt = (
  { reply_id, at, others_at = 0 }: FileRow,
  replyId: string | undefined,
): number => (reply_id === replyId ? others_at : at);

/** Writes files, and deletes those without bytes: all of it, or nothing. */
export function saveFiles(
  { backend, bot, placeId, replyId }: Maker,
  changes: ReadonlyMap<string, Uint8Array | undefined>,
) {
  const { tables, records, now } = backend;
  const people = audienceOf(tables, placeId);
  const home = homeOf(tables, placeId);
  const known = versions(tables, bot.id, people);
  const placed = knownTo(tables, people);
  requireTree(filesOf(tables, bot.id, people).keys(), changes);

  records.together(() => {
    for (const [path, bytes] of changes) {
      const [current, below] = known.get(path) ?? [];
      const isShared = current && placed(current.place_id).readers > people.length;
      const place_id = current && !isShared ? current.place_id : home;
      const id = `${bot.id}/${place_id}${path}`;
      const isSeenBelow = isShared || below;
      const file = {
        id,
        bot_id: bot.id,
        place_id,
        // Two replies may write within a millisecond: what is newer has a later time all the same.
        at: Math.max(now(), (current?.at ?? 0) + 1),
        path,
        reply_id: replyId,
        ...(current && { others_at: othersWroteAt(current, replyId) }),
      };
      const row = bytes
        ? { ...file, ...encode(bytes) }
        : { ...file, size: 0, content: null, encoding: 'utf8' as const };
      changeThing(backend, 'botFiles', id, bytes || isSeenBelow ? row : undefined, replyId);
    }
    requireRoom(tables, bot.id);
  });
}

/** The states of each file that these people may know, the one that holds for them first. */
function versions(tables: Tables, botId: string, people: readonly string[]) {
  const placed = knownTo(tables, people);
  const found = new Map<string, FileRow[]>();
  for (const file of tables.botFiles.values()) {
    if (file.bot_id !== botId || !placed(file.place_id).isKnown) continue;
    const others = found.get(file.path);
    if (others) others.push(file);
    else found.set(file.path, [file]);
  }
  const readers = ({ place_id }: FileRow) => placed(place_id).readers;
  for (const files of found.values()) {
    files.sort((a, b) => readers(a) - readers(b) || b.at - a.at);
  }
  return found;
}

function encode(bytes: Uint8Array) {
  const isText = isUtf8(bytes) && !bytes.includes(0);
  const encoding = isText ? ('utf8' as const) : ('base64' as const);
  return { encoding, size: bytes.length, content: Buffer.from(bytes).toString(encoding) };
}

/** No file may stand where others have a folder. */
function requireTree(
  before: Iterable<string>,
  changes: ReadonlyMap<string, Uint8Array | undefined>,
) {
  const paths = new Set(before);
  for (const [path, bytes] of changes) {
    if (bytes) paths.add(path);
    else paths.delete(path);
  }
  for (const path of paths) {
    for (let end = path.lastIndexOf('/'); end > HOME.length; end = path.lastIndexOf('/', end - 1)) {
      const above = path.slice(0, end);
      if (!paths.has(above)) continue;
      throw refused(`${above} is a file, so "${shortPath(path)}" can't be in it.`);
    }
  }
}

/** All of a bot's files count, also those that nobody here knows of. */
function requireRoom(tables: Tables, botId: string) {
  const files = tables.botFiles.filter(({ bot_id }) => bot_id === botId);
  const size = files.reduce((sum, file) => sum + file.size, 0);
  if (files.length > MAX_FILES || size > MAX_BYTES) {
    throw refused(
      `Nothing was changed: a bot keeps at most 1,000 files of 20 MB together, and this would make ${files.length.toLocaleString('en')} of ${(size / 1_000_000).toFixed(1)} MB.`,
    );
  }
}
