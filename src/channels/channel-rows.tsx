import { Reorder, useDragControls } from 'motion/react';
import type { ReactNode } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { moved } from '#src/channels/channel-groups.ts';
import { ListedChannel, type Moves } from '#src/channels/channel-row.tsx';
import { useClickAfterDrag } from '#src/channels/use-click-after-drag.ts';
import { useGlide } from '#src/channels/use-glide.ts';

type RowsProps = {
  channels: readonly ChannelRecord[];
  folded: boolean;
  /** Absent for those who may not order them. */
  onPreview: ((ids: string[]) => void) | undefined;
  onMove: ((ids: string[]) => void) | undefined;
  onDrop: () => void;
};

/** The channels of one group. */
export function ChannelRows({ channels, folded, onPreview, onMove, onDrop }: RowsProps) {
  const click = useClickAfterDrag();
  const ids = channels.map(({ _id }) => _id);
  const glide = useGlide(ids);
  const inList = (id: string) => (row: ReactNode) =>
    onPreview ? (
      <MovableRow id={id} click={click} glide={glide} onDrop={onDrop}>
        {row}
      </MovableRow>
    ) : (
      <li>{row}</li>
    );
  const rows = channels.map((channel) => (
    <ListedChannel
      key={channel._id}
      channel={channel}
      folded={folded}
      moves={onMove && movesOf(ids, channel._id, onMove)}
      inList={inList(channel._id)}
    />
  ));
  if (!onPreview) return <ul>{rows}</ul>;
  return (
    // It goes on counting rows that it has measured once, though they are folded away.
    <Reorder.Group key={String(folded)} axis="y" values={ids} onReorder={onPreview}>
      {rows}
    </Reorder.Group>
  );
}

type MovableRowProps = {
  id: string;
  click: ReturnType<typeof useClickAfterDrag>;
  glide: ReturnType<typeof useGlide>;
  onDrop: () => void;
  children: ReactNode;
};

function MovableRow({ id, click, glide, onDrop, children }: MovableRowProps) {
  const controls = useDragControls();
  return (
    <Reorder.Item
      value={id}
      transition={glide}
      // The row in it has the focus, and its menu the keyboard's way to move it.
      tabIndex={undefined}
      dragListener={false}
      dragControls={controls}
      onPointerDown={(press) => {
        // The row's menu lies in here, too, and so do the people in its call.
        const isRow = press.target instanceof Element && press.target.closest(ROW);
        if (isRow) controls.start(press);
      }}
      onDragStart={click.dragged}
      onDragEnd={onDrop}
      onClickCapture={click.hold}
    >
      {children}
    </Reorder.Item>
  );
}

const ROW = '[data-sidebar="menu-button"]';

export function movesOf(
  ids: readonly string[],
  id: string,
  save: (ids: string[]) => unknown,
): Moves {
  const by = (step: -1 | 1) => {
    const next = moved(ids, id, step);
    return next && (() => void save(next));
  };
  return { up: by(-1), down: by(1) };
}
