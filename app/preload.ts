import type { PageTransport } from '#app/platform/platform.ts';

/** What the page sees of the shell, under the global name `plenora`. */
export type Plenora = {
  call: PageTransport['call'];
  /** Hears what the shell sends on "store" and "event". */
  on: PageTransport['listen'];
};

/** Travels to the page as text, so it uses nothing but its argument. */
export const buildPlenora = ({ call, listen }: PageTransport): Plenora => ({ call, on: listen });
