/** The rows of a conversation's log: its lines, and what stands before, between and after them. */
import type { ReactNode } from 'react';
import { type ChatRow, type ChatRows, findFirstUnread } from '#src/chat/lines/rows.ts';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { wordsOf } from '#src/chat/view/message-menu.ts';
import { MessageRow } from '#src/chat/view/message-row.tsx';
import type { Arrivals } from '#src/chat/view/use-arrivals.ts';
import { NewMessagesLine } from '#storybook/src/components/app/message/separators.tsx';
import type { ListRows } from '#storybook/src/components/app/message-list/list-rows.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

/** A message of one line, with the header above it and without. */
const ROW_PX = 64;
const CONTINUED_PX = 28;

type TimelineParts = {
  rows: ChatRows;
  act: ViewActions;
  arrivals: Arrivals;
  /** When the first message was written that the person hadn't read. */
  unreadFrom: number | null;
  /** The history begins with the first line. */
  done: boolean;
  editing: string | undefined;
  flash: string | undefined;
  replying: string | undefined;
  /** What stands above the first line, and below the last. */
  top: ReactNode;
  bottom: readonly { key: string; element: ReactNode }[];
};

type Timeline = ListRows & {
  /** The place of a message, or -1. */
  indexOf: (messageId: string) => number;
  /** The line that a row shows. */
  lineAt: (key: string) => ChatLine | undefined;
};

export function timeline(parts: TimelineParts): Timeline {
  const { rows, unreadFrom, done, top, bottom } = parts;
  const { lines } = rows;
  const firstUnread = findFirstUnread(lines, unreadFrom, done);
  const before = (line: number) => (firstUnread >= 0 && line >= firstUnread ? 2 : 1);
  const end = lines.length + before(lines.length);
  const placeOf = (index: number) => index - before(index - 1);
  const isNewLine = (index: number) => firstUnread >= 0 && index === firstUnread + 1;

  return {
    count: end + bottom.length,
    // The line before the first unread one moves all that follow.
    steady: firstUnread < 0 ? lines : lines.slice(0, firstUnread),
    key(index) {
      if (!index) return '~top';
      if (isNewLine(index)) return '~new';
      if (index >= end) return bottom[index - end]?.key ?? '';
      return keyOf(lines[placeOf(index)]);
    },
    text(index) {
      const line = index && !isNewLine(index) ? lines[placeOf(index)] : undefined;
      return line ? `${line.author.name} ${wordsOf(line)}` : '';
    },
    height: (index) => (rows.at(placeOf(index))?.continued ? CONTINUED_PX : ROW_PX),
    draw(index) {
      if (!index) return top;
      if (isNewLine(index)) return <NewMessagesLine />;
      if (index >= end) return bottom[index - end]?.element;
      const row = rows.at(placeOf(index));
      return row && drawRow(row, parts);
    },
    indexOf(id) {
      const place = lines.findIndex((line) => line.id === id);
      return place < 0 ? -1 : place + before(place);
    },
    lineAt: (key) => lines.find((line) => keyOf(line) === key),
  };
}

const keyOf = (line: ChatLine | undefined) => line?.rowKey ?? line?.id ?? '';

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
