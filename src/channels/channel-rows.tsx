import { Reorder } from 'motion/react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { moved } from '#src/channels/channel-groups.ts';
import { ListedChannel, type Moves } from '#src/channels/channel-row.tsx';
import { useClickAfterDrag } from '#src/channels/use-click-after-drag.ts';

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
  const rows = channels.map((channel) => {
    const { _id: id } = channel;
    const moves = onMove && movesOf(ids, id, onMove);
    return { id, row: <ListedChannel channel={channel} folded={folded} moves={moves} /> };
  });
  if (!onPreview) {
    return (
      <ul>
        {rows.map(({ id, row }) => (
          <li key={id}>{row}</li>
        ))}
      </ul>
    );
  }
  return (
    <Reorder.Group axis="y" values={ids} onReorder={onPreview}>
      {rows.map(({ id, row }) => (
        <Reorder.Item
          key={id}
          value={id}
          onDragStart={click.dragged}
          onDragEnd={onDrop}
          onClickCapture={click.hold}
        >
          {row}
        </Reorder.Item>
      ))}
    </Reorder.Group>
  );
}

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
