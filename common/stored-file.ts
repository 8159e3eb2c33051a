/** How files are kept: no content is ever half written, and none is lost because it can't be read. */
import { appendFileSync, existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, parse } from 'node:path';

/**
 * Written beside and then moved there: whoever reads finds the old content or the new, never half. Also
 * after a power cut, for which it has to be on the disk before it is moved.
 */
export function replaceFile(path: string, content: string | Uint8Array) {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(`${path}.new`, content, { mode: 0o600, flush: true });
  renameSync(`${path}.new`, path);
}

/** For what the program runs without, as on a full disk. Tells whether it is written. */
export const tryToReplaceFile = (path: string, content: string) =>
  tryToWrite(path, () => replaceFile(path, content));

/**
 * Adds a line to those of a file, and outlasts the program at once. It isn't waited for until it is on the
 * disk, so a power cut may take it.
 */
export const tryToAddLine = (path: string, line: string) =>
  // What a crash has left half written ends where the next line begins.
  tryToWrite(path, () => appendFileSync(path, `\n${line}`, { mode: 0o600 }));

function tryToWrite(path: string, write: () => void) {
  try {
    write();
    return true;
  } catch (error) {
    console.error(`[Plenora] ${path} can't be written: ${(error as Error).message}`);
    return false;
  }
}

/** Nothing is wrong where there is no such file. */
export function tryToRemoveFile(path: string) {
  try {
    rmSync(path, { force: true });
  } catch (error) {
    console.error(`[Plenora] ${path} can't be removed: ${(error as Error).message}`);
  }
}

/** A free name beside the file, for what nobody can use now. */
function asideOf(path: string, now: number) {
  const { dir, name, ext } = parse(path);
  const aside = `${dir}/${name}.rejected-${now}`;
  let count = 1;
  let free = aside + ext;
  while (existsSync(free)) free = `${aside}-${++count}${ext}`;
  return free;
}

/** Makes room for a new file; the old one may still be of worth to somebody. */
export function setAside(path: string, now: number) {
  if (existsSync(path)) renameSync(path, asideOf(path, now));
}
