/** The channels of the open server, which those who may put them in order by dragging. */
import { Plus } from 'lucide-react';
import { Reorder, useDragControls } from 'motion/react';
import type { ReactNode } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import {
  channelGroups,
  type ChannelGroup as Group,
  orderCategories,
  orderRows,
} from '#src/channels/channel-groups.ts';
import { isListed } from '#src/channels/channel-kinds.ts';
import { MoveItems, type Moves } from '#src/channels/channel-row.tsx';
import { ChannelRows, movesOf } from '#src/channels/channel-rows.tsx';
import { useClickAfterDrag } from '#src/channels/use-click-after-drag.ts';
import { useGlide } from '#src/channels/use-glide.ts';
import { useOrder } from '#src/channels/use-order.ts';
import { useRowTypeahead } from '#src/channels/use-row-typeahead.ts';
import { getPrefs, savePrefs, usePref } from '#src/voice-prefs.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { offer } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { ChannelGroup } from '#storybook/src/components/app/channels/channel-group.tsx';
import { ChannelListSkeleton } from '#storybook/src/components/app/channels/channel-list-skeleton.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** In place of what else fills the navigation, while a server is open. */
export function ServerChannels({ otherwise }: { otherwise: ReactNode }) {
  // The direct messages have a `sid` of their own, `dms`, so a set `sid` alone doesn't mean that a
  // server is open.
  const inServer = usePlace(({ sid }) => sid !== undefined && sid !== 'dms');
  const channels = usePlace(({ server }) => server?.channels);
  const serverId = usePlace(({ server }) => server?._id);
  if (!inServer) return otherwise;
  // A server can be chosen before its record is there. The skeleton stands in for it then, and
  // `otherwise` doesn't flash up between two servers.
  if (!channels || serverId === undefined) return <ChannelListSkeleton />;
  // The key mounts a new list for each server, so an order that is being previewed or a glide
  // under way isn't carried over to the next one.
  return <ChannelList key={serverId} serverId={serverId} channels={channels} />;
}

/**
 * Both come from the same server record, and `ServerChannels` renders the list only once they are
 * there.
 */
type ChannelListProps = { serverId: string; channels: readonly ChannelRecord[] };

/**
 * Everything is drawn from `ordered`, and not from `channels`, so that rows stand where they were
 * put while a drag goes on. Dragging calls `preview` with each new order and `commit` on the drop;
 * the menus call `move`, which needs no drop.
 */
function ChannelList({ serverId, channels }: ChannelListProps) {
  const mayOrder = usePlace((place) => can(place, 'can_manage_channels'));
  const createsProjects = usePlace((place) => can(place, 'can_create_projects'));
  const { ordered, preview, commit, move } = useOrder(serverId, channels);
  const onTypeahead = useRowTypeahead();
  // Channels without a row are left out only here, after the grouping. `ordered` still holds them,
  // and it is what `orderRows` and `orderCategories` are given, so the hidden ones are still there
  // when a new order is worked out.
  const groups = channelGroups(ordered).map((group) => ({
    ...group,
    items: group.items.filter(isListed),
  }));
  // A group without a category is one that the app makes by kind. These keep their places; only
  // named categories can be dragged.
  const byKind = groups.filter(({ category }) => category === undefined);
  // The items were filtered before, so a category whose channels are all unlisted goes as well,
  // and takes no part in the dragging.
  const categories = groups.filter(({ category, items }) => category !== undefined && items.length);
  // The fallback is there for the type alone: the filter above has let no undefined category
  // through. These names are also the values by which the drag group knows its items.
  const names = categories.map(({ category }) => category ?? '');
  const glide = useGlide(names);

  // Without the right to order, both callbacks are undefined. `ChannelRows` then draws a plain
  // list, and the row menus have no items for moving.
  const rowsOf = (group: Group<ChannelRecord>, folded: boolean) => (
    <ChannelRows
      channels={group.items}
      folded={folded}
      onPreview={mayOrder ? (ids) => preview(orderRows(ordered, ids)) : undefined}
      onDrop={commit}
      onMove={mayOrder ? (ids) => move(orderRows(ordered, ids)) : undefined}
    />
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: letters lead to the rows, which are buttons
    <div
      onKeyDown={onTypeahead}
      className="fade-below scroll-beside min-h-0 flex-1 overflow-y-auto overscroll-contain ps-1 pt-1 pb-2"
    >
      <Entries of="aboveChannels" />
      {byKind.map((group) => {
        // The button needs three things: the group of projects, the right to create one, and a
        // feature that offers to start it.
        const create =
          group.key === 'project' && createsProjects ? offer('startProject') : undefined;
        // An empty group is left out unless something can be made in it. Whoever may create
        // projects thus sees that heading before there is a first project.
        if (!group.items.length && !create) return null;
        return (
          <FoldedGroup
            key={group.key}
            serverId={serverId}
            group={group}
            action={create && <NewProject onClick={() => create()} />}
          >
            {(folded) => rowsOf(group, folded)}
          </FoldedGroup>
        );
      })}
      {mayOrder && names.length > 0 ? (
        <Reorder.Group
          as="div"
          axis="y"
          values={names}
          onReorder={(next) => preview(orderCategories(ordered, next))}
          className="mt-3.5 first:mt-0"
        >
          {categories.map((group) => (
            <MovableGroup
              key={group.key}
              serverId={serverId}
              group={group}
              glide={glide}
              onDrop={commit}
              moves={movesOf(names, group.category ?? '', (next) =>
                move(orderCategories(ordered, next)),
              )}
            >
              {(folded) => rowsOf(group, folded)}
            </MovableGroup>
          ))}
        </Reorder.Group>
      ) : (
        categories.map((group) => (
          <FoldedGroup key={group.key} serverId={serverId} group={group}>
            {(folded) => rowsOf(group, folded)}
          </FoldedGroup>
        ))
      )}
    </div>
  );
}

