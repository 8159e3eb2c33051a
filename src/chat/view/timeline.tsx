/** The rows of a conversation's log: its lines, and what stands before, between and after them. */
import type { ReactNode } from 'react';
import type { ChatRow } from '#src/chat/lines/rows.ts';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { wordsOf } from '#src/chat/view/message-menu.ts';
import { MessageRow } from '#src/chat/view/message-row.tsx';
import type { Arrivals } from '#src/chat/view/use-arrivals.ts';
import { NewMessagesLine } from '#storybook/src/components/app/message/separators.tsx';
import type { ListRows } from '#storybook/src/components/app/message-list/list-rows.ts';

/** A message of one line, with the header above it and without. */
const ROW_PX = 64;
const CONTINUED_PX = 28;

type TimelineParts = {
  rows: readonly ChatRow[];
  act: ViewActions;
  arrivals: Arrivals;
  /** When the first message was written that the person hadn't read. */
  unreadFrom: number | null;
  editing: string | undefined;
  flash: string | undefined;
  replying: string | undefined;
  /** What stands above the first line, and below the last. */
  top: ReactNode;
  bottom: readonly { key: string; element: ReactNode }[];
};

export type Timeline = ListRows & {
  /** The place of a message, or -1. */
  indexOf: (messageId: string) => number;
  /** The line that a row shows. */
  lineAt: (key: string) => ChatRow['line'] | undefined;
};

export function timeline(parts: TimelineParts): Timeline {
  const { rows, unreadFrom, top, bottom } = parts;
  const firstUnread =
    unreadFrom === null ? -1 : rows.findIndex(({ line }) => line.at >= unreadFrom && !line.mine);
  // Thousands of rows are put together at each change, so each is looked up where it stands.
  const before = (row: number) => (firstUnread >= 0 && row >= firstUnread ? 2 : 1);
  const end = rows.length + before(rows.length);
  const rowAt = (index: number) => rows[index - before(index - 1)];
  const isNewLine = (index: number) => firstUnread >= 0 && index === firstUnread + 1;

  return {
    count: end + bottom.length,
    key(index) {
      if (!index) return '~top';
      if (isNewLine(index)) return '~new';
      if (index >= end) return bottom[index - end]?.key ?? '';
      return keyOf(rowAt(index));
    },
    text(index) {
      const row = index && index < end && !isNewLine(index) ? rowAt(index) : undefined;
      return row ? `${row.line.author.name} ${wordsOf(row.line)}` : '';
    },
    height: (index) => (rowAt(index)?.continued ? CONTINUED_PX : ROW_PX),
    draw(index) {
      if (!index) return top;
      if (isNewLine(index)) return <NewMessagesLine />;
      if (index >= end) return bottom[index - end]?.element;
      const row = rowAt(index);
      return row && drawRow(row, parts);
    },
    indexOf(id) {
      const row = rows.findIndex(({ line }) => line.id === id);
      return row < 0 ? -1 : row + before(row);
    },
    lineAt: (key) => rows.find((row) => keyOf(row) === key)?.line,
  };
}

const keyOf = (row: ChatRow | undefined) => row?.line.rowKey ?? row?.line.id ?? '';

function drawRow(row: ChatRow, { act, arrivals, editing, flash, replying }: TimelineParts) {
  const { line } = row;
  const { id, reply, authorId } = line;
  return (
    <MessageRow
      {...row}
      act={act}
      editing={editing === id}
      flash={flash === id}
      replying={replying === id}
      arrived={arrivals.messages.has(id)}
      threadArrived={arrivals.threads.has(id)}
      embedsArrived={arrivals.embeds.has(id)}
      waiting={reply && act.waitingOn(authorId, reply)}
    />
  );
}
