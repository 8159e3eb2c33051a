/** The invite that somebody downloaded the app from: they should land on it at the first start. */
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import type { Platform } from '#app/platform/platform.ts';
import { tryToReplaceFile } from '#common/stored-file.ts';
import type { Fetch } from '#realtime/rpc.ts';

const WEEK = 7 * 24 * 60 * 60 * 1000;
const answer = z.object({ code: z.string().regex(/^[\w-]{1,64}$/) });
/** A browser adds a number to the name of a file that it had downloaded before. */
const DISK_IMAGE = /^Plenora-([\w-]{1,64})(?: \d+)?\.dmg$/;

/** Asks once in the life of this installation; nothing when there is no invite. */
export async function askForFirstInvite(
  { app, time }: Platform,
  backend: string,
  fetch: Fetch,
): Promise<string | undefined> {
  const marker = join(app.folder('userData'), 'asked-for-invite');
  if (existsSync(marker)) return;

  const response = await fetch(`${backend}/invite/pending`, {
    method: 'POST',
    cache: 'no-store',
  }).catch(() => undefined);
  // The next start asks again.
  if (!response?.ok) return;
  tryToReplaceFile(marker, '');

  const body: unknown = await response.json().catch(() => undefined);
  return answer.safeParse(body).data?.code ?? codeOfDownload(app.folder('downloads'), time.now());
}

function codeOfDownload(folder: string, now: number): string | undefined {
  try {
    const images = readdirSync(folder).flatMap((name) => {
      const code = DISK_IMAGE.exec(name)?.[1];
      const changed = code ? statSync(join(folder, name)).mtimeMs : 0;
      return code && now - changed < WEEK ? [{ code, changed }] : [];
    });
    return images.sort((a, b) => b.changed - a.changed)[0]?.code;
  } catch {
    // No such folder, or none that may be read.
  }
}

/** The client's route to what an invite code stands for. */
export function routeOfInvite(code: string): string {
  if (code.startsWith('bot-')) return `/bot/${code.slice('bot-'.length)}`;
  if (code.startsWith('server-')) return `/join/${code.slice('server-'.length)}`;
  return `/invite/${code}`;
}
