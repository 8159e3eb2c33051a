import { refreshPreviews } from '#backend/local/apps/previews.ts';
import { forgetOldChanges, moveOldChanges } from '#backend/local/bot-things/changes.ts';
import { dropMade } from '#backend/local/bot-things/drop-made.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/** What bots keep and make: notes, files, daily work and apps. */
export const botThings: Feature = {
  start(backend) {
    backend.events.replied.listen(({ author_id }) => forgetOldChanges(backend, author_id));
    backend.events.removed.listen((id) => dropMade(backend, id));
    return {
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
