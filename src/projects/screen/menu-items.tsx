/*
 * Supplies the project entries of dropdown menus: pausing bot work, restarting the coordinator,
 * archiving, and the general channel options. The items take a group id, look up the project or
 * its channel themselves, and render nothing while the right or the record is missing. Each choice
 * is handed to a function of the project actions, which talks to the backend.
 */
import type { ChannelRecord } from '#backend/records/channel.ts';
import { ManageOptions } from '#src/channels/channel-menus.tsx';
import {
  archiveProject,
  pauseProject,
  restartCoordinator,
} from '#src/projects/screen/project-actions.ts';
import { useProject } from '#src/projects/use-project.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

type ProjectProps = { groupId: string };

/**
 * Both conditions must hold. While the project has no data the result is false, so the items stay
 * away until the right is known.
 */
const useRunsWork = (groupId: string) =>
  useProject(groupId, ({ isEditable, data }) => isEditable && !!data?.canRunWork);

const useChannel = (groupId: string) =>
  usePlace(({ server }) => server?.channels.find(({ _id }) => _id === groupId));

export function WorkItems({ groupId }: ProjectProps) {
  // Read before the early return, because hooks must run in the same order on each render.
  const paused = useProject(groupId, ({ data }) => !!data?.paused);
  if (!useRunsWork(groupId)) return null;
  return (
    <>
      <DropdownMenuItem
        data-agent-confirm={paused ? 'Lets the bots of this project work on' : 'Pauses the bots'}
        onSelect={() => pauseProject(groupId, !paused)}
      >
        {paused ? 'Resume bot work' : 'Pause bot work'}
      </DropdownMenuItem>
      <DropdownMenuItem
        data-agent-confirm="Restarts the coordinator of this project"
        onSelect={() => restartCoordinator(groupId)}
      >
        Restart coordinator
      </DropdownMenuItem>
    </>
  );
}

export function ArchiveItem({ groupId }: ProjectProps) {
  const channel = useChannel(groupId);
  // The hook stands first in the condition on purpose: behind the channel check, `||` could skip
  // it on some renders and break the hook order.
  if (!useRunsWork(groupId) || !channel?.bot_project) return null;
  return <ArchiveChannelItem channel={channel} />;
}

/**
 * Sends the opposite of the current state: with `bot_archived` true it asks for false.
 */
const ArchiveChannelItem = ({ channel: { _id, bot_archived } }: { channel: ChannelRecord }) => (
  <DropdownMenuItem
    data-agent-confirm={bot_archived ? 'Brings this project back' : 'Archives this project'}
    onSelect={() => archiveProject(_id, !bot_archived)}
  >
    {bot_archived ? 'Bring project back' : 'Archive project'}
  </DropdownMenuItem>
);

export function ManageProjectItems({ groupId }: ProjectProps) {
  const channel = useChannel(groupId);
  return channel && <ManageOptions channel={channel} />;
}

/** In the menu of its row. The project itself may not be loaded there. */
export function ArchiveFromList({ channel }: { channel: ChannelRecord }) {
  // Judged from the place alone, so it works without project data, unlike `useRunsWork`.
  const runs = usePlace((place) => can(place, 'can_ask_bots') && !place.me?.isGuest);
  if (!channel.bot_project || !runs) return null;
  return (
    <>
      <DropdownMenuSeparator />
      <ArchiveChannelItem channel={channel} />
    </>
  );
}
