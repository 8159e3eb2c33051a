/**
 * Brings what a new machine lacks: the packages and a Chromium.
 *
 * Plain JavaScript, since it runs before any package is there.
 */
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, dirname, join } from 'node:path';

/** Found by the package's own name, so that it also holds in what was built from this file. */
export const ROOT = dirname(createRequire(import.meta.url).resolve('#package.json'));

const BROWSERS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];
const USUAL_PLACES = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Chromium\\Application\\chrome.exe',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    // Folders can be "run" too, and one may well have a program's name.
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The first of these programs on the PATH, or nothing. */
function findProgram(names) {
  const endings = process.platform === 'win32' ? ['.exe'] : [''];
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      for (const ending of endings) {
        const path = join(folder, name + ending);
        if (folder && isProgram(path)) return path;
      }
    }
  }
}

export function findChromium() {
  const chosen = process.env.PLENORA_CHROMIUM;
  if (chosen) {
    if (isProgram(chosen)) return chosen;
    throw new Error(`PLENORA_CHROMIUM names "${chosen}", which can't be run.`);
  }
  return findProgram(BROWSERS) ?? USUAL_PLACES.find(isProgram);
}

function run(command, words) {
  return spawnSync(command, words, { cwd: ROOT, stdio: 'inherit', shell: false }).status === 0;
}

function installPackages() {
  const wanted = readFileSync(join(ROOT, 'package-lock.json'), 'utf8');
  // Our own copy of the lock file, since npm's has other contents than the one it was given.
  const mark = join(ROOT, 'node_modules', '.installed-lock.json');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  console.log('Installing packages …');
  const npm = process.env.npm_execpath;
  const done = npm
    ? run(process.execPath, [npm, 'install', '--no-audit', '--no-fund'])
    : run('npm', ['install', '--no-audit', '--no-fund']);
  if (!done) throw new Error("The packages couldn't be installed. See npm's message above.");
  writeFileSync(mark, readFileSync(join(ROOT, 'package-lock.json'), 'utf8'));
}

/** Installs from Debian's packages where that is possible: root, and apt at hand. */
function installDebian(packages) {
  const apt = findProgram(['apt-get']);
  if (!apt || process.getuid?.() !== 0) return false;
  console.log(`Installing ${packages.join(', ')} …`);
  return run(apt, ['update', '-q']) && run(apt, ['install', '-y', '-q', ...packages]);
}

/** Gives the path of a Chromium that can be started. */
export function setUp() {
  installPackages();
  const found = findChromium() ?? (installDebian(['chromium']) ? findChromium() : undefined);
  if (!found) {
    throw new Error(
      'Plenora needs Chromium: install it, or name its program in the setting PLENORA_CHROMIUM.',
    );
  }
  process.env.PLENORA_CHROMIUM = found;
  return found;
}

/** What the tests of the whole program press keys with, and the Debian package of each. */
const TEST_PROGRAMS = { Xvfb: 'xvfb', xdotool: 'xdotool', 'dbus-daemon': 'dbus' };

export function setUpTests() {
  const missing = () => Object.keys(TEST_PROGRAMS).filter((name) => !findProgram([name]));
  if (missing().length) installDebian(missing().map((name) => TEST_PROGRAMS[name]));
  if (missing().length) throw new Error(`The tests need ${missing().join(', ')}: install them.`);
}
