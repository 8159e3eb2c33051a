/*
 * Shows each kind of settings row in one section, and the list of changed notification settings.
 * `Rows` holds the switch, slider and theme values in state, so those three respond to input; the
 * other rows have fixed values and handlers that keep nothing. The notification list is drawn from
 * `CHANGES`, and its handlers leave it as it is.
 */
import { useState } from 'react';
import {
  type NotifyChange,
  NotifyChanges,
} from '#storybook/src/components/app/settings/notify-changes.tsx';
import {
  SettingAction,
  SettingHold,
} from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingImage } from '#storybook/src/components/app/settings/setting-image.tsx';
import { SettingSegmented } from '#storybook/src/components/app/settings/setting-segmented.tsx';
import { SettingShortcut } from '#storybook/src/components/app/settings/setting-shortcut.tsx';
import { SettingSlider } from '#storybook/src/components/app/settings/setting-slider.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const none = () => {};

/**
 * One entry for each kind of change: a mute with an end time and a server name, and a level
 * without either. The mute ends 1e12 ms after loading, roughly 31 years, so it does not run out
 * while the page is open.
 */
const CHANGES: readonly NotifyChange[] = [
  {
    id: 'c1',
    kind: 'channel',
    name: 'street-noise',
    where: 'Harbour Lane Workshop',
    mutedUntil: Date.now() + 1e12,
  },
  { id: 'c2', kind: 'channel', name: 'found-and-free', level: 'mentions' },
];

/**
 * The name row resolves its save to true but stores nothing, so the `value` passed to it remains
 * 'Lena'.
 */
function Rows() {
  const [on, setOn] = useState(true);
  // Starts on a valid stop of the slider, which runs from 0 to 100 in steps of 5. The setter is
  // called on commit.
  const [volume, setVolume] = useState(60);
  // The union is written out because 'light' alone would be inferred as string, and `setTheme`
  // would then accept values that are not among the options.
  const [theme, setTheme] = useState<'light' | 'dark'>('light');
  return (
    <div className="@container/settings">
      <SettingsSection title="Rows" description="Each saves what is changed at once.">
        <SettingText id="row-name" label="Name" max={32} value="Lena" onSave={async () => true} />
        <SettingSwitch
          id="row-sounds"
          label="Message sounds"
          hint="A soft sound for DMs and mentions."
          checked={on}
          onCheckedChange={setOn}
        />
        <SettingSlider
          label="Sound volume"
          value={volume}
          min={0}
          max={100}
          step={5}
          format={(value) => `${value}%`}
          onCommit={setVolume}
        />
        <SettingSegmented
          id="row-theme"
          label="Theme"
          value={theme}
          options={[
            { value: 'light', label: 'Light' },
            { value: 'dark', label: 'Dark' },
          ]}
          onValueChange={setTheme}
        />
        <SettingShortcut
          id="row-mute"
          label="Toggle mute"
          keys={['Ctrl', '⇧', 'M']}
          onKeyDown={none}
          onKeyUp={none}
        />
        <SettingImage
          label="Icon"
          hint="Square pictures look best."
          url={undefined}
          onPick={none}
          onRemove={none}
        />
        <SettingAction id="row-out" label="This device" action="Sign out" onClick={none} />
        <SettingHold id="row-delete" label="Server" action="Hold to delete" onHold={none} />
      </SettingsSection>
    </div>
  );
}

/**
 * `Rows` is passed as it is, not called, since its hooks may run only while React renders.
 */
export const examples: Examples = {
  'Setting rows': Rows,
  'Notification changes': () => (
    <div className="@container/settings">
      <NotifyChanges changes={CHANGES} onUnmute={none} onLevel={none} />
    </div>
  ),
};
