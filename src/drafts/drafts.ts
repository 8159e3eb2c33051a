/** What is begun in this window. It is kept among the person's preferences. */

import type { Unsent } from '#app/stores/unsent.ts';
import type { Release } from '#common/releases.ts';
import { createDrafts } from '#src/drafts/create-drafts.ts';
import { session } from '#src/lib/backend/link.ts';
import { usePicked } from '#src/lib/use-picked.ts';
import { getPrefs, notePrefs, savePrefs } from '#src/voice-prefs.ts';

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

const drafts = createDrafts({
  load: () => getPrefs(),
  note: notePrefs,
  save: savePrefs,
  person: () => session.ids().profile,
  watchLeave,
});

export const {
  getDraft,
  saveDraft,
  draftsAt,
  getUnsent,
  saveUnsent,
  placesUnsent,
  kept,
  onDrafts,
} = drafts;

export const useUnsent = <Part>(channelId: string, pick: (unsent: Unsent) => Part): Part =>
  usePicked(onDrafts, () => getUnsent(channelId), pick);

/** All that the person has written there and nobody has read, as one text. */
export const wordsBegun = (...channelIds: string[]): string =>
  channelIds
    .flatMap((id) => {
      const { title, edit, poll, sends = [] } = getUnsent(id);
      const asked = poll && [poll.question, ...poll.rows.map(({ text }) => text)];
      return [...sends.map(({ text }) => text), title, getDraft(id), edit?.words, ...(asked ?? [])];
    })
    .filter(Boolean)
    .join('\n\n');
