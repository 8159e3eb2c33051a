import { desktop } from '#src/desktop.tsx';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import {
  SettingSegmented,
  SettingSwitch,
  SettingsSection,
} from '#storybook/src/components/app/settings/setting-rows.tsx';

const THEMES = [
  { value: 'system', label: 'System' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
] as const;

function Appearance() {
  const { theme, reduceMotion, showMembers } = usePrefs();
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
      <SettingSwitch
        id="reduce-motion"
        label="Reduce motion"
        hint="Things appear and move without animating. On by itself when your system asks for less motion."
        checked={reduceMotion}
        onCheckedChange={(on) => savePrefs({ reduceMotion: on })}
      />
      <SettingSwitch
        id="show-members"
        label="Show member list"
        hint="The people in a server, beside the chat."
        checked={showMembers}
        onCheckedChange={(on) => savePrefs({ showMembers: on })}
      />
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
      applies: () => !!desktop(),
    },
    { anchor: 'reduce-motion', label: 'Reduce motion', keywords: 'animation' },
    { anchor: 'show-members', label: 'Show member list', keywords: 'people sidebar' },
  ],
};
