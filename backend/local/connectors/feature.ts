/*
 * Wires connectors into the backend: seeding runs `connectPip` inside `save`, and each start takes
 * one pair of `services` and `signIns` that the procedures and the callback route share, so
 * closing `services` ends what both use.
 */
import { callbackRoute } from '#backend/local/connectors/callback.ts';
import { connectPip } from '#backend/local/connectors/connect-pip.ts';
import { connectorsOf } from '#backend/local/connectors/connectors-of.ts';
import { connectorProcedures } from '#backend/local/connectors/procedures.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** Services elsewhere whose tools bots use. */
export const connectors: Feature = {
  seed: (backend, save) => save(() => connectPip(backend)),
  start(backend) {
    const { services, signIns } = connectorsOf(backend);
    return {
      procedures: { connectors: connectorProcedures(services, signIns) },
      routes: [callbackRoute(services, signIns)],
      close: services.close,
    };
  },
};
