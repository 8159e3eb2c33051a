/**
 * Finds the Plenora that already runs with a user-data folder, and hands a second start to it.
 *
 * Plain JavaScript, since a second start has to end before it sets anything up: the first one may be
 * using what would be built anew.
 */
import { mkdirSync, openSync } from 'node:fs';
import { connect } from 'node:net';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';

const FLAG = '--user-data-dir=';
const NAME = 'instance';
// The system cuts longer addresses off.
const LONGEST_ADDRESS = 100;

/** The folder that the command line names, or nothing. */
export function namedUserData(commandLine) {
  const word = commandLine.findLast((each) => each.startsWith(FLAG));
  return word && resolve(word.slice(FLAG.length));
}

export function usualUserData() {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === 'win32') return join(APPDATA || homedir(), 'Plenora');
  if (process.platform === 'darwin') {
    return join(homedir(), 'Library', 'Application Support', 'Plenora');
  }
  return join(XDG_CONFIG_HOME || join(homedir(), '.config'), 'Plenora');
}

/** Where the first instance of that folder listens. */
export function instanceAddress(folder) {
  if (process.platform === 'win32') {
    return `\\\\.\\pipe\\plenora-${Buffer.from(folder).toString('hex').slice(-200)}`;
  }
  const path = join(folder, NAME);
  if (path.length <= LONGEST_ADDRESS || process.platform !== 'linux') return path;
  mkdirSync(folder, { recursive: true });
  return `/proc/self/fd/${openSync(folder, 'r')}/${NAME}`;
}

/** False when no instance runs there. It has taken the words over once this resolves. */
export function handOver(address, commandLine) {
  return new Promise((resolve) => {
    const socket = connect(address, () => socket.end(JSON.stringify(commandLine)));
    socket.once('data', () => resolve(true));
    socket.once('error', () => resolve(false));
    socket.once('close', () => resolve(false));
  });
}
