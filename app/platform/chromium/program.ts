/** Where this program's files lie, whether it runs from its sources or from their build. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname } from 'node:path';

const { resolve } = createRequire(import.meta.url);

export const fileOf = (path: string) => resolve(`#${path}`);
export const folderOf = (file: string) => dirname(fileOf(file));

export const VERSION: string = JSON.parse(readFileSync(fileOf('package.json'), 'utf8')).version;

/** What starts the program again, as a link or the login does. */
export const startCommand = () => [process.execPath, fileOf('scripts/start.mjs')];
