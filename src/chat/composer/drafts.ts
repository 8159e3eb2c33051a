/** This window's drafts. They are kept among the person's preferences. */
import { createDrafts } from '#src/chat/composer/create-drafts.ts';
import type { Release } from '#src/lib/releases.ts';
import { getPrefs, savePrefs } from '#src/voice-prefs.ts';

/** A hidden page may be ended without another word. */
function watchLeave(leave: () => void): Release {
  const hidden = () => {
    if (document.visibilityState === 'hidden') leave();
  };
  document.addEventListener('visibilitychange', hidden);
  window.addEventListener('pagehide', leave);
  return () => {
    document.removeEventListener('visibilitychange', hidden);
    window.removeEventListener('pagehide', leave);
  };
}

export const { getDraft, saveDraft, onDrafts } = createDrafts({
  load: () => getPrefs().drafts,
  save: (drafts) => savePrefs({ drafts }),
  watchLeave,
});
