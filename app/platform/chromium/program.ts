/** Where this program's files lie, whether it runs from its sources or from their build. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from '#scripts/setup.mjs';

export const fileOf = (path: string) => join(ROOT, path);

export const VERSION: string = JSON.parse(readFileSync(fileOf('package.json'), 'utf8')).version;

/** What starts the program again, as a link or the login does: with the settings of this start. */
export function startCommand() {
  const settings: string[] = JSON.parse(process.env.PLENORA_SETTINGS ?? '[]');
  const start = [process.execPath, fileOf('scripts/start.mjs')];
  return settings.length ? ['env', ...settings, ...start] : start;
}
