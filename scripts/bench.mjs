/**
 * Prints the figures of `bench/`, each beside its bare counterpart. It judges nothing.
 *
 * `npm run bench -- rows` runs only what has "rows" in its file's name.
 */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { emojiFont } from './emoji-font.mjs';
import { plainSelectors } from './plain-selectors.mjs';
import { ROOT, setUp } from './setup.mjs';

const chromium = setUp();
const wanted = process.argv[2] ?? '';
process.env.NODE_ENV = 'production';

const { build, preview } = await import('vite');
const { default: react } = await import('@vitejs/plugin-react');
const { default: tailwindcss } = await import('@tailwindcss/vite');
const root = join(ROOT, 'bench');
const outDir = join(ROOT, 'dist', 'bench');
const common = {
  configFile: false,
  root,
  logLevel: 'warn',
  plugins: [react(), tailwindcss(), emojiFont(), plainSelectors()],
};

function print(file, figures) {
  console.log(`\n${file.replace('./', '')}`);
  for (const { name, ours, bare, unit, asked } of figures) {
    const shown = (value) => `${value.toFixed(value < 10 ? 2 : 1)} ${unit}`;
    const beside =
      bare === undefined ? '' : `   bare ${shown(bare)}   × ${(ours / bare).toFixed(2)}`;
    const wanted = asked === undefined ? '' : `   asked: ${asked}`;
    console.log(`  ${name.padEnd(64)} ${shown(ours).padStart(12)}${beside}${wanted}`);
  }
}

await build({
  ...common,
  build: { ssr: 'node.ts', outDir: join(outDir, 'node'), emptyOutDir: true },
});
const { benches, startBackend } = await import(pathToFileURL(join(outDir, 'node', 'node.js')).href);
for (const [file, load] of Object.entries(benches)) {
  if (file.includes(wanted)) print(file, await (await load())());
}

await build({
  ...common,
  // As the program's own page: what older browsers need instead costs each element.
  build: { cssTarget: 'chrome123', outDir: join(outDir, 'page'), emptyOutDir: true },
});
const server = await preview({
  ...common,
  build: { outDir: join(outDir, 'page') },
  preview: { port: 0, host: '127.0.0.1' },
});
const { chromium: browsers } = await import('playwright-core');
const browser = await browsers.launch({
  executablePath: chromium,
  args: [
    '--use-fake-device-for-media-stream=fps=30',
    '--use-fake-ui-for-media-stream',
    '--autoplay-policy=no-user-gesture-required',
    '--allow-loopback-in-peer-connection',
  ],
});

/** A backend for a page that needs one, with these people. */
async function openBackend(names) {
  const backend = await startBackend({ test: true, mail: () => {} });
  return names.map(backend.newPerson);
}

/**
 * How long the page's own thread has worked by now, in milliseconds. Time that other programs of a busy
 * machine took from it doesn't count.
 */
async function watchWork(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return 1_000 * metrics.find(({ name }) => name === 'TaskDuration').value;
  };
}
try {
  const { port } = server.httpServer.address();
  const open = async () => {
    const page = await browser.newPage({ viewport: { width: 1280, height: 820 } });
    page.on('pageerror', (error) => console.error(error));
    await page.exposeFunction('openBackend', openBackend);
    await page.exposeFunction('readWork', await watchWork(page));
    await page.goto(`http://127.0.0.1:${port}/`);
    return page;
  };
  const first = await open();
  const files = await first.evaluate(() => window.benchNames);
  await first.close();
  for (const file of files.filter((name) => name.includes(wanted))) {
    const page = await open();
    print(file, await page.evaluate((name) => window.runBench(name), file));
    await page.close();
  }
} finally {
  await browser.close();
  await server.close();
}
process.exit();
