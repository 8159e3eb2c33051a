/*
 * Draws the row of one channel with its context menu, and decides whether it shows at all while
 * its group is folded. What differs between kinds, such as the icon, the busy check and what hangs
 * below the row, comes from `kindOf`. The list passes in a wrapper, `inList`, which makes the row
 * a plain or a draggable entry. The items for moving are shared with the headings of categories.
 */
import type { ReactNode } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { kindOf, openChannel } from '#src/channels/channel-kinds.ts';
import { useMuted } from '#src/inbox/notify-prefs.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { useUnreadChannel } from '#src/workspace/unread.ts';
import { useRowInView } from '#src/workspace/use-row-in-view.ts';
import { ChannelRow } from '#storybook/src/components/app/channels/channel-row.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import {
  ContextMenuItem,
  ContextMenuSeparator,
} from '#storybook/src/components/ui/context-menu.tsx';

/** Moves something one place up or down its list; absent at its ends. */
export type Moves = { up?: (() => void) | undefined; down?: (() => void) | undefined };

/**
 * A channel given here must be of a kind that is shown, as `kindOf` throws for the others; the
 * list filters them out before.
 */
type ListedChannelProps = {
  channel: ChannelRecord;
  /** Its group is: only what is open or has people in it shows. */
  folded: boolean;
  /**
   * Undefined for those who may not order. The menu then lacks both items, where at the end of a
   * list it only disables one.
   */
  moves: Moves | undefined;
  /** Gives it its place in the list, if it shows. */
  inList: (row: ReactNode) => ReactNode;
};

/** It alone is drawn when something in its channel is new. */
export function ListedChannel({ channel, folded, moves, inList }: ListedChannelProps) {
  const { _id: id, name, mark } = channel;
  // Kinds that are never busy get a default, so that `useBusy` can be called without a condition,
  // as hooks have to be.
  const { icon, confirm, Below, useBusy = never } = kindOf(channel);
  const active = usePlace(({ cid }) => cid === id);
  const unread = useUnreadChannel({ id, open: active });
  const muted = useMuted(id);
  const row = useRowInView(active);
  const busy = useBusy(channel);
  // Comes after all hooks, and before `inList`, so that a hidden row leaves no empty entry in the
  // list.
  if (folded && !active && !busy) return null;

  // `Below` goes into the same wrapper, so it moves along when the row is dragged. A click made by
  // key has a `detail` of 0, one by mouse 1 or more; so only the mouse leads on to writing, and
  // the keyboard stays in the list.
  return inList(
    <>
      <WithMenu
        menu={
          <>
            <Entries of="channelMenu" channel={channel} />
            {moves && <MoveItems {...moves} />}
          </>
        }
      >
        <ChannelRow
          ref={row}
          name={name}
          icon={icon}
          mark={mark}
          active={active}
          unread={unread}
          muted={muted}
          isPrivate={channel.private}
          data-agent-confirm={confirm}
          onClick={({ detail }) => openChannel(channel, { write: detail > 0 })}
          className="scroll-my-5"
        />
      </WithMenu>
      {Below && <Below channel={channel} />}
    </>,
  );
}

const never = () => false;

const MOVES = 'Changes the order of channels for everybody';

/**
 * At the end of a list its item stays, but disabled: the first of three rows has no `up`, the last
 * no `down`. The menu thus keeps its length, and keys pressed by habit hit the same items.
 */
export const MoveItems = ({ up, down }: Moves): ReactNode => (
  <>
    <ContextMenuSeparator />
    <ContextMenuItem disabled={!up} data-agent-confirm={MOVES} onSelect={up}>
      Move up
    </ContextMenuItem>
    <ContextMenuItem disabled={!down} data-agent-confirm={MOVES} onSelect={down}>
      Move down
    </ContextMenuItem>
  </>
);
