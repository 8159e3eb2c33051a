/**
 * A bot's computer: a shell over files in memory.
 *
 * Plain JavaScript, run from its source, since its process may read nothing but this and the packages.
 */
import { Bash, InMemoryFs, MountableFs } from 'just-bash';
import { CopiedFiles } from './copied-files.mjs';

const HOME = '/workspace';

const executionLimits = {
  maxExecutionTimeMs: 10_000,
  maxFileSystemBytes: 50_000_000,
  maxOutputSize: 1_000_000,
};

const fs = new InMemoryFs({ [`${HOME}/.keep`]: '' });
await fs.rm(`${HOME}/.keep`);
const all = new MountableFs({ base: fs });
/** Of each repository, in the order of the lines to them: the first comes after the one to our parent. */
const copies = process.argv.slice(2).map((folder, index) => {
  const files = new CopiedFiles(index + 4);
  all.mount(folder, files);
  return files;
});
const bash = new Bash({ fs: all, cwd: HOME, executionLimits });
/** The files as whoever sends the commands has them. */
let known = new Map();

async function look() {
  const files = new Map();
  for (const path of fs.getAllPaths()) {
    if (!path.startsWith(`${HOME}/`)) continue;
    // Links aren't kept: what they lead to is there by itself, or lies outside.
    const { isFile, isSymbolicLink } = await fs.lstat(path);
    if (isFile && !isSymbolicLink) files.set(path, await fs.readFileBuffer(path));
  }
  return files;
}

async function take(changes) {
  for (const [path] of changes) await fs.rm(path, { recursive: true, force: true });
  for (const [path, bytes] of changes) if (bytes) await fs.writeFile(path, bytes);
  known = await look();
}

/** Each path with its new bytes, or without any where it is gone. */
async function changesSince() {
  const now = await look();
  const changes = [...known.keys()].filter((path) => !now.has(path)).map((path) => [path]);
  for (const [path, bytes] of now) {
    const before = known.get(path);
    if (!before || Buffer.compare(before, bytes)) changes.push([path, bytes]);
  }
  known = now;
  return changes;
}

process.on('message', async ({ changes, listings, command, variables, maxFiles, maxBytes }) => {
  await take(changes);
  for (const [index, listing] of listings.entries()) if (listing) copies[index].take(listing);
  const { stdout, stderr, exitCode } = await bash.exec(command, { env: variables });
  const made = await changesSince();
  const size = made.reduce((sum, [, bytes]) => sum + (bytes?.length ?? 0), 0);
  process.send({
    output: stdout + stderr,
    // One that only finds nothing says no word of it.
    failed: exitCode !== 0 && stderr !== '',
    // Sending a hundred thousand files would keep everybody waiting.
    changes: made.length > maxFiles || size > maxBytes ? undefined : made,
    copied: copies.map((files) => files.changes()),
  });
});
process.on('disconnect', () => process.exit());
