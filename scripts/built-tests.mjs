/**
 * Builds all page tests in one go. From Vite's server, each would load every module of the client by
 * itself, some 1,700 of them.
 */
import { dirname, relative, resolve } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { build } from 'vite';
import { ROOT } from './setup.mjs';

const TEST = /\.page\.test\.tsx?$/;
/** Where the page finds what was built. */
const PLACE = '/built-tests/';
/** The runner's own modules, which the page has already. */
const RUNNER = '/runner/';

const TYPES = {
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
  wasm: 'application/wasm',
};

const nameOf = (file) => relative(ROOT, file).replace(/\.tsx?$/, '');

/** Leaves the runner out, and has scripts bring their styles along: a test has no page that links them. */
const forTests = () => ({
  name: 'for-tests',
  enforce: 'pre',
  async resolveId(source, importer, options) {
    if (/^vitest(\/|$)/.test(source)) return { id: `${RUNNER}${source}.js`, external: 'absolute' };
    if (!source.endsWith('.css') || !/\.[jt]sx?$/.test(importer ?? '')) return;
    const found = await this.resolve(source, importer, { ...options, skipSelf: true });
    return found && `\0style:${found.id}.js`;
  },
  load(id) {
    if (!id.startsWith('\0style:')) return;
    return `import css from ${JSON.stringify(`${id.slice(7, -3)}?inline`)};
const style = document.createElement('style');
style.textContent = css;
document.head.append(style);`;
  },
});

async function buildTests(files) {
  // React as people have it, which takes a third of the time.
  process.env.NODE_ENV = 'production';
  const { output } = await build({
    root: ROOT,
    configFile: false,
    base: PLACE,
    logLevel: 'error',
    plugins: [forTests(), react(), tailwindcss()],
    worker: { format: 'es' },
    build: {
      write: false,
      minify: false,
      target: 'esnext',
      modulePreload: false,
      assetsInlineLimit: 0,
      sourcemap: 'hidden',
      rolldownOptions: {
        input: Object.fromEntries(files.map((file) => [nameOf(file), file])),
        output: {
          entryFileNames: '[name].js',
          // A module still runs only where it is imported, though it shares its file with others.
          strictExecutionOrder: true,
          keepNames: true,
          // The browser reads it all again for each file of tests. Names stay: some tests look at them.
          minify: { compress: false, mangle: false, codegen: { removeWhitespace: true } },
          sourcemapPathTransform: (source, map) => resolve(dirname(map), source),
          codeSplitting: {
            groups: [
              // Most tests do without these.
              { name: 'posthog', test: /\/node_modules\/posthog-js\//, priority: 5 },
              { name: 'emoji', test: /\/node_modules\/emojibase-data\//, priority: 5 },
              { name: 'packages', test: /\/node_modules\//, priority: 4 },
              // Bottom sheets are loaded when the first one opens, and a test has that fail.
              {
                name: 'kit',
                test: /\/(common|realtime|weftkit)\/(?!.*\/present-sheet\.)/,
                priority: 3,
              },
              { name: 'widgets', test: /\/storybook\/src\//, priority: 2 },
              { name: 'client', test: /\/(app|backend|src)\/(?!.*\.page\.test\.)/, priority: 1 },
            ],
          },
        },
      },
    },
  });
  return new Map(output.map((file) => [file.fileName, file]));
}

export function builtTests() {
  let files = [];
  let building;
  const built = () => {
    building ??= buildTests(files);
    return building;
  };
  const plugin = {
    name: 'built-tests',
    enforce: 'pre',
    // The packages are built in.
    config: () => ({ optimizeDeps: { noDiscovery: true } }),
    configureServer({ middlewares, environments }) {
      middlewares.use(PLACE, async ({ url = '' }, response, next) => {
        const name = decodeURIComponent(url.split('?')[0].slice(1));
        const file = (await built()).get(name);
        if (!file) return next();
        if (file.map) {
          // There the runner looks for the lines of a failure.
          const { moduleGraph } = environments.client;
          const module = await moduleGraph.ensureEntryFromUrl(PLACE + name);
          module.transformResult ??= { code: file.code, map: file.map };
        }
        response.setHeader(
          'Content-Type',
          TYPES[name.split('.').pop()] ?? 'application/octet-stream',
        );
        // A font that the browser still has would count as loaded before anybody needs it.
        const isFont = /\.woff2?$/.test(name);
        response.setHeader('Cache-Control', isFont ? 'no-store' : 'max-age=3600');
        response.end(file.code ?? file.source);
      });
    },
    resolveId: (id) => (id.startsWith(RUNNER) ? `\0${id}` : undefined),
    async load(id) {
      if (id.startsWith(`\0${RUNNER}`)) {
        return `export * from ${JSON.stringify(id.slice(RUNNER.length + 1, -3))};`;
      }
      const file = id.split('?')[0];
      if (!TEST.test(file)) return;
      await built();
      return `const file = ${JSON.stringify(`${PLACE}${nameOf(file)}.js`)};
await import(/* @vite-ignore */ file);`;
    },
  };
  return {
    plugin,
    /** Told before the first of them begins. */
    buildOnly(asked) {
      files = asked.filter((file) => TEST.test(file));
    },
  };
}
