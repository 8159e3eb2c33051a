import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { claim, placeIn } from './instance.mjs';
import { ROOT } from './setup.mjs';

const SOURCES = ['app', 'backend', 'common', 'realtime', 'scripts', 'src', 'storybook', 'weftkit'];
const SINGLE_SOURCES = ['package-lock.json', 'vite.config.ts'];
const BUILT = ['page/main/index.html', 'shell/entry.js', 'backend/main.js'];

const LOOK_AGAIN_MS = 100;

/** No program that still runs began with a build this old. */
const FORGOTTEN_MS = 14 * 24 * 3_600_000;

/** When anything in it last changed; a file that went away changes its folder. */
function lastChange(path) {
  const status = statSync(path);
  if (!status.isDirectory()) return /\.test\.tsx?$/.test(path) ? 0 : status.mtimeMs;
  return readdirSync(path).reduce(
    (latest, name) => Math.max(latest, lastChange(join(path, name))),
    status.mtimeMs,
  );
}

/** Each build writes all of its files anew, so what is old belongs to none that counts. */
function removeForgotten(folder) {
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    if (entry.isFile() && statSync(path).mtimeMs < Date.now() - FORGOTTEN_MS) rmSync(path);
  }
}

/** Whether nothing has changed since the last build. */
function isBuilt() {
  const sources = [...SOURCES, ...SINGLE_SOURCES].map((name) => lastChange(join(ROOT, name)));
  const built = BUILT.map((name) => join(ROOT, 'dist', name)).map((path) =>
    existsSync(path) ? lastChange(path) : 0,
  );
  return Math.min(...built) > Math.max(...sources);
}

/**
 * Makes the production build where it is needed. Programs with data of their own may start at once:
 * one of them builds, and the others wait for it.
 */
export async function build() {
  const folder = join(ROOT, 'dist');
  while (!isBuilt()) {
    // Every user of this machine may run what is built there; a folder made for a place is private.
    mkdirSync(folder, { recursive: true });
    const release = await claim(placeIn(folder, 'build'), [], () => {});
    if (!release) {
      await wait(LOOK_AGAIN_MS);
      continue;
    }
    try {
      if (!isBuilt()) runBuild();
      return;
    } finally {
      release();
    }
  }
}

function runBuild() {
  console.log('Building …');
  const vite = join(ROOT, 'node_modules', 'vite', 'bin', 'vite.js');
  const { status } = spawnSync(process.execPath, [vite, 'build', '--app', '--logLevel', 'warn'], {
    cwd: ROOT,
    stdio: 'inherit',
    // Whoever calls may be a test, and would get React's slow half.
    env: { ...process.env, NODE_ENV: 'production' },
  });
  if (status !== 0) throw new Error("Plenora couldn't be built. See the message above.");
  for (const part of ['page', 'shell', 'backend']) removeForgotten(join(ROOT, 'dist', part));
}
