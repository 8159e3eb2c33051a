/*
 * Gives the settings a choice of theme, drawn when `desktop()` gives something, and two switches.
 * Each flag setting is declared once and used twice: the view draws it as a switch, and the
 * section lists it as a row that the search can find. The theme isn't a flag, so its row is
 * written out by hand, and the row's anchor has to stay equal to the control's id.
 */
import { desktop } from '#src/desktop.tsx';
import { flagSetting, PrefSwitch } from '#src/settings/pref-switch.tsx';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingSegmented } from '#storybook/src/components/app/settings/setting-segmented.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

const THEMES = [
  { value: 'system', label: 'System' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
] as const;

const reduceMotion = flagSetting('reduceMotion', {
  label: 'Reduce motion',
  hint: 'Things appear and move without animating. On by itself when your system asks for less motion.',
  keywords: 'animation',
});
const showMembers = flagSetting('showMembers', {
  label: 'Show member list',
  hint: 'The people in a server, beside the chat.',
  keywords: 'people sidebar',
});

function Appearance() {
  const theme = usePref((prefs) => prefs.theme);
  return (
    <SettingsSection>
      {desktop() && (
        <SettingSegmented
          id="theme"
          label="Theme"
          hint="System follows your computer."
          value={theme}
          options={THEMES}
          onValueChange={(next) => savePrefs({ theme: next })}
        />
      )}
      <PrefSwitch setting={reduceMotion} />
      <PrefSwitch setting={showMembers} />
    </SettingsSection>
  );
}

export const appearance: Section = {
  page: 'appearance',
  View: Appearance,
  rows: [
    {
      anchor: 'theme',
      label: 'Theme',
      keywords: 'dark light mode color',
      // The same condition as in the view, so the search offers no theme row where the control
      // isn't drawn.
      applies: () => !!desktop(),
    },
    reduceMotion,
    showMembers,
  ],
};
