import { Flag, KeyRound, ScrollText, Settings, Smile, Users } from 'lucide-react';
import { auditLog } from '#src/server-settings/audit-log.tsx';
import { invites, joins } from '#src/server-settings/doors.tsx';
import { emoji } from '#src/server-settings/emoji.tsx';
import { invite } from '#src/server-settings/invite-row.tsx';
import { Access, BotPermissions, OpenedMember } from '#src/server-settings/member-access.tsx';
import { members } from '#src/server-settings/members.tsx';
import { ReportsMark } from '#src/server-settings/open-reports.tsx';
import { overview } from '#src/server-settings/overview.tsx';
import { domains, listing, rules, visibility } from '#src/server-settings/public-page.tsx';
import { reportMessage, reportPerson } from '#src/server-settings/report.tsx';
import { reports } from '#src/server-settings/reports.tsx';
import { roles } from '#src/server-settings/roles.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** The pages of the open server, among the settings. */
export const serverSettings: Feature = {
  settingsPages: {
    server: { label: 'Overview', icon: Settings, group: 'server' },
    'server-people': { label: 'People', icon: Users, group: 'server', Detail: OpenedMember },
    'server-roles': { label: 'Roles and permissions', icon: KeyRound, group: 'server' },
    'server-emoji': { label: 'Emoji', icon: Smile, group: 'server' },
    'server-reports': { label: 'Reports', icon: Flag, group: 'server', Mark: ReportsMark },
    'server-audit': { label: 'Audit log', icon: ScrollText, group: 'server' },
  },
  settingsSections: {
    'server-overview': overview,
    'server-visibility': visibility,
    'server-listing': listing,
    'server-domains': domains,
    'server-rules': rules,
    'server-invite': invite,
    'server-joins': joins,
    'server-invites': invites,
    'server-members': members,
    'server-roles': roles,
    'server-emoji': emoji,
    'server-reports': reports,
    'server-audit': auditLog,
  },
  memberDetails: { access: Access },
  botCard: { permissions: BotPermissions },
  offers: { reportPerson, reportMessage },
};
