/** Proves the whole repository, step by step, and says in one line how it went. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { createInterface } from 'node:readline';
import { ROOT, setUp, setUpTests } from './setup.mjs';

const BIN = join(ROOT, 'node_modules', '.bin');
const reports = mkdtempSync(join(tmpdir(), 'plenora-test-'));
const total = { passed: 0, failed: 0, skipped: 0 };
const red = [];
const failures = [];

/** Its lines come as they are written, among those of what runs beside it. */
async function step(name, command, words) {
  const begun = performance.now();
  console.log(`\n── ${name}`);
  const child = spawn(join(BIN, command), words, {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'pipe'],
    shell: process.platform === 'win32',
  });
  createInterface({ input: child.stdout }).on('line', (line) => console.log(line));
  createInterface({ input: child.stderr }).on('line', (line) => console.error(line));
  const [code] = await once(child, 'close');
  const seconds = ((performance.now() - begun) / 1000).toFixed(1);
  console.log(`── ${name}: ${code === 0 ? 'good' : 'FAILED'} (${seconds} s)`);
  if (code !== 0) red.push(name);
  return code === 0;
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
// Each of them waits much of its time, so that together they take little longer than the longest.
await Promise.all([
  tests('Node tests', 'node'),
  tests('page tests', 'page'),
  isBuilt && tests('end-to-end runs', 'e2e'),
]);
rmSync(reports, { recursive: true, force: true });

for (const failure of failures) console.log(`\n✗ ${failure}`);
if (red.length) console.log(`\nFailed: ${red.join(', ')}`);
console.log(`\n${total.passed} passed, ${total.failed} failed, ${total.skipped} skipped`);
process.exitCode = red.length ? 1 : 0;
