/** What a server can let somebody do, in plain words. */
import type { PermissionName } from '#backend/permission-names/index.ts';

/**
 * The headings in the order in which `grouped` returns them. No entry of `INFO` names 'Other'; it
 * takes the permissions that have no entry.
 */
const GROUPS = ['Server', 'People', 'Bots', 'Building', 'Other'] as const;

type Group = (typeof GROUPS)[number];

/**
 * Looked up by any string, so a missing entry is `undefined` and callers need a fallback.
 * `satisfies` still checks each key against the known permission names, but a name without an
 * entry raises no type error.
 */
const INFO: Partial<Record<string, readonly [label: string, group: Group]>> = {
  can_manage_server: ["Change the server's settings", 'Server'],
  can_manage_roles: ['Manage roles and permissions', 'Server'],
  can_view_audit_log: ['See the audit log', 'Server'],
  can_manage_channels: ['Manage channels', 'Server'],
  can_manage_emoji: ['Manage emoji', 'Server'],
  can_manage_call_summaries: ['Change call summaries', 'Server'],
  can_invite: ['Invite people', 'People'],
  can_manage_invites: ['See and revoke invite links', 'People'],
  can_kick: ['Remove people', 'People'],
  can_ban: ['Ban people', 'People'],
  can_timeout: ['Time people out', 'People'],
  can_manage_messages: ["Manage other people's messages", 'People'],
  can_moderate_voice: ['Moderate voice', 'People'],
  can_ask_bots: ['Ask bots', 'Bots'],
  can_create_bots: ['Make bots', 'Bots'],
  can_manage_bots: ["Manage other people's bots", 'Bots'],
  can_stop_bots: ['Stop bots', 'Bots'],
  can_schedule_bot_work: ['Schedule bot work', 'Bots'],
  can_approve_steps: ["Answer other people's bot steps", 'Bots'],
  can_create_projects: ['Start projects', 'Building'],
  can_preview_apps: ['Preview apps', 'Building'],
  can_publish_apps: ['Publish apps', 'Building'],
  can_manage_github: ['Manage GitHub', 'Building'],
  can_manage_environments: ['Change environments', 'Building'],
  can_manage_secrets: ['Change secrets', 'Building'],
  can_manage_connectors: ['Change connectors', 'Building'],
} satisfies Partial<Record<PermissionName, readonly [string, Group]>>;

/** Whoever gives one of these is asked once more. */
export const WEIGHTY: ReadonlySet<string> = new Set<PermissionName>([
  'can_publish_apps',
  'can_manage_secrets',
]);

/**
 * A permission without an entry is named after itself: 'can_pin_messages' loses 'can_', its
 * underscores become spaces, and the first letter is raised, which gives 'Pin messages'.
 */
export function permissionLabel(permission: string): string {
  // The empty list lets an unknown permission be destructured without throwing; `label` is then
  // undefined.
  const [label] = INFO[permission] ?? [];
  const words = permission.replace(/^can_/, '').replaceAll('_', ' ');
  return label ?? words.charAt(0).toUpperCase() + words.slice(1);
}

/** The permissions under their headings, each in the order in which it was given. */
export function grouped<Name extends string>(
  permissions: readonly Name[],
): { group: Group; permissions: Name[] }[] {
  const groupOf = (permission: string) => INFO[permission]?.[1] ?? 'Other';
  // Going through the headings, not the permissions, keeps their order fixed. Given can_ban,
  // can_manage_emoji and can_invite, the result is Server with can_manage_emoji, then People with
  // can_ban and can_invite. Headings without permissions drop out, so an empty list gives an empty
  // result.
  return GROUPS.map((group) => ({
    group,
    permissions: permissions.filter((permission) => groupOf(permission) === group),
  })).filter((each) => each.permissions.length > 0);
}

/** How a grant names everybody who has a role. */
export const roleSubject = (serverId: string, role: 'member' | 'moderator') =>
  `server:${serverId}#${role}`;
