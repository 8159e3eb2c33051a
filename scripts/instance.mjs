/**
 * Sees to it that one Plenora runs with a user-data folder, and hands later starts to it.
 *
 * Plain JavaScript, since a later start has to end before it sets anything up: the first one may be
 * using what would be built anew.
 */
import { mkdirSync, openSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';

const FLAG = '--user-data-dir=';
// The system cuts longer addresses off.
const LONGEST_ADDRESS = 100;

/** The folder that the command line names, or nothing. */
export function namedUserData(commandLine) {
  const folder = commandLine.findLast((each) => each.startsWith(FLAG))?.slice(FLAG.length);
  // Nothing stands there where a shell's variable was empty.
  return folder ? resolve(folder) : undefined;
}

export function usualUserData() {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === 'win32') return join(APPDATA || homedir(), 'Plenora');
  if (process.platform === 'darwin') {
    return join(homedir(), 'Library', 'Application Support', 'Plenora');
  }
  return join(XDG_CONFIG_HOME || join(homedir(), '.config'), 'Plenora');
}

/**
 * Where somebody listens who is the only one of their kind in that folder: the "instance", or the
 * "start" that leads to it.
 */
export function placeIn(folder, name) {
  if (process.platform === 'win32') {
    return `\\\\.\\pipe\\plenora-${name}-${Buffer.from(folder).toString('hex').slice(-200)}`;
  }
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, name);
  if (path.length <= LONGEST_ADDRESS || process.platform !== 'linux') return path;
  return `/proc/self/fd/${openSync(folder, 'r')}/${name}`;
}

/** False when nobody is at that place. Whoever is has taken the words over once this resolves. */
export function handOver(place, commandLine) {
  return new Promise((resolve) => {
    const socket = connect(place, () => socket.end(JSON.stringify(commandLine)));
    socket.once('data', () => resolve(true));
    socket.once('error', () => resolve(false));
    socket.once('close', () => resolve(false));
  });
}

/**
 * Takes the place, and hears there what others hand over. Gives its release, or nothing when
 * somebody else is there, who has then heard our own words.
 */
export async function claim(place, commandLine, hear) {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let text = '';
    socket.setEncoding('utf8').on('data', (piece) => {
      text += piece;
    });
    socket.on('end', () => {
      socket.end('heard');
      const words = parse(text);
      if (words) hear(words);
    });
    socket.on('error', () => {});
  });
  const listen = () =>
    new Promise((resolve, reject) => {
      const refused = (error) => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error));
      server.once('error', refused);
      server.listen(place, () => {
        server.off('error', refused);
        resolve(true);
      });
    });

  while (!(await listen())) {
    const left = fileAt(place);
    if (await handOver(place, commandLine)) return;
    // Nobody answers there any more. Another start may have noticed too, and begun already.
    if (left && left === fileAt(place)) rmSync(place, { force: true });
  }
  return () => {
    server.close();
  };
}

/** Tells one file at the place from the next, which often gets the same number. */
function fileAt(place) {
  const status = statSync(place, { throwIfNoEntry: false });
  return status && `${status.ino} ${status.mtimeMs}`;
}

/** Nothing for words that were cut off, as of a start that was stopped in the middle, and for others. */
function parse(text) {
  try {
    const words = JSON.parse(text);
    return Array.isArray(words) && words.every((each) => typeof each === 'string')
      ? words
      : undefined;
  } catch {
    return undefined;
  }
}
