/** The files by which a Linux desktop knows the program, its links and what starts at login. */
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';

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

/** False when it stands there already. */
function write(path: string, text: string) {
  if (existsSync(path) && readFileSync(path, 'utf8') === text) return false;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  return true;
}

/** Makes the program the one that opens the scheme's links. */
export function registerLinks(scheme: string, command: readonly string[], icon: string) {
  const type = `x-scheme-handler/${scheme}`;
  const changed = write(
    join(dataHome(), 'applications', DESKTOP_FILE),
    desktopFile(command, icon, [`MimeType=${type};`]),
  );
  // Asked once only: the person may have chosen another program since.
  if (!changed) return;
  // A desktop without this tool goes by the file alone.
  spawn('xdg-mime', ['default', DESKTOP_FILE, type], { stdio: 'ignore' }).on('error', () => {});
}

export function startAtLogin(on: boolean, command: readonly string[], icon: string) {
  const path = join(configHome(), 'autostart', DESKTOP_FILE);
  if (on) write(path, desktopFile(command, icon, []));
  else rmSync(path, { force: true });
}
