/*
 * Checks that a draft can be read back from the preferences, and that a changed one is written
 * there as the page goes: first on `pagehide`, then on the page turning hidden.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { getDraft, saveDraft } from '#src/chat/composer/drafts.ts';
import { getPrefs, savePrefs } from '#src/voice-prefs.ts';

test('drafts live among the preferences, and are there before the page goes', () => {
  savePrefs({ drafts: { kept: 'From yesterday' } });
  expect(getDraft('kept')).toBe('From yesterday');
  saveDraft('c', 'half a thou');
  // Saving alone leaves the preferences as they were, so the words depend on the event below.
  expect(getPrefs().drafts).toEqual({ kept: 'From yesterday' });
  window.dispatchEvent(new Event('pagehide'));
  expect(getPrefs().drafts).toEqual({ kept: 'From yesterday', c: 'half a thou' });

  // A hidden page may be ended without another word.
  saveDraft('c', 'half a thought');
  const state = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  onTestFinished(() => state.mockRestore());
  document.dispatchEvent(new Event('visibilitychange'));
  expect(getPrefs().drafts.c).toBe('half a thought');
});
