import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '#app/platform/platform.ts';
import { replaceFile, setAside } from '#common/stored-file.ts';

/** Gives the id by which the backend knows this installation. */
export function createDeviceId({ app, time }: Pick<Platform, 'app' | 'time'>) {
  let id = '';

  function load() {
    const path = join(app.folder('userData'), 'device-id');
    try {
      const stored = readFileSync(path, 'utf8').trim();
      // It travels in a header, where not every text can stand.
      if (/^[0-9a-f]{32}$/.test(stored)) return stored;
    } catch {
      // The first start.
    }
    const fresh = randomBytes(16).toString('hex');
    try {
      setAside(path, time.now());
      replaceFile(path, fresh);
    } catch {
      // It still serves until the shell ends.
    }
    return fresh;
  }

  return () => {
    id ||= load();
    return id;
  };
}
