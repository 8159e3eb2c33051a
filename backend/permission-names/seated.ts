import type { PermissionName } from '#backend/permission-names/index.ts';

/** What only people with a seat can do in a business server, whoever gave it to them. */
export const SEATED: readonly PermissionName[] = [
  'can_ask_bots',
  'can_create_bots',
  'can_schedule_bot_work',
  'can_create_projects',
  'can_preview_apps',
  'can_publish_apps',
  'can_manage_github',
  'can_manage_environments',
  'can_manage_secrets',
  'can_manage_connectors',
];
