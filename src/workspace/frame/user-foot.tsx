/*
 * Shows the person's own bar with a status menu, and nothing until the place knows who they are.
 * One look made from that record feeds both the bar and the menu. A chosen status is only sent to
 * the backend, so what is shown changes when the place does.
 */
import { toMember } from '#src/chat/lines/member-look.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { entryOf, replaced } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { StatusMenuContent, UserBar } from '#storybook/src/components/app/frame/user-bar.tsx';
import { STATUS_LABEL } from '#storybook/src/components/app/people/member-avatar.tsx';

export function UserFoot() {
  const me = usePlace((place) => place.me);
  if (!me) return null;
  // Who is invisible is passed on as not online, even to themselves; every other status counts as
  // online.
  const look = toMember(me, { online: me.status !== 'invisible' });
  return (
    <UserBar
      me={look}
      status={replaced('userStatus', look.custom ?? STATUS_LABEL[me.status])}
      menu={
        <StatusMenuContent
          status={me.status}
          custom={look.custom}
          onStatus={(status) => succeeds(rpc.users.setProfile({ status }), 'Something went wrong.')}
          onEditProfile={entryOf('settingsPages', 'profile') && (() => openSettings('profile'))}
        />
      }
    >
      <Entries of="userBar" />
    </UserBar>
  );
}
