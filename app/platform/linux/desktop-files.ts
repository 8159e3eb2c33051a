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

/**
 * Makes the program the one that opens the scheme's links. The release hands them back to the one
 * that had them before.
 */
export function registerLinks(scheme: string, command: readonly string[], icon: string): Release {
  const type = `x-scheme-handler/${scheme}`;
  const path = join(dataHome(), 'applications', DESKTOP_FILE);
  const text = desktopFile(command, icon, [`MimeType=${type};`]);
  const before = read(path);
  // Asked once only: the person may have chosen another program since.
  if (before !== text) {
    write(path, text);
    // A desktop without this tool goes by the file alone.
    spawn('xdg-mime', ['default', DESKTOP_FILE, type], { stdio: 'ignore' }).on('error', () => {});
  }
  return () => {
    // Another start may have taken them over since.
    if (before !== undefined && read(path) === text) write(path, before);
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
