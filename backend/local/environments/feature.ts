import { forgetEnvironments, takeAlong } from '#backend/local/environments/environments.ts';
import { environmentProcedures } from '#backend/local/environments/procedures.ts';
import { sealOldVariables } from '#backend/local/environments/variables.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** What bots run with. Their computer here has no network: it keeps all else, and connectors use it. */
export const environments: Feature = {
  start(backend) {
    backend.records.together(() => sealOldVariables(backend));
    backend.events.removed.listen((id) => forgetEnvironments(backend, id));
    backend.events.left.listen(({ personId, serverId }) => takeAlong(backend, personId, serverId));
    return { procedures: { environments: environmentProcedures } };
  },
};
