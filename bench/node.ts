import type { Bench } from '#bench/figure.ts';

/** What `npm run bench` runs in Node.js. */
export const benches = import.meta.glob<Bench>('./*.node.ts', { import: 'default' });

/** For pages that need one. */
export { startBackend } from '#backend/local/start-backend.ts';
