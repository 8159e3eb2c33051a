/** The mark and the name of a project, with all that can be done to it behind them. */
import { ChevronDown, FolderKanban } from 'lucide-react';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useProject } from '#src/projects/use-project.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can, managesChannels, type OpenChannel } from '#src/workspace/place-store.ts';
import { PaneHeaderTitle } from '#storybook/src/components/app/frame/pane-header.tsx';
import { MarkButton } from '#storybook/src/components/app/mark-picker/mark-button.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { markRecord } from '#storybook/src/lib/marks.ts';

/**
 * Both components take the whole open channel and pull out what they need, so the caller passes
 * one prop and no ids on their own.
 */
type ProjectProps = { channel: OpenChannel };

/**
 * The mark is keyed by the channel, so going to another project builds a fresh button and nothing
 * held in the old one is carried over. A channel without a mark passes null and has the folder
 * icon as its fallback.
 */
export function ProjectMark({
  channel: { _id: channelId, server_id: serverId, mark },
}: ProjectProps) {
  // Without this right the button gets no onChange at all, instead of a handler that would be
  // refused later.
  const canChange = usePlace((place) => can(place, 'can_manage_channels'));
  return (
    <MarkButton
      key={channelId}
      mark={mark ?? null}
      fallback={FolderKanban}
      label="Change the project's icon and color"
      onChange={
        canChange
          ? (next) =>
              attempt(
                rpc.channels.setMark({ serverId, channelId, ...markRecord(next) }),
                "Couldn't change the icon.",
              )
          : undefined
      }
    />
  );
}

/**
 * Shows the plain name, or the name as the trigger of the project menu. The menu appears for a
 * project that is set up, whoever looks, and for people who manage channels even when the group is
 * no project yet.
 */
export function ProjectTitle({ channel: { _id: groupId, name } }: ProjectProps) {
  // Everybody may look at what is scheduled there.
  const isProject = useProject(groupId, ({ data }) => !!data?.initialized);
  // Both hooks run before the early return below, since React needs the same hooks in the same
  // order on each render.
  const manages = usePlace(managesChannels);
  const title = <PaneHeaderTitle>{name}</PaneHeaderTitle>;
  if (!isProject && !manages) return title;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`${name}, project actions`}
        render={<Button variant="ghost" />}
        className="-ms-1.5 min-w-0 shrink gap-1 px-1.5"
      >
        {title}
        <ChevronDown aria-hidden="true" className="size-3.5 text-muted-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        <Entries of="projectMenu" groupId={groupId} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
