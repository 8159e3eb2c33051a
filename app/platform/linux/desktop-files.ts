/** The files by which a Linux desktop knows the program, its links and what starts at login. */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Release } from '#common/releases.ts';
import { tryToRemoveFile, tryToReplaceFile } from '#common/stored-file.ts';

export const DESKTOP_FILE = 'plenora.desktop';

const dataHome = () => process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
const configHome = () => process.env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** One word of a command as the desktop reads it: quoted, with nothing in it that it would expand. */
const quote = (word: string) =>
  `"${word
    .replace(/["`$\\]/g, '\\$&')
    .replaceAll('\\', '\\\\')
    .replaceAll('%', '%%')}"`;

function desktopFile(command: readonly string[], icon: string, more: readonly string[]) {
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Plenora',
    `Exec=${command.map(quote).join(' ')} %u`,
    `Icon=${icon}`,
    'StartupWMClass=Plenora',
    'Categories=Network;InstantMessaging;',
    ...more,
    '',
  ].join('\n');
}

function read(path: string) {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    // There is none, or it is somebody else's.
  }
}

function write(path: string, text: string) {
  if (read(path) !== text) tryToReplaceFile(path, text);
}

/** What a program with a user-data folder of its own notes in its file, to hand the links back. */
const PROCESS = 'X-Plenora-Process';
const BEFORE = 'X-Plenora-Before';

const valueIn = (text: string, key: string) => new RegExp(`^${key}=(.*)$`, 'm').exec(text)?.[1];

function isRunning(id: string) {
  try {
    return process.kill(Number(id), 0);
  } catch {
    return false;
  }
}

/** This file, or what stood there before it where its program has ended. The usual one's always counts. */
function stillGood(text: string | undefined): string | undefined {
  const id = text && valueIn(text, PROCESS);
  if (!id || isRunning(id)) return text;
  const before = Buffer.from(valueIn(text, BEFORE) ?? '', 'base64').toString();
  return stillGood(before || undefined);
}

/**
 * Makes the program the one that opens the scheme's links. The release hands them back to who had them
 * before and still runs, or to the usual program. Without `userData` it is that one.
 */
export function registerLinks(
  scheme: string,
  command: readonly string[],
  icon: string,
  userData?: string,
): Release {
  const type = `x-scheme-handler/${scheme}`;
  const path = join(dataHome(), 'applications', DESKTOP_FILE);
  const found = read(path);
  const before = stillGood(found);
  const notes = [
    `${PROCESS}=${process.pid}`,
    `${BEFORE}=${Buffer.from(before ?? '').toString('base64')}`,
  ];
  const text = desktopFile(command, icon, [`MimeType=${type};`, ...(userData ? notes : [])]);
  // Asked once only: the person may have chosen another program since.
  if (found !== text) {
    write(path, text);
    // A desktop without this tool goes by the file alone.
    spawn('xdg-mime', ['default', DESKTOP_FILE, type], { stdio: 'ignore' }).on('error', () => {});
  }
  return () => {
    const next = stillGood(before);
    // Another start may have taken them over since.
    if (userData && next && read(path) === text) write(path, next);
  };
}

/** Each user-data folder has a file of its own; without a name it is the usual folder's. */
export function startAtLogin(
  on: boolean,
  command: readonly string[],
  icon: string,
  userData?: string,
) {
  const name = userData
    ? `plenora-${createHash('sha256').update(userData).digest('hex').slice(0, 12)}.desktop`
    : DESKTOP_FILE;
  const path = join(configHome(), 'autostart', name);
  if (on) write(path, desktopFile(command, icon, []));
  else tryToRemoveFile(path);
}
