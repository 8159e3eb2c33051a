/**
 * Opens the Plenora window. What a new machine lacks is brought first, and what has changed is
 * built. The words after `npm start --` reach the shell, such as a `plenora://` link.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { build } from './build.mjs';
import { claim, handOver, namedUserData, placeIn, usualUserData } from './instance.mjs';
import { ROOT, setUp } from './setup.mjs';

const LOOK_AGAIN_MS = 100;

/** What the person has set. A start by a link or the login knows nothing of it, unless it is told. */
const { PLENORA_BACKEND, PLENORA_CHROMIUM, PLENORA_DISCORD_APP } = process.env;
const settings = JSON.stringify({ PLENORA_BACKEND, PLENORA_CHROMIUM, PLENORA_DISCORD_APP });

const words = process.argv.slice(2);
const userData = namedUserData(words) ?? usualUserData();

/**
 * Nothing when the program runs already, and has heard the words. Of several starts at once one goes
 * ahead and the others wait for its program; a start also waits for a program that is about to end.
 */
async function goAhead() {
  const [instance, start] = [placeIn(userData, 'instance'), placeIn(userData, 'start')];
  while (!(await handOver(instance, words))) {
    const release = await claim(start, [], () => {});
    if (release) return release;
    await wait(LOOK_AGAIN_MS);
  }
}

function checkSettings() {
  if (!PLENORA_BACKEND) return;
  if (/^https?:\/\//.test(PLENORA_BACKEND) && URL.canParse(PLENORA_BACKEND)) return;
  throw new Error(
    `PLENORA_BACKEND names "${PLENORA_BACKEND}", which is no address such as http://127.0.0.1:4321.`,
  );
}

/** Gives the exit code of the shell. */
async function runShell(chromium) {
  // The shell decides when it ends, and this process ends after it. Said before there is a shell, or a
  // signal in between would leave it behind.
  process.on('SIGINT', () => {});
  for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => shell.kill(signal));
  const shell = spawn(process.execPath, [join(ROOT, 'dist', 'shell', 'entry.js'), ...words], {
    stdio: 'inherit',
    env: { ...process.env, PLENORA_CHROMIUM: chromium, PLENORA_SETTINGS: settings },
  });
  const [code] = await once(shell, 'exit');
  return code ?? 1;
}

async function start() {
  const release = await goAhead();
  if (!release) return 0;
  try {
    checkSettings();
    const chromium = setUp();
    await build();
    return await runShell(chromium);
  } finally {
    release();
  }
}

try {
  process.exitCode = await start();
} catch (error) {
  // What the system says names a call and a file of ours, which tells nobody anything.
  const isFile = ['EACCES', 'EEXIST', 'ENOENT', 'ENOSPC', 'ENOTDIR', 'EPERM', 'EROFS'].includes(
    error.code,
  );
  console.error(isFile ? `Plenora can't write to its folder ${userData}.` : error.message);
  process.exitCode = 1;
}
