import type { StoreDefinition } from '#app/runtime/index.ts';
import settings, { type Settings } from '#app/stores/settings.store.ts';
import shell, { type ShellState } from '#app/stores/shell.store.ts';

export type StoreValues = { settings: Settings; shell: ShellState };
export type StoreName = keyof StoreValues;

/** The records that the shell owns and every window may watch. */
export const stores: { [Name in StoreName]: StoreDefinition<StoreValues[Name]> } = {
  settings,
  shell,
};
