/*
 * Adds a GitHub row to a server's settings and the dialog that it opens. The row reads the server,
 * its organization and the viewer from the current place, then hands both ids to the dialog, which
 * builds its client from them. The exported section decides who sees the row and which words find
 * it.
 */
import { useMemo } from 'react';
import { projectGithubClient } from '#src/github/project-github.ts';
import { aboutServer } from '#src/servers/about-server.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { GitHubDialog } from '#storybook/src/components/app/github/github-dialog.tsx';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

type ServerGitHubProps = { serverId: string; viewerId: string; onClose: () => void };

/** The one place where a server is connected. */
export const ServerGitHubDialog = aboutServer(
  ({ serverId, viewerId, onClose }: ServerGitHubProps) => {
    // Kept for as long as both ids stay the same, so that another drawing doesn't hand the dialog
    // a new client.
    const github = useMemo(() => projectGithubClient({ serverId, viewerId }), [serverId, viewerId]);
    return <GitHubDialog github={github} onClose={onClose} />;
  },
);

function ServerGitHub() {
  const serverId = usePlace(({ server }) => server?._id);
  const org = usePlace(({ server }) => server?.github_org);
  const viewerId = usePlace(({ me }) => me?.id);
  // The dialog needs both ids, so there is no row until the place knows the server and the person.
  if (serverId === undefined || viewerId === undefined) return null;
  // Shown only beside an organization: one with the login "acme" and the selection "all" reads
  // "acme · All repositories". Without one, the hint invites to connect instead.
  const reach = org?.repositorySelection === 'all' ? 'All repositories' : 'Selected repositories';
  return (
    <SettingsSection description="Outside accounts this server uses.">
      <SettingAction
        id="server-github"
        label="GitHub"
        hint={
          org ? `${org.organizationLogin} · ${reach}` : 'Connect an organization for your Projects.'
        }
        action={org ? 'Manage' : 'Connect'}
        onClick={() => openDialog(ServerGitHubDialog, { serverId, viewerId })}
      />
    </SettingsSection>
  );
}

export const serverGithub: Section = {
  page: 'server-connections',
  View: ServerGitHub,
  // Asked of the place, so the section depends on what the person may do there.
  applies: (place) => can(place, 'can_manage_github'),
  rows: [
    {
      anchor: 'server-github',
      label: 'GitHub',
      keywords: 'organization repositories projects connect',
    },
  ],
};
