import { FolderPlus } from 'lucide-react';
import { ContinueChannel, ContinueConversation } from '#src/new-project/continue-in-project.tsx';
import { startProject } from '#src/new-project/new-project.tsx';
import { can } from '#src/workspace/place-store.ts';
import type { Feature } from '#src/workspace/regions.ts';

/** Starting a project: afresh, from a repository or from a chat. */
export const newProject: Feature = {
  channelMenu: { project: ContinueChannel },
  channelOptions: { project: ContinueChannel },
  conversationMenu: { project: ContinueConversation },
  switcherRows: {
    project(place) {
      if (place.me?.isGuest || !can(place, 'can_create_projects')) return;
      return {
        label: 'Start a project',
        icon: FolderPlus,
        keywords: ['new', 'build', 'bots'],
        onRun: () => startProject(),
      };
    },
  },
  offers: { startProject },
};
