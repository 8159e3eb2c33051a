/** What concerns the program on this machine. */
import { desktop } from '#src/desktop.tsx';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import {
  SettingSegmented,
  SettingSwitch,
  SettingsSection,
} from '#storybook/src/components/app/settings/setting-rows.tsx';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

const CHANNELS = [
  { value: 'release', label: 'Release' },
  { value: 'latest', label: 'Latest' },
] as const;

const startsAtLogin = () => !!desktop()?.offers().openAtLogin;
const updatesItself = () => isApple();

function DesktopApp() {
  const { openAtLogin, closeToTray, updateChannel } = usePrefs();
  return (
    <SettingsSection>
      {startsAtLogin() && (
        <SettingSwitch
          id="open-at-login"
          label="Open at login"
          checked={openAtLogin}
          onCheckedChange={(on) => savePrefs({ openAtLogin: on })}
        />
      )}
      <SettingSwitch
        id="close-to-tray"
        label="Keep running when closed"
        hint="Closing the window keeps voice and notifications going in the tray."
        checked={closeToTray}
        onCheckedChange={(on) => savePrefs({ closeToTray: on })}
      />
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
    {
      anchor: 'open-at-login',
      label: 'Open at login',
      keywords: 'startup',
      applies: startsAtLogin,
    },
    {
      anchor: 'close-to-tray',
      label: 'Keep running when closed',
      keywords: 'tray background',
    },
    {
      anchor: 'update-channel',
      label: 'Updates',
      keywords: 'update channel release latest beta version',
      applies: updatesItself,
    },
  ],
};

function Discord() {
  const { discordActivity, discordInvite } = usePrefs();
  return (
    <SettingsSection title="Discord">
      <SettingSwitch
        id="discord-activity"
        label="Show what you're doing"
        hint="When Discord is open on this computer, your friends there see where you are in Plenora. Private channels and DMs show without names."
        checked={discordActivity}
        onCheckedChange={(on) => savePrefs({ discordActivity: on })}
      />
      {discordActivity && (
        <SettingSwitch
          id="discord-invite"
          label="Let friends join"
          hint="Adds a Join button with an invite to the server you're in."
          checked={discordInvite}
          onCheckedChange={(on) => savePrefs({ discordInvite: on })}
        />
      )}
    </SettingsSection>
  );
}

export const discord: Section = {
  page: 'desktop',
  View: Discord,
  applies: () => !!desktop()?.offers().discord,
  rows: [
    {
      anchor: 'discord-activity',
      label: "Show what you're doing on Discord",
      keywords: 'presence activity',
    },
  ],
};
