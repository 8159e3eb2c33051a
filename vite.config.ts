import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type EnvironmentOptions } from 'vite';
import { emojiFont } from './scripts/emoji-font.mjs';
import { plainScripts } from './scripts/plain-scripts.mjs';
import { plainSelectors } from './scripts/plain-selectors.mjs';

/** What runs in Node.js: its packages are read from node_modules, not built in. */
const program = (input: string, folder: string): EnvironmentOptions => ({
  consumer: 'server',
  build: {
    outDir: `../../dist/${folder}`,
    emptyOutDir: false,
    target: 'node20',
    rolldownOptions: { input },
  },
});

/**
 * One build makes the window's page, the shell process and the local backend. It leaves the files of
 * earlier ones: a program that runs still reads them.
 */
export default defineConfig({
  root: 'app/windows',
  plugins: [react(), tailwindcss(), emojiFont(), plainScripts(), plainSelectors()],
  build: {
    outDir: '../../dist/page',
    emptyOutDir: false,
    target: 'es2023',
    // Older browsers know no `light-dark()`, and what replaces it can't switch a part of the page.
    cssTarget: 'chrome123',
    rolldownOptions: { input: 'app/windows/main/index.html' },
    // The pages come from this machine, not over a network.
    chunkSizeWarningLimit: 2_000,
  },
  builder: {},
  environments: {
    // Built in after all: reading so many small files took longer than everything else.
    shell: { ...program('app/entry.ts', 'shell'), resolve: { noExternal: ['zod'] } },
    backend: {
      ...program('backend/local/main.ts', 'backend'),
      // Its program for this machine lies beside it.
      resolve: { noExternal: true, external: ['libsql'] },
    },
  },
});
