/*
 * Brings the dialog itself, as something that runs in the background, together with its pages and
 * sections. A section belongs to the page whose key it names in `page`, so two can share one, as
 * `desktopApp` and `discord` do. A page without a section that applies isn't listed.
 */
import { Bell, Keyboard, Monitor, Palette, User } from 'lucide-react';
import { desktop } from '#src/desktop.tsx';
import { appearance } from '#src/settings/appearance.tsx';
import { desktopApp, discord } from '#src/settings/desktop-app.tsx';
import { notifications } from '#src/settings/notifications.tsx';
import { notifyChanges } from '#src/settings/notify-changes.tsx';
import { Settings } from '#src/settings/settings.tsx';
import { shortcuts } from '#src/settings/shortcuts.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** The dialog, and the pages that concern this program. */
export const settings: Feature = {
  background: { settings: Settings },
  settingsPages: {
    profile: { label: 'Profile', icon: User, group: 'You' },
    notifications: { label: 'Notifications', icon: Bell, group: 'You' },
    shortcuts: { label: 'Shortcuts', icon: Keyboard, group: 'You' },
    appearance: { label: 'Appearance', icon: Palette, group: 'You' },
    desktop: {
      label: 'Desktop app',
      icon: Monitor,
      group: 'You',
      // `desktopApp` has no condition of its own, so without this one the page would also show in
      // a browser.
      applies: () => !!desktop(),
    },
  },
  settingsSections: {
    notifications,
    'notify-changes': notifyChanges,
    shortcuts,
    appearance,
    desktop: desktopApp,
    discord,
  },
};
