/** Serves the page of all widgets, the bench that they are made on. */
import { join } from 'node:path';
import { ROOT, setUp } from './setup.mjs';

setUp();
const { createServer } = await import('vite');
const { default: react } = await import('@vitejs/plugin-react');
const { default: tailwindcss } = await import('@tailwindcss/vite');

const server = await createServer({
  configFile: false,
  root: join(ROOT, 'storybook', 'widgets'),
  cacheDir: join(ROOT, 'node_modules', '.vite-widgets'),
  plugins: [react(), tailwindcss()],
  server: { port: 6006, fs: { allow: [ROOT] } },
});
await server.listen();
server.printUrls();
