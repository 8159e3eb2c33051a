/*
 * Gives the settings the switches for desktop notifications and message sounds, and a slider for
 * the volume. The switches come from flag settings that are also the search rows. The slider has
 * no row of its own.
 */
import { desktop } from '#src/desktop.tsx';
import { flagSetting, PrefSwitch } from '#src/settings/pref-switch.tsx';
import { playCue } from '#src/sounds/play-cue.ts';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingSlider } from '#storybook/src/components/app/settings/setting-slider.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * A function and not a value, so it is asked whenever the switches are drawn or the search rows
 * are gathered.
 */
const hasDesktop = () => !!desktop();

const onDesktop = flagSetting('notifications', {
  label: 'Desktop notifications',
  hint: 'New messages while Plenora is in the background.',
  keywords: 'alerts',
  applies: hasDesktop,
});
const withText = flagSetting('notificationText', {
  label: 'Show message text',
  hint: 'Off shows only who wrote and where.',
  keywords: 'preview privacy',
  applies: hasDesktop,
});
/**
 * With `volume` among its keywords, this row is what leads a search for the volume to the page
 * with the slider.
 */
const sounds = flagSetting('messageSounds', {
  label: 'Message sounds',
  hint: 'A soft sound for DMs and mentions while Plenora is open.',
  keywords: 'volume',
});

function Notifications() {
  const soundVolume = usePref((prefs) => prefs.soundVolume);
  return (
    <SettingsSection>
      <PrefSwitch setting={onDesktop} />
      <PrefSwitch setting={withText} />
      <PrefSwitch setting={sounds} />
      <SettingSlider
        label="Sound volume"
        value={soundVolume}
        min={0}
        max={100}
        step={5}
        format={(value) => `${value}%`}
        onCommit={(value) => {
          // Saved once the person settles on a value, in steps of 5 from 0 to 100.
          savePrefs({ soundVolume: value });
          // Lets them hear the new volume. The value is handed over, so the cue doesn't depend on
          // the saved one being up to date.
          playCue('mention', value);
        }}
      />
    </SettingsSection>
  );
}

export const notifications: Section = {
  page: 'notifications',
  View: Notifications,
  rows: [onDesktop, withText, sounds],
};
