import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  statfsSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { z } from 'zod';
import { tryToReplaceFile } from '#common/stored-file.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { readJson } from '#realtime/read-json.ts';

/** What Chromium writes at its start. Without it our extension never runs, and no page gets an answer. */
const NEEDED_BYTES = 16_000_000;

/** How Linux names the kind of a file system that lies in memory. */
const TMPFS = 0x01021994;

/** A browser makes offers beside its pages, and a desktop program doesn't. */
const PREFERENCES = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  // Apps of bots, which reach nobody, could still name an address for it to look up or connect to.
  net: { network_prediction_options: 2 },
  // Asked where a file is to go, people know where it is. Chromium would tell it in a bubble of which
  // most lies outside the window.
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
  // Some desktops leave a window's title bar to Chromium. It's to look like that of their own programs.
  extensions: { theme: { system_theme: 1 } },
};

/** Where Chromium keeps the open pages for its next start. */
const SESSIONS = ['Sessions', 'Sessions_Encrypted'];

const storedPreferences = z.record(z.string(), z.unknown());

/**
 * Where Chromium keeps its profile. On a full disk it works with one in memory, where Linux has a folder
 * for each user: what matters isn't kept by Chromium.
 */
export function profileIn(userData: string, free = freeBytes(userData)) {
  const { XDG_RUNTIME_DIR: memory } = process.env;
  return memory && free < NEEDED_BYTES
    ? join(memory, 'plenora', userData)
    : join(userData, 'chromium');
}

function freeBytes(folder: string) {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize;
}

/**
 * Chromium leaves its lock behind when the computer goes down. Under the computer's next name it would
 * take it for somebody else's, and never start again; only one of us uses the folder.
 */
function removeOldLock(profile: string) {
  const lock = join(profile, 'SingletonLock');
  try {
    // The computer's name and the process, as in "desk-4242".
    if (readlinkSync(lock).replace(/-\d+$/, '') !== hostname()) rmSync(lock);
  } catch {
    // There is none.
  }
}

/** Where Chromium would leave pieces of a crashed page's memory. */
export const crashFolder = (profile: string) => join(profile, 'no-reports');

/** Chromium can't write what it would keep there where a file stands in place of the folder. */
function keepOut(folder: string) {
  if (statSync(folder, { throwIfNoEntry: false })?.isFile()) return;
  rmSync(folder, { recursive: true, force: true });
  writeFileSync(folder, '');
}

/** Some desktops have nothing but a folder on the disk where others have one in memory. */
const isMemory = (folder: string) => existsSync(folder) && statfsSync(folder).type === TMPFS;

/**
 * What people write in the fields of open pages, keys among it, isn't to be left on the disk. Where
 * Chromium can't keep it anywhere, it writes it all anew every few seconds: so it gets a place in memory.
 */
function keepInMemory(folder: string) {
  const { XDG_RUNTIME_DIR: memory } = process.env;
  if (!memory || !isMemory(memory)) return keepOut(folder);
  const place = join(memory, 'plenora', folder);
  try {
    rmSync(place, { recursive: true, force: true });
    mkdirSync(place, { recursive: true, mode: 0o700 });
    rmSync(folder, { recursive: true, force: true });
    symlinkSync(place, folder);
  } catch {
    keepOut(folder);
  }
}

/** Chromium keeps much else in that file, which stays. One that is damaged it sets aside itself. */
function setPreferences(file: string) {
  const kept = existsSync(file) ? readJson(storedPreferences, readFileSync(file, 'utf8')) : {};
  if (!kept) return;
  const next: Record<string, unknown> = { ...kept };
  for (const [name, value] of Object.entries(PREFERENCES)) {
    next[name] = typeof value === 'object' ? Object.assign({}, next[name], value) : value;
  }
  // Mostly it holds them from the last start.
  if (keepEqual(kept, next) !== kept) tryToReplaceFile(file, JSON.stringify(next));
}

/** Sees to Chromium's profile before each of its starts. */
export function prepareProfile(profile: string) {
  removeOldLock(profile);
  const folder = join(profile, 'Default');
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    // Chromium would end without a word, as where another user once started the program.
    for (const each of [profile, folder]) accessSync(each, constants.W_OK);
    setPreferences(join(folder, 'Preferences'));
    mkdirSync(crashFolder(profile), { recursive: true });
    keepOut(join(crashFolder(profile), 'new'));
    for (const name of SESSIONS) keepInMemory(join(folder, name));
  } catch {
    throw new Error(`Plenora can't write to its folder ${profile}.`);
  }
}
