import { AppWindow } from 'lucide-react';
import { openPreview } from '#src/published-apps/open-preview.ts';
import { myApps, serverApps } from '#src/published-apps/published-apps.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** What bots have published. */
export const publishedApps: Feature = {
  settingsPages: {
    apps: { label: 'Your apps', icon: AppWindow, group: 'Bots' },
    'server-apps': { label: 'Apps', icon: AppWindow, group: 'server' },
  },
  settingsSections: { apps: myApps, 'server-apps': serverApps },
  appTargets: { 'platform-preview': (projectId) => void openPreview(projectId) },
};
