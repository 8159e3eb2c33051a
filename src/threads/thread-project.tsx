/*
 * Offers one header button that depends on `moved`: either it puts the thread back in its channel,
 * or it opens a menu of the server's projects. Both ways end in `move`, which asks the backend and
 * then tells the outcome. Nothing is changed locally, so the button turns into the other one only
 * when the caller passes a new `moved`.
 */
import { FolderInput, FolderOutput } from 'lucide-react';
import { useState } from 'react';
import { attempt, NOT_THROUGH } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

type ThreadProjectProps = {
  threadId: string;
  /** The server whose projects are offered. */
  serverId: string;
  /** It was moved into a project, and can go back. */
  moved: boolean;
};

/** Moves a thread into a project, or back into its channel. */
export const ThreadProject = ({ threadId, serverId, moved }: ThreadProjectProps) =>
  moved ? (
    <Button
      variant="ghost"
      size="icon"
      label="Remove from project"
      data-agent-confirm="Puts this thread back in its channel, for everybody"
      onClick={() => void move(threadId, null, 'Thread put back in its channel')}
    >
      <FolderOutput />
    </Button>
  ) : (
    <AddToProject threadId={threadId} serverId={serverId} />
  );

function AddToProject({ threadId, serverId }: Omit<ThreadProjectProps, 'moved'>) {
  // Held here rather than in the menu, because the query depends on it.
  const [open, setOpen] = useState(false);
  // Asked for only while the menu is open. Until there is an answer `projects` is undefined and
  // the menu says that it is loading; an empty list has words of its own.
  const { data: projects } = useQuery('servers.channels', undefined, {
    enabled: open,
    // The query covers channels of other servers too, so they are narrowed to this one. Project
    // channels with `bot_cards` are left out.
    pick: (channels) =>
      channels.filter(
        (channel) => channel.bot_project && !channel.bot_cards && channel.server_id === serverId,
      ),
  });
  return (
    <DropdownMenu open={open} onOpenChange={setOpen}>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon" label="Add to project" />}>
        <FolderInput />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {!projects && <DropdownMenuItem disabled>Loading projects…</DropdownMenuItem>}
        {projects?.length === 0 && (
          <DropdownMenuItem disabled>No projects in this server yet</DropdownMenuItem>
        )}
        {projects?.map(({ _id, name }) => (
          <DropdownMenuItem
            key={_id}
            data-agent-confirm="Moves this thread into a project, for everybody"
            onSelect={() => void move(threadId, _id, `Thread added to ${name}`)}
          >
            <span dir="auto" className="truncate">
              {name}
            </span>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * A `groupId` of null takes the thread out of its project. The toast hangs on the request's
 * success, so a failed move never says that it was done; the failure goes to `attempt`.
 */
const move = (threadId: string, groupId: string | null, told: string) =>
  attempt(
    rpc.threads.move({ threadId, groupId }).then(() => toast(told)),
    NOT_THROUGH,
  );
