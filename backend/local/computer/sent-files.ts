import { parse } from 'node:path';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import {
  bytesOf,
  filesAt,
  MAX_BYTES,
  MAX_FILES,
  saveFiles,
} from '#backend/local/computer/files.ts';
import { HOME, toPath } from '#backend/local/computer/paths.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

const FOLDER = `${HOME}/sent`;

/**
 * Puts the files of a message on the bot's computer, and gives the names of those that found no room. What
 * was sent longest ago goes first: people still have it in its message.
 */
export async function keepSentFiles(maker: Maker, { files }: MessageRow): Promise<string[]> {
  const missing: string[] = [];
  for (const { key, name } of files) {
    const bytes = await maker.backend.files.read(key);
    if (!bytes) continue;
    try {
      const path = freePath(maker, name, bytes);
      if (!path) continue;
      maker.backend.records.together(() => {
        makeRoom(maker, bytes.length);
        saveFiles(maker, new Map([[path, bytes]]));
      });
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      missing.push(name);
    }
  }
  return missing;
}

function makeRoom({ backend, bot }: Maker, size: number) {
  const all = backend.tables.botFiles.filter(({ bot_id }) => bot_id === bot.id);
  let left = MAX_BYTES - size - all.reduce((sum, file) => sum + file.size, 0);
  let free = MAX_FILES - 1 - all.length;
  const sent = all
    // What the bot has written itself has a reply.
    .filter(({ path, reply_id }) => path.startsWith(`${FOLDER}/`) && !reply_id)
    .sort((a, b) => a.at - b.at);
  for (const file of sent) {
    if (left >= 0 && free >= 0) return;
    changeThing(backend, 'botFiles', file.id, undefined, undefined);
    left += file.size;
    free++;
  }
}

/** A name that no other file has; nothing where this one is there, as after "Try again". */
function freePath(maker: Maker, sent: string, bytes: Buffer): string | undefined {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what no name may hold
  const { name, ext } = parse(sent.replace(/[/\\\0-\x1f\x7f]/g, '-').replace(/^\.+$/, 'file'));
  const files = filesAt(maker);
  for (let count = 1; ; count++) {
    const path = toPath(`${FOLDER}/${name}${count > 1 ? `-${count}` : ''}${ext}`);
    const there = files.get(path);
    if (!there) return path;
    if (bytes.equals(bytesOf(there))) return;
  }
}
