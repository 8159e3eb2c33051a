/*
 * Makes one object of a boolean preference, good both for drawing a switch and for finding it. The
 * anchor made by `flagSetting` becomes the id of the switch in `PrefSwitch`.
 */
import type { Settings } from '#app/stores/settings.store.ts';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import type { SettingsRow } from '#src/workspace/regions.ts';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';

/**
 * Leaves the names of the boolean settings alone: `reduceMotion` fits, `soundVolume` doesn't.
 */
type Flag = {
  [Name in keyof Settings]: Settings[Name] extends boolean ? Name : never;
}[keyof Settings];

/** A switch of one of the person's preferences, which is also the row by which the search finds it. */
type FlagSetting = SettingsRow & { readonly pref: Flag; readonly hint?: string };

/**
 * `messageSounds` gets the anchor `message-sounds`.
 */
export const flagSetting = (pref: Flag, texts: Omit<FlagSetting, 'pref' | 'anchor'>) => ({
  pref,
  anchor: pref.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),
  ...texts,
});

export function PrefSwitch({ setting }: { setting: FlagSetting }) {
  const { pref, anchor, label, hint, applies } = setting;
  const checked = usePref((prefs) => prefs[pref]);
  // Stands after `usePref`, since hooks have to run in every render.
  if (applies && !applies()) return null;
  return (
    <SettingSwitch
      id={anchor}
      label={label}
      hint={hint}
      checked={checked}
      onCheckedChange={(on) => savePrefs({ [pref]: on })}
    />
  );
}
