import type { Backend } from '#backend/local/shared/backend.ts';
import type { Routers } from '#backend/local/shared/router.ts';
import type { Route } from '#backend/local/web/route.ts';

/** What one folder adds to the backend. Its tables stand in `backend/local/tables.ts`. */
export type Feature = {
  /**
   * Brings its part of the workshop: once for all records, also for those from before the feature.
   * What it writes goes into one `save`; files are stored before.
   */
  seed?(backend: Backend, save: (write: () => void) => void): void | Promise<void>;
  /** Begins its work, and answers how others reach it. */
  start(backend: Backend): Running;
};

export type Running = {
  procedures?: Routers;
  routes?: Route[];
  /** People can reach it from now on, and its address is known. */
  ready?(): void;
  close?(): void;
};
