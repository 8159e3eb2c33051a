/** What concerns the program on this machine. */
import { desktop } from '#src/desktop.tsx';
import { flagSetting, PrefSwitch } from '#src/settings/pref-switch.tsx';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingSegmented } from '#storybook/src/components/app/settings/setting-segmented.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

const CHANNELS = [
  { value: 'release', label: 'Release' },
  { value: 'latest', label: 'Latest' },
] as const;

/**
 * Asked anew at each call, and false where `desktop()` gives nothing. The view and the search row
 * share it, so the row is found just where the choice is drawn.
 */
const updatesItself = () => !!desktop()?.offers().updates;

const openAtLogin = flagSetting('openAtLogin', {
  label: 'Open at login',
  keywords: 'startup',
  // `PrefSwitch` and the search both ask this, so the switch and its row disappear together.
  applies: () => !!desktop()?.offers().openAtLogin,
});
/**
 * Needs no condition of its own, since the whole desktop page is left out where `desktop()` gives
 * nothing.
 */
const closeToTray = flagSetting('closeToTray', {
  label: 'Keep running when closed',
  hint: 'Closing the window keeps voice and notifications going in the tray.',
  keywords: 'tray background',
});

function DesktopApp() {
  // Read even where the choice isn't drawn: a hook can't stand behind a condition.
  const updateChannel = usePref((prefs) => prefs.updateChannel);
  return (
    <SettingsSection>
      <PrefSwitch setting={openAtLogin} />
      <PrefSwitch setting={closeToTray} />
      {updatesItself() && (
        <SettingSegmented
          id="update-channel"
          label="Updates"
          hint="Latest gets new builds first, before they reach everyone. Only the Mac app updates itself for now."
          value={updateChannel}
          options={CHANNELS}
          onValueChange={(next) => savePrefs({ updateChannel: next })}
        />
      )}
    </SettingsSection>
  );
}

export const desktopApp: Section = {
  page: 'desktop',
  View: DesktopApp,
  rows: [
    openAtLogin,
    closeToTray,
    {
      anchor: 'update-channel',
      label: 'Updates',
      keywords: 'update channel release latest beta version',
      applies: updatesItself,
    },
  ],
};

const discordActivity = flagSetting('discordActivity', {
  label: "Show what you're doing",
  hint: 'When Discord is open on this computer, your friends there see where you are in Plenora. Private channels and DMs show without names.',
  keywords: 'presence activity',
});
const discordInvite = flagSetting('discordInvite', {
  label: 'Let friends join',
  hint: "Adds a Join button with an invite to the server you're in.",
});

function Discord() {
  // Turning the sharing off hides the invite switch, but nothing here resets the preference behind
  // it.
  const isShared = usePref((prefs) => prefs.discordActivity);
  return (
    <SettingsSection title="Discord">
      <PrefSwitch setting={discordActivity} />
      {isShared && <PrefSwitch setting={discordInvite} />}
    </SettingsSection>
  );
}

/**
 * A second section of the desktop page, tied to it by `page`. The invite switch gets no row, so
 * the search can't lead to a switch that isn't drawn while sharing is off.
 */
export const discord: Section = {
  page: 'desktop',
  View: Discord,
  // Decides for the section as a whole: where it is false, both the view and the search row are
  // gone.
  applies: () => !!desktop()?.offers().discord,
  // Among the rows of all pages, it has to say where.
  rows: [{ ...discordActivity, label: "Show what you're doing on Discord" }],
};
