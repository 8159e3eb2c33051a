/*
 * Adds two things to channels where bots work: a way to open the scheduled requests, as a header
 * button or a menu item, and an item that pauses or resumes the bots. What is shown depends on the
 * channel's record and, for projects, on whether the project has been initialized.
 */
import { CalendarClock } from 'lucide-react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useProject } from '#src/projects/use-project.ts';
import { openSchedules } from '#src/schedules/group-schedules.tsx';
import type { ChannelButton, Feature } from '#src/workspace/regions.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { DropdownMenuItem } from '#storybook/src/components/ui/dropdown-menu.tsx';

const LABEL = 'Scheduled requests';

/**
 * For a channel that is no project, undefined in bot_paused means no button. Both true and false
 * show it, so a paused group still gets to its schedules.
 */
const ScheduleButton: ChannelButton = ({ channel }) => {
  if (channel.bot_project) return <ProjectButton groupId={channel._id} />;
  return channel.bot_paused === undefined ? null : <OpenButton groupId={channel._id} />;
};

/**
 * A component of its own because it calls a hook, which ScheduleButton couldn't do after its early
 * return.
 */
function ProjectButton({ groupId }: { groupId: string }) {
  // False also while the project's data is missing, so the button appears only once the project is
  // known to be initialized.
  const isProject = useProject(groupId, ({ data }) => !!data?.initialized);
  return isProject && <OpenButton groupId={groupId} />;
}

const OpenButton = ({ groupId }: { groupId: string }) => (
  <Button variant="ghost" size="icon" label={LABEL} onClick={() => openSchedules(groupId)}>
    <CalendarClock />
  </Button>
);

function ScheduleItem({ groupId }: { groupId: string }) {
  const isProject = useProject(groupId, ({ data }) => !!data?.initialized);
  return (
    isProject && (
      <DropdownMenuItem onSelect={() => openSchedules(groupId)}>{LABEL}</DropdownMenuItem>
    )
  );
}

/** For groups of bots that are no projects. */
function PauseItem({
  channel: { _id: groupId, bot_paused: paused },
}: {
  channel: Pick<ChannelRecord, '_id' | 'bot_paused'>;
}) {
  // Compared with undefined on purpose: false means that the bots are at work, and that is when
  // the item has to offer the pause.
  if (paused === undefined) return null;
  return (
    <DropdownMenuItem
      data-agent-confirm={paused ? 'Lets the bots here work on' : 'Pauses the bots here'}
      onSelect={() => attempt(rpc.groups.setPaused({ groupId, paused: !paused }))}
    >
      {paused ? 'Resume bot work' : 'Pause bot work'}
    </DropdownMenuItem>
  );
}

/** What bots are asked at a set time. */
export const schedules: Feature = {
  channelHeader: { schedule: ScheduleButton },
  channelOptions: { schedule: PauseItem },
  projectMenu: { schedule: ScheduleItem },
};
