/**
 * Proves the whole repository, and says in one line how it went.
 *
 * Page tests take the longest and the whole program waits more than it works, so these run beside each other.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { ROOT, setUp, setUpTests } from './setup.mjs';

const BIN = join(ROOT, 'node_modules', '.bin');
const reports = mkdtempSync(join(tmpdir(), 'plenora-test-'));
const total = { passed: 0, failed: 0, skipped: 0 };
const red = [];
const failures = [];

/** Steps that run beside each other speak in turn, the first to begin first. */
let told = Promise.resolve();

async function step(name, command, words) {
  const begun = performance.now();
  const child = spawn(join(BIN, command), words, {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'pipe'],
    shell: process.platform === 'win32',
    env: process.stdout.isTTY ? { FORCE_COLOR: '1', ...process.env } : process.env,
  });
  const held = [];
  let hear = (output) => held.push(output);
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (output) => hear(output));
  const end = new Promise((resolve) => {
    const tell = (good) => resolve({ good, seconds: (performance.now() - begun) / 1000 });
    child.on('error', () => tell(false));
    child.on('close', (code) => tell(code === 0));
  });

  told = told.then(async () => {
    console.log(`\n── ${name}`);
    hear = (output) => process.stdout.write(output);
    held.forEach(hear);
    const { good, seconds } = await end;
    console.log(`── ${name}: ${good ? 'good' : 'FAILED'} (${seconds.toFixed(1)} s)`);
  });
  const { good } = await end;
  if (!good) red.push(name);
  return good;
}

async function check(name, command, words) {
  const good = await step(name, command, words);
  total[good ? 'passed' : 'failed']++;
  return good;
}

async function tests(name, project) {
  const report = join(reports, `${project}.json`);
  const words = ['run', '--project', project, '--reporter=default', '--reporter=json'];
  const good = await step(name, 'vitest', [...words, `--outputFile.json=${report}`]);
  let counts = { numPassedTests: 0, numFailedTests: 0, numPendingTests: 0, testResults: [] };
  try {
    counts = JSON.parse(readFileSync(report, 'utf8'));
  } catch {
    // The runner ended before it could report; its exit code tells.
  }
  total.passed += counts.numPassedTests;
  total.skipped += counts.numPendingTests;
  // A file that can't even be loaded fails the run without a failed test.
  total.failed += counts.numFailedTests || (good ? 0 : 1);
  failures.push(...counts.testResults.flatMap(failuresIn));
}

/** What failed in a file, a text each: the runner's own words are thousands of lines further up by the end. */
function failuresIn({ name, message, assertionResults }) {
  const file = relative(ROOT, name);
  const failed = assertionResults.filter((test) => test.status === 'failed');
  const texts = failed.map((test) => [`${file} > ${test.fullName}`, ...test.failureMessages]);
  if (!texts.length && message) texts.push([file, message]);
  return texts.map((lines) => lines.join('\n').slice(0, 2000));
}

setUp();
setUpTests();
await check('types', 'tsc', ['--noEmit']);
await check('lint', 'biome', ['check', '--error-on-warnings', '.']);
const isBuilt = await check('build', 'vite', ['build', '--app']);
const pages = tests('page tests', 'page');
await tests('Node tests', 'node');
if (isBuilt) await tests('end-to-end runs', 'e2e');
await pages;
await told;
rmSync(reports, { recursive: true, force: true });

for (const failure of failures) console.log(`\n✗ ${failure}`);
if (red.length) console.log(`\nFailed: ${red.join(', ')}`);
console.log(`\n${total.passed} passed, ${total.failed} failed, ${total.skipped} skipped`);
process.exitCode = red.length ? 1 : 0;
