import { availableParallelism } from 'node:os';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { configDefaults, defineConfig, type Plugin } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { backendCommands } from '#backend/local/testing/commands.ts';
import { builtTests } from './scripts/built-tests.mjs';
import { findChromium } from './scripts/setup.mjs';
import { makeLinesUneven } from './scripts/uneven.mjs';

const PAGE_TESTS = '**/*.page.test.{ts,tsx}';
const E2E_TESTS = 'e2e/**/*.test.ts';

/** What hasn't come by then never comes, however busy the machine is. */
const PATIENCE_MS = 60_000;

/** A busy machine takes its time: a test fails because something never happens, not because it is late. */
const FOR_ALL = {
  // For the longest tests. What never comes is given up much earlier.
  testTimeout: 600_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: PATIENCE_MS } },
  setupFiles: ['weftkit/testing/tell-all.ts'],
};

/** Begun last, they would keep everybody waiting at the end. */
const LONGEST =
  /(fence[-a-z]*|every-[a-z]+|widgets|motion|odd-steps|private|faults|looks|taken-away|leftovers|administration)\.page\.test\.|e2e\/(call[-a-z]*|bots|two-people)\.test\./;

const built = builtTests();

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    built.buildOnly(files.map(({ moduleId }) => moduleId));
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => LONGEST.test(moduleId);
    // Which fonts a page loads shows only in a browser that has drawn nothing yet.
    const rank = (file: TestSpecification) =>
      file.moduleId.endsWith('/styles.page.test.ts') ? 0 : isLong(file) ? 1 : 2;
    return sorted.sort((a, b) => rank(a) - rank(b));
  }
}

/**
 * The runner forgets about pages what it was told for all: `--maxWorkers`. More than there are processors,
 * since a page mostly waits: for its next picture, or for an answer.
 */
const asManyPages: Plugin = {
  name: 'as-many-pages',
  configureVitest({ project, vitest }) {
    project.config.maxWorkers = vitest.config.maxWorkers ?? availableParallelism() + 2;
  },
};

/** Whoever watches their tests wants the one file that they have changed, and at once. */
const runsOnce = process.argv.includes('run');

/** `UNEVEN=1` makes any machine a busy one behind a bad line. */
const isUneven = Boolean(process.env.UNEVEN);
if (isUneven) makeLinesUneven();

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          ...FOR_ALL,
          name: 'node',
          environment: 'node',
          include: ['**/*.test.{ts,tsx}'],
          exclude: [...configDefaults.exclude, PAGE_TESTS, E2E_TESTS],
        },
      },
      {
        plugins: [asManyPages, ...(runsOnce ? [built.plugin] : [react(), tailwindcss()])],
        test: {
          ...FOR_ALL,
          name: 'page',
          include: [PAGE_TESTS],
          setupFiles: [
            ...FOR_ALL.setupFiles,
            'weftkit/testing/begin-afresh.ts',
            'weftkit/testing/stay-in-front.ts',
            'weftkit/testing/draw-small.ts',
            ...(isUneven ? ['weftkit/testing/stumble.ts'] : []),
          ],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1280, height: 820 },
            provider: playwright({
              // Without one, `expect.element` waits for as long as the whole test may take.
              actionTimeout: PATIENCE_MS,
              launchOptions: {
                executablePath: findChromium(),
                args: [
                  // A camera and a microphone that everybody has, and may use.
                  '--use-fake-device-for-media-stream',
                  '--use-fake-ui-for-media-stream',
                  '--allow-loopback-in-peer-connection',
                  // Where pages offer tools to an assistant of the browser's own.
                  '--enable-features=WebMCP',
                ],
              },
              // A smaller window would shrink the page, and a pixel moved wouldn't be a pixel.
              contextOptions: { viewport: { width: 1280, height: 820 } },
            }),
            instances: [{ browser: 'chromium' }],
            commands: backendCommands,
          },
        },
      },
      {
        test: {
          ...FOR_ALL,
          name: 'e2e',
          environment: 'node',
          include: [E2E_TESTS],
          globalSetup: 'e2e/build.ts',
          // Each starts the whole program, some of them several times.
          maxWorkers: 3,
        },
      },
    ],
  },
});
