import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PlatformApp } from '#app/platform/platform.ts';
import { replaceFile } from '#app/runtime/json-file.ts';

/** Gives the id by which the backend knows this installation. */
export function createDeviceId(app: PlatformApp) {
  let id = '';

  function load() {
    const path = join(app.folder('userData'), 'device-id');
    try {
      const stored = readFileSync(path, 'utf8').trim();
      if (stored) return stored;
    } catch {
      // The first start.
    }
    const fresh = randomBytes(16).toString('hex');
    try {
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
