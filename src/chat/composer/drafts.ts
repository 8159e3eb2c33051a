/** This window's drafts. They are kept among the person's preferences. */

import type { Release } from '#common/releases.ts';
import { createDrafts } from '#src/chat/composer/create-drafts.ts';
import { session } from '#src/lib/backend/link.ts';
import { getPrefs, savePrefs } from '#src/voice-prefs.ts';

/**
 * On a reload, only the first of these words still reaches the shell; when the program ends, only the
 * others come. A hidden page may be ended without another one.
 */
function watchLeave(leave: () => void): Release {
  const hidden = () => {
    if (document.visibilityState === 'hidden') leave();
  };
  document.addEventListener('visibilitychange', hidden);
  window.addEventListener('beforeunload', leave);
  window.addEventListener('pagehide', leave);
  return () => {
    document.removeEventListener('visibilitychange', hidden);
    window.removeEventListener('beforeunload', leave);
    window.removeEventListener('pagehide', leave);
  };
}

export const { getDraft, saveDraft, onDrafts } = createDrafts({
  load: () => getPrefs().drafts,
  save: (drafts) => savePrefs({ drafts }),
  person: () => session.ids().profile,
  watchLeave,
});
