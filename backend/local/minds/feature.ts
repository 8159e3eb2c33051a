import { refreshPreviews } from '#backend/local/apps/previews.ts';
import { forgetOldChanges, moveOldChanges } from '#backend/local/minds/changes.ts';
import { dropMade } from '#backend/local/minds/drop-made.ts';
import { keyProcedures } from '#backend/local/minds/keys.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

export const minds: Feature = {
  start(backend) {
    backend.events.replied.listen(({ author_id }) => forgetOldChanges(backend, author_id));
    backend.events.removed.listen((id) => dropMade(backend, id));
    return {
      procedures: { keys: keyProcedures },
      ready() {
        try {
          backend.records.together(() => {
            moveOldChanges(backend.tables);
            refreshPreviews(backend);
          });
        } catch {
          // The disk is full, which has been logged. All else works, and the next start tries again.
        }
      },
    };
  },
};
