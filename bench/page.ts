import type { Bench } from '#bench/figure.ts';
import '#storybook/src/styles.css';

/** What `npm run bench` runs in Chromium, each on a page of its own. */
const benches = import.meta.glob<Bench>('./*.page.{ts,tsx}', { import: 'default' });

Object.assign(window, {
  benchNames: Object.keys(benches),
  runBench: async (name: string) => (await benches[name]?.())?.(),
});
