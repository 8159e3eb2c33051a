/*
 * Checks by way of the browser's own events when a draft moves from memory into the preferences,
 * and then how the texts of unsaved fields are read, dropped and joined.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { unsavedTextsOf } from '#src/drafts/unsaved-texts.ts';
import { getPrefs, savePrefs } from '#src/voice-prefs.ts';

test('drafts live among the preferences, and are there before the page goes', () => {
  savePrefs({ drafts: { kept: 'From yesterday' } });
  expect(getDraft('kept')).toBe('From yesterday');
  saveDraft('c', 'half a thou');
  // Saving alone leaves the preferences as they were; the leaving event writes the draft. Values
  // are compared below, so the key that 'c' gets stays open.
  expect(getPrefs().drafts).toEqual({ kept: 'From yesterday' });
  window.dispatchEvent(new Event('pagehide'));
  expect(Object.values(getPrefs().drafts)).toEqual(['From yesterday', 'half a thou']);

  // The last that still reaches the shell on a reload.
  saveDraft('c', 'half a though');
  window.dispatchEvent(new Event('beforeunload'));
  expect(Object.values(getPrefs().drafts)).toContain('half a though');

  // A hidden page may be ended without another word.
  saveDraft('c', 'half a thought');
  const state = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  onTestFinished(() => state.mockRestore());
  document.dispatchEvent(new Event('visibilitychange'));
  expect(Object.values(getPrefs().drafts)).toContain('half a thought');
});

test('what was left in a field counts among the words that would go with its place', () => {
  const goal = { text: 'A boat with oars', over: 'A boat' };
  unsavedTextsOf('boat').keep('goal', goal);
  // A second object for the same id finds the first one's text through the drafts. Its words()
  // knows a field once that field was read or kept through it.
  const { read, keep, words } = unsavedTextsOf('boat');
  expect(read('goal')).toEqual(goal);
  keep('name', { text: 'Heron', over: '' });
  expect(words()).toBe('A boat with oars\n\nHeron');
  keep('goal', undefined);
  expect(words()).toBe('Heron');
});
