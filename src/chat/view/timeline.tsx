/** The rows of a conversation's log: its lines, and what stands before, between and after them. */
import type { ReactNode } from 'react';
import type { ChatRow } from '#src/chat/lines/rows.ts';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { wordsOf } from '#src/chat/view/message-menu.ts';
import { MessageRow } from '#src/chat/view/message-row.tsx';
import type { Arrivals } from '#src/chat/view/use-arrivals.ts';
import { NewMessagesLine } from '#storybook/src/components/app/message/separators.tsx';
import type { ListRows } from '#storybook/src/components/app/message-list/list-rows.ts';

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

type Entry = { key: string; text: string; draw: () => ReactNode };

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
  const entries: Entry[] = [{ key: '~top', text: '', draw: () => top }];
  const places = new Map<string, number>();
  const lines = new Map<string, ChatRow['line']>();
  for (const [index, row] of rows.entries()) {
    const { line } = row;
    if (index === firstUnread) {
      entries.push({ key: '~new', text: '', draw: () => <NewMessagesLine /> });
    }
    const key = line.rowKey ?? line.id;
    places.set(line.id, entries.length);
    lines.set(key, line);
    entries.push({
      key,
      get text() {
        return `${line.author.name} ${wordsOf(line)}`;
      },
      draw: () => drawRow(row, parts),
    });
  }
  for (const { key, element } of bottom) entries.push({ key, text: '', draw: () => element });

  return {
    count: entries.length,
    key: (index) => entries[index]?.key ?? '',
    text: (index) => entries[index]?.text ?? '',
    draw: (index) => entries[index]?.draw(),
    indexOf: (id) => places.get(id) ?? -1,
    lineAt: (key) => lines.get(key),
  };
}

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