const NewProject = ({ onClick }: { onClick: () => void }) => (
  <Button variant="ghost" size="icon-xs" label="New project" onClick={onClick}>
    <Plus className="size-3.5" />
  </Button>
);

/**
 * Remembers in the preferences which groups are shut. The server is part of the key, so groups
 * with the same `foldId` in two servers fold apart: `s1/tides` and `s2/tides` are two entries.
 * What isn't in the list is open.
 */
function useFold(serverId: string, foldId: string) {
  const key = `${serverId}/${foldId}`;
  const folded = usePref(({ foldedCategories }) => foldedCategories.includes(key));
  return {
    folded,
    // The list is read at the time of the press, not taken from the last render, so other groups
    // folded since then are kept. The key is taken out first and can't be in there twice: with
    // `[a, b]`, shutting `a` gives `[b, a]`, and opening it gives `[b]`.
    onFold(shut: boolean) {
      const others = getPrefs().foldedCategories.filter((each) => each !== key);
      savePrefs({ foldedCategories: shut ? [...others, key] : others });
    },
  };
}

/**
 * The children are a function because the rows have to know about the fold: a shut group still
 * shows some of them.
 */
type FoldedGroupProps = {
  serverId: string;
  group: Group<ChannelRecord>;
  action?: ReactNode;
  children: (folded: boolean) => ReactNode;
};

/**
 * The rows are rendered even when the group is shut. Each one decides for itself whether it stays,
 * which keeps the open channel in sight.
 */
function FoldedGroup({ serverId, group, action, children }: FoldedGroupProps) {
  const fold = useFold(serverId, group.foldId);
  return (
    <ChannelGroup label={group.label} {...fold} action={action}>
      {children(fold.folded)}
    </ChannelGroup>
  );
}

type MovableGroupProps = FoldedGroupProps & {
  moves: Moves;
  glide: ReturnType<typeof useGlide>;
  onDrop: () => void;
};

/**
 * A category that can be dragged by its heading. Its own drag listener is off and `onGrab` starts
 * the drag, as a press on a row inside would otherwise move the whole category. The click is
 * caught in the capture phase, so `hold` comes before the heading's own handler, which would fold
 * the group. `value` has to be one of the `names` given to the surrounding group.
 */
function MovableGroup({ serverId, group, moves, glide, onDrop, children }: MovableGroupProps) {
  const fold = useFold(serverId, group.foldId);
  const controls = useDragControls();
  const click = useClickAfterDrag();
  return (
    <Reorder.Item
      as="div"
      value={group.category}
      transition={glide}
      tabIndex={undefined}
      dragListener={false}
      dragControls={controls}
      onDragStart={click.dragged}
      onDragEnd={onDrop}
      onClickCapture={click.hold}
      className="mt-3.5 first:mt-0"
    >
      <ChannelGroup
        label={group.label}
        {...fold}
        onGrab={(press) => controls.start(press)}
        menu={<MoveItems {...moves} />}
      >
        {children(fold.folded)}
      </ChannelGroup>
    </Reorder.Item>
  );
}
