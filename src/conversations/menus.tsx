/** What can be done to a conversation, in the menu of its row and in its header. */
import type { DmRecord } from '#backend/records/dm.ts';
import { LeaveGroup, RenameGroup } from '#src/conversations/group-dialogs.tsx';
import { NotifyItems } from '#src/inbox/notify-items.tsx';
import { toggleBlock, useBlocked } from '#src/people/block.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { offer } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { GroupItems, GroupMenu } from '#storybook/src/components/app/conversations/group-menu.tsx';
import { PaneHeaderTitle } from '#storybook/src/components/app/frame/pane-header.tsx';
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

type OfDm = { dm: DmRecord };

/**
 * Used by the menu of a row and by the heading of a group, so both set the same conversation's
 * notifications.
 */
export const ConversationNotifyItems = ({ dm: { id } }: OfDm) => (
  <NotifyItems id={id} what="conversation" room={`dm:${id}`} />
);

/**
 * Gives the row's menu and the heading the same three actions, so a group offers the same things
 * in both.
 */
function groupActions({ id }: DmRecord) {
  const add = offer('addToGroup');
  // Without a feature that offers this, there is no handler for adding people. The wrapper below
  // supplies the group's id, so the caller needs no argument.
  return {
    onAddPeople: add && (() => add(id)),
    // Passes the id and not the record, because the dialog looks up the group itself and would
    // otherwise show an old copy.
    onRename: () => openDialog(RenameGroup, { dmId: id }),
    onLeave: () => openDialog(LeaveGroup, { dmId: id }),
  };
}

export const GroupPart = ({ dm }: OfDm) =>
  dm.group && (
    <>
      <DropdownMenuSeparator />
      <GroupItems {...groupActions(dm)} />
    </>
  );

/** In place of the title of an open group. */
export const GroupHeading = ({ dm }: OfDm) => (
  <PaneHeaderTitle className="overflow-visible">
    <GroupMenu
      name={dm.user.name}
      notifyItems={<ConversationNotifyItems dm={dm} />}
      {...groupActions(dm)}
    />
  </PaneHeaderTitle>
);

/**
 * Groups have GroupPart instead, and bots get no item for blocking.
 */
export const PersonPart = ({ dm }: OfDm) => !dm.group && !dm.bot && <BlockItem {...dm.user} />;

/** Behind "…" in the header of an open conversation. */
export function PersonOption() {
  // Takes the open conversation from the place, as it gets no record from its caller the way the
  // row's parts do.
  const dm = usePlace((place) => place.dm);
  return dm && !dm.group && !dm.bot && <BlockItem {...dm.user} label={` @${dm.user.name}`} />;
}

function BlockItem({ id, name, label = '' }: { id: string; name: string; label?: string }) {
  // Decides the wording alone; the press calls the same toggle either way.
  const blocked = useBlocked(id);
  return (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuItem onSelect={() => void toggleBlock(id, name)}>
        {blocked ? 'Unblock' : 'Block'}
        {label}
      </DropdownMenuItem>
    </>
  );
}
