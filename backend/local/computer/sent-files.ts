import { parse } from 'node:path';
import { bytesOf, filesAt, saveFiles } from '#backend/local/computer/files.ts';
import { HOME, toPath } from '#backend/local/computer/paths.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

const FOLDER = `${HOME}/sent`;

/** Puts the files of a message on the bot's computer, as far as they have room there. */
export async function keepSentFiles(maker: Maker, { files }: MessageRow) {
  for (const { key, name } of files) {
    const bytes = await maker.backend.files.read(key);
    if (!bytes) continue;
    try {
      const path = freePath(maker, name, bytes);
      if (path) saveFiles(maker, new Map([[path, bytes]]));
    } catch (failure) {
      // Too big for it. It still knows from the message that there is one.
      if (!(failure instanceof Refusal)) throw failure;
    }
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
