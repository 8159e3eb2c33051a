/*
 * Hooks project settings into the workspace as one plain object: a menu item for a project, a
 * settings page with its section of defaults, and the function that opens the dialog. The menu
 * item renders nothing unless useIsEditable says yes for that project, so others see no entry.
 */
import { FolderKanban } from 'lucide-react';
import { projectDefaults } from '#src/project-settings/project-defaults.tsx';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { useIsEditable } from '#src/projects/use-project.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { DropdownMenuItem } from '#storybook/src/components/ui/dropdown-menu.tsx';

function SettingsItem({ groupId }: { groupId: string }) {
  const canEdit = useIsEditable(groupId);
  return (
    canEdit && (
      <DropdownMenuItem onSelect={() => openProjectSettings(groupId)}>
        Project settings
      </DropdownMenuItem>
    )
  );
}

/** What the people and bots of a project share, and what new ones begin with. */
export const projectSettings: Feature = {
  projectMenu: { settings: SettingsItem },
  settingsPages: { projects: { label: 'Projects', icon: FolderKanban, group: 'Bots' } },
  settingsSections: { 'project-defaults': projectDefaults },
  offers: { openProjectSettings },
};
