import { Settings, Users } from 'lucide-react';
import { invite } from '#src/server-settings/invite-row.tsx';
import { members } from '#src/server-settings/members.tsx';
import { overview } from '#src/server-settings/overview.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** The pages of the open server, among the settings. */
export const serverSettings: Feature = {
  settingsPages: {
    server: { label: 'Overview', icon: Settings, group: 'server' },
    'server-people': { label: 'People', icon: Users, group: 'server' },
  },
  settingsSections: {
    'server-overview': overview,
    'server-invite': invite,
    'server-members': members,
  },
};
