import { useState } from 'react';
import {
  type NotifyChange,
  NotifyChanges,
} from '#storybook/src/components/app/settings/notify-changes.tsx';
import {
  SettingAction,
  SettingHold,
  SettingImage,
  SettingSegmented,
  SettingShortcut,
  SettingSlider,
  SettingSwitch,
  SettingsSection,
  SettingText,
} from '#storybook/src/components/app/settings/setting-rows.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const none = () => {};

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

function Rows() {
  const [on, setOn] = useState(true);
  const [volume, setVolume] = useState(60);
  const [theme, setTheme] = useState<'light' | 'dark'>('light');
  return (
    <div className="@container/settings">
      <SettingsSection title="Rows" description="Each saves what is changed at once.">
        <SettingText id="row-name" label="Name" max={32} value="Lena" onSave={none} />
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

export const examples: Examples = {
  'Setting rows': Rows,
  'Notification changes': () => (
    <div className="@container/settings">
      <NotifyChanges changes={CHANGES} onUnmute={none} onLevel={none} />
    </div>
  ),
};
