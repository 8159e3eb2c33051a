/*
 * Shows a group's scheduled requests in a dialog whose body is imported only when it first
 * renders. A placeholder stands in until the import settles. A failed import is rethrown while
 * rendering, so that the boundary around the body can show its retry button, and retrying mounts
 * the body afresh and imports again.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { Boundary } from '#src/boundary.tsx';
import { LoadingSchedules } from '#src/schedules/loading-schedules.tsx';
import { NotLoaded } from '#src/schedules/not-loaded.tsx';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { isPrivateChannel } from '#src/workspace/place-store.ts';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';

type GroupSchedulesProps = { groupId: string; onClose: () => void };

export const openSchedules = (groupId: string) => openDialog(GroupSchedules, { groupId });

function GroupSchedules({ groupId, onClose }: GroupSchedulesProps) {
  const isThere = usePlace(({ server }) => server?.channels.some(({ _id }) => _id === groupId));
  const isPrivate = usePlace((place) => isPrivateChannel(place, groupId));
  useCloseWithout(isThere, onClose);
  // Serves only as the boundary's key. Each retry counts it up, so React drops the failed subtree
  // together with its stored failure.
  const [tries, setTries] = useState(0);
  const again = () => setTries(tries + 1);
  return (
    <Dialog open onOpenChange={(open) => open || onClose()}>
      <DialogContent
        // The requests say what is talked about there.
        data-agent-hidden={isPrivate ? '' : undefined}
        className="flex max-w-144 flex-col"
      >
        <DialogHeader>
          <DialogTitle>Scheduled requests</DialogTitle>
          <DialogDescription>
            One-off or daily requests to a group bot. Changing group context or pausing cancels
            eligibility. Requests over 15 minutes late are skipped.
          </DialogDescription>
        </DialogHeader>
        <div className="-mx-1 min-h-0 flex-1 overflow-y-auto overscroll-contain p-1">
          <Boundary key={tries} otherwise={<NotLoaded onRetry={again} />}>
            <Loaded groupId={groupId} onClose={onClose} />
          </Boundary>
        </div>
      </DialogContent>
    </Dialog>
  );
}

/** Time zones take some code, which nobody needs before. */
function Loaded(props: GroupSchedulesProps) {
  const [View, setView] = useState<ComponentType<GroupSchedulesProps>>();
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    // The component is wrapped in a function because React would call a bare one as a state
    // updater. A rejected import goes to `setFailure` instead.
    import('#src/schedules/scheduled-requests.tsx').then(
      (module) => setView(() => module.ScheduledRequests),
      setFailure,
    );
  }, []);
  // An error boundary catches what is thrown while rendering, not a rejected promise, hence the
  // detour through state.
  if (failure) throw failure;
  return View ? <View {...props} /> : <LoadingSchedules />;
}
