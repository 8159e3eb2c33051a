import { levelOf, useMutedUntil } from '#src/inbox/notify-prefs.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { openSettings } from '#src/settings-state.ts';
import { entryOf } from '#src/workspace/features.ts';
import { NotifyMenuItems } from '#storybook/src/components/app/channels/notify-menu-items.tsx';

type NotifyItemsProps = {
  id: string;
  what: 'server' | 'channel' | 'conversation';
  /** A channel's server. */
  parent?: string;
  /** Where marking read makes sense: a server's id, or "dm:" and a conversation's. */
  room?: string;
};

/** What reaches the person from a place, as part of that place's menu. */
export function NotifyItems({ id, what, parent, room }: NotifyItemsProps) {
  const { data: prefs } = useQuery('notifications.prefs');
  return (
    <NotifyMenuItems
      what={what}
      mutedUntil={useMutedUntil(id)}
      level={levelOf(prefs, id, parent)}
      onLevel={(level) => succeeds(rpc.notifications.setLevel({ id, level }))}
      onMute={(minutes) => succeeds(rpc.notifications.mute({ id, minutes }))}
      onSeeAll={entryOf('settingsSections', 'notify-changes') && seeChanges}
      onMarkRead={
        room === undefined ? undefined : () => succeeds(rpc.unread.markRoomRead({ room }))
      }
    />
  );
}

const seeChanges = () => openSettings('notifications', 'notify-changes');
