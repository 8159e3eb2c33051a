/** What a server can let somebody do. */
export const PERMISSIONS = [
  'can_manage_server',
  'can_manage_roles',
  'can_view_audit_log',
  'can_manage_channels',
  'can_kick',
  'can_ban',
  'can_timeout',
  'can_manage_messages',
  'can_moderate_voice',
  'can_manage_call_summaries',
  'can_manage_emoji',
  'can_schedule_bot_work',
  'can_manage_github',
  'can_create_projects',
  'can_invite',
  'can_ask_bots',
  'can_create_bots',
  'can_manage_bots',
  'can_stop_bots',
  'can_manage_environments',
  'can_manage_secrets',
  'can_manage_connectors',
  'can_preview_apps',
  'can_publish_apps',
  'can_approve_steps',
  'can_manage_invites',
  'can_spend_server_credits',
] as const;

export type PermissionName = (typeof PERMISSIONS)[number];

/** Those that a server's pages offer: no call is summed up, so there are no summaries to change. */
export const OFFERED_PERMISSIONS: readonly PermissionName[] = PERMISSIONS.filter(
  (permission) => permission !== 'can_manage_call_summaries',
);
