/**
 * The page's way to the person's settings, which the shell owns.
 *
 * The shell takes whole records only. So that changes in quick succession all survive, those it
 * hasn't answered yet are laid over whatever record arrives meanwhile.
 */

import { rpc, setStore, tell, watchStore } from '#app/runtime/client.ts';
import type { Entries } from '#app/runtime/entries.ts';
import settingsStore, { type Settings } from '#app/stores/settings.store.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';

type SettingsLoad = 'loading' | 'ready' | 'failed';

export type SettingsSource = ReturnType<typeof createSettingsSource>;

export function createSettingsSource() {
  const watchers = createWatchers();
  const unanswered = new Set<Partial<Settings>>();
  let load: SettingsLoad = 'loading';
  let stored: Settings | undefined;

  /** Nobody else writes these: this window's copy is always the newest. */
  let typed: Partial<Settings> = {};

  const merged = (record: Settings): Settings => Object.assign({}, record, ...unanswered, typed);

  function settle(next: SettingsLoad) {
    if (load !== 'loading') return;
    load = next;
    watchers.notify();
  }

  return {
    /** Changes once: to "ready" with the first valid record, or to "failed". */
    load: { subscribe: watchers.add, get: () => load },

    watch(listener: (settings: Settings) => void): Release {
      return watchStore(
        'settings',
        (record) => {
          const checked = settingsStore.schema.safeParse(record);
          if (!checked.success) return settle('failed');
          stored = checked.data;
          listener(merged(stored));
          settle('ready');
        },
        () => settle('failed'),
      );
    },

    /**
     * Resolves once it is written down. Nothing before the first record: a change of what isn't known would
     * wipe the rest.
     */
    async save(patch: Partial<Settings>) {
      if (!stored) return;
      unanswered.add(patch);
      const answered = () => unanswered.delete(patch);
      // The shell's record arrives before its answer does; a refused change is let go.
      await setStore('settings', merged(stored)).then(answered, answered);
    },

    note(records: Partial<Settings>, entries: Entries) {
      if (!stored) return;
      typed = records;
      tell(rpc.app.changeStore({ name: 'settings', entries }));
    },
  };
}
