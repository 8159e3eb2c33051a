import { desktop } from '#src/desktop.tsx';
import { playCue } from '#src/sounds/play-cue.ts';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import {
  SettingSlider,
  SettingSwitch,
  SettingsSection,
} from '#storybook/src/components/app/settings/setting-rows.tsx';

function Notifications() {
  const { notifications, notificationText, messageSounds, soundVolume } = usePrefs();
  return (
    <SettingsSection>
      {desktop() && (
        <>
          <SettingSwitch
            id="notifications"
            label="Desktop notifications"
            hint="New messages while Plenora is in the background."
            checked={notifications}
            onCheckedChange={(on) => savePrefs({ notifications: on })}
          />
          <SettingSwitch
            id="notification-text"
            label="Show message text"
            hint="Off shows only who wrote and where."
            checked={notificationText}
            onCheckedChange={(on) => savePrefs({ notificationText: on })}
          />
        </>
      )}
      <SettingSwitch
        id="message-sounds"
        label="Message sounds"
        hint="A soft sound for DMs and mentions while Plenora is open."
        checked={messageSounds}
        onCheckedChange={(on) => savePrefs({ messageSounds: on })}
      />
      <SettingSlider
        label="Sound volume"
        value={soundVolume}
        min={0}
        max={100}
        step={5}
        format={(value) => `${value}%`}
        onCommit={(value) => {
          savePrefs({ soundVolume: value });
          playCue('mention', value);
        }}
      />
    </SettingsSection>
  );
}

const hasDesktop = () => !!desktop();

export const notifications: Section = {
  page: 'notifications',
  View: Notifications,
  rows: [
    {
      anchor: 'notifications',
      label: 'Desktop notifications',
      keywords: 'alerts',
      applies: hasDesktop,
    },
    {
      anchor: 'notification-text',
      label: 'Show message text',
      keywords: 'preview privacy',
      applies: hasDesktop,
    },
    { anchor: 'message-sounds', label: 'Message sounds', keywords: 'volume' },
  ],
};
