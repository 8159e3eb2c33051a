/**
 * The page's copy of the person's preferences.
 *
 * A change shows at once and goes to the shell, which owns them; what the shell then sends replaces
 * the copy whole. Each change makes a new record, so that a change is seen by identity.
 */
import { useSyncExternalStore } from 'react';
import type { Entries } from '#app/runtime/entries.ts';
import settingsStore, { type Settings } from '#app/stores/settings.store.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { usePicked } from '#src/lib/use-picked.ts';

export type PrefsSource = {
  /** Brings the record once it is known, then every later one. */
  watch(listener: (record: Partial<Settings>) => void): Release;
  /** May answer once it is written down. */
  save(patch: Partial<Settings>): unknown;
  /** Brings the shell single entries of records that only this window writes. */
  note(records: Partial<Settings>, entries: Entries): void;
};

/** Until the shell's record has come. No shortcut counts before the shell names it. */
export const defaultPrefs: Settings = {
  ...settingsStore.initial,
  muteShortcut: '',
  deafenShortcut: '',
  disconnectShortcut: '',
};

const watchers = createWatchers();
let current = defaultPrefs;
let source: PrefsSource | undefined;

function show(next: Settings) {
  current = next;
  watchers.notify();
}

/** Called once, before the client is drawn. */
export function setPrefsSource(next: PrefsSource) {
  source = next;
  source.watch((record) => show({ ...defaultPrefs, ...record }));
}

export const getPrefs = () => current;
export const onPrefs = watchers.add;
export const usePrefs = () => useSyncExternalStore(onPrefs, getPrefs);

/** Shows a change without keeping it, as while a panel's edge is dragged. */
export function previewPrefs(patch: Partial<Settings>) {
  show({ ...current, ...patch });
}

/**
 * Nested records are replaced whole: build them from `getPrefs` first. What it answers can be waited for:
 * then it is written down.
 */
export function savePrefs(patch: Partial<Settings>) {
  previewPrefs(patch);
  return source?.save(patch);
}

/**
 * What somebody types outlasts this page with each letter. Nobody is told, and `savePrefs` has to follow: only
 * then a power cut costs nothing either.
 */
export const notePrefs: PrefsSource['note'] = (records, entries) => source?.note(records, entries);

/** What `pick` takes of the record; its caller is drawn again only when that changes. */
export const usePref = <Part>(pick: (prefs: Settings) => Part): Part =>
  usePicked(onPrefs, getPrefs, pick);
