import { posix } from 'node:path';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { MAX_FILE_NAME } from '#common/limits.ts';

export const HOME = '/workspace';

const MAX_PATH = 1_000;

/** A path as a bot names it, from its home on; it may be the home itself. */
export function toPath(text: string): string {
  const path = posix.resolve(HOME, text);
  const isOdd =
    text.length > MAX_PATH || path.split('/').some((name) => name.length > MAX_FILE_NAME);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what no name may hold
  if (isOdd || /[\0-\x1f\x7f]/.test(path)) throw refused('That name is too long or has odd signs.');
  if (path !== HOME && !path.startsWith(`${HOME}/`)) {
    throw refused(`All files are under ${HOME}. "${path}" is outside.`);
  }
  return path;
}

/** Without the home in front, as people read it. */
export const shortPath = (path: string): string => path.slice(HOME.length + 1);

export const refused = (message: string) => new Refusal(400, 'BAD_REQUEST', message);
