/** How files are kept: no content is ever half written, and none is lost because it can't be read. */
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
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

/** For what the program runs without, as on a full disk. */
export function tryToReplaceFile(path: string, content: string) {
  try {
    replaceFile(path, content);
  } catch (error) {
    console.error(`[Plenora] ${path} can't be written: ${(error as Error).message}`);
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
