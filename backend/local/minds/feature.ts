import { moveOldChanges } from '#backend/local/minds/changes.ts';
import { dropMade } from '#backend/local/minds/drop-made.ts';
import { keyProcedures } from '#backend/local/minds/keys.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

export const minds: Feature = {
  start(backend) {
    backend.records.together(() => moveOldChanges(backend.tables));
    backend.events.removed.listen((id) => dropMade(backend.tables, id));
    return { procedures: { keys: keyProcedures } };
  },
};
