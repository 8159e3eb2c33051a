/** Where this program's files lie, whether it runs from its sources or from their build. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from '#scripts/setup.mjs';

export const fileOf = (path: string) => join(ROOT, path);

export const VERSION: string = JSON.parse(readFileSync(fileOf('package.json'), 'utf8')).version;

/** What the person has set. Everything else in our environment was found out at this start. */
const settings = (): Record<string, string> => JSON.parse(process.env.PLENORA_SETTINGS ?? '{}');

/** What starts the program again, as a link or the login does: with the settings of this start. */
export function startCommand() {
  const words = Object.entries(settings()).map(([name, value]) => `${name}=${value}`);
  const start = [process.execPath, fileOf('scripts/start.mjs')];
  return words.length ? ['env', ...words, ...start] : start;
}

/**
 * The environment for other programs. They may outlive us and start us again, when a backend of this
 * machine has another address.
 */
export function environment(): NodeJS.ProcessEnv {
  const { PLENORA_SETTINGS, PLENORA_BACKEND, PLENORA_CHROMIUM, ...others } = process.env;
  return { ...others, ...settings() };
}
