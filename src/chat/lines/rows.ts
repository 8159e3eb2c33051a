/** How the lines of a conversation follow each other. */
import type { BotReply } from '#backend/records/bot-reply.ts';
import { sameDay } from '#storybook/src/lib/format-time.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

/** Messages of one author further apart than this each get a header. */
const GROUP_MS = 300_000;

export type ChatRow = {
  line: ChatLine;
  /** The first one of its day. */
  newDay: boolean;
  /** It stands under the header of the line before. */
  continued: boolean;
  /** It is the bot's newest change, and the person may take it back. */
  undoable: boolean;
  /** It is the bot's last reply, and it failed. */
  retryable: boolean;
};

export type RowOptions = {
  /** The history begins with the first line. */
  done: boolean;
  /** Bots that have only begun to think show as rows too, as in a coordinator's chat. */
  pending?: boolean;
  canUndo?: (botId: string, reply: BotReply) => boolean;
};

/** The rows to draw for the lines of a room, oldest first. */
export function rowsOf(
  lines: readonly ChatLine[],
  { done, pending = false, canUndo = () => true }: RowOptions,
): ChatRow[] {
  const last = lastReplies(lines);
  // Whoever travels has other days.
  const now = new Date().getTimezoneOffset();
  if (now !== offset) followed = new WeakMap();
  offset = now;
  const shown = pending ? lines : lines.filter((line) => !replyPending(line));
  return shown.map((line, index) => {
    const previous = shown[index - 1];
    const { reply, authorId } = line;
    const row = previous ? follow(previous, line) : { line, newDay: done, ...PLAIN };
    if (!reply) return row;
    return {
      ...row,
      undoable:
        reply.undo === 'ready' && last.undo.get(authorId) === line && canUndo(authorId, reply),
      retryable: reply.status === 'error' && last.reply.get(authorId) === line,
    };
  });
}

const PLAIN = { continued: false, undoable: false, retryable: false };

type Followed = { previous: ChatLine; row: ChatRow };

let followed = new WeakMap<ChatLine, Followed>();
let offset = 0;

/** Among thousands of lines, only those are compared that didn't follow each other before. */
function follow(previous: ChatLine, line: ChatLine): ChatRow {
  const known = followed.get(line);
  if (known?.previous === previous) return known.row;
  const newDay = !sameDay(previous.at, line.at);
  const row = { line, newDay, ...PLAIN, continued: !newDay && continues(previous, line) };
  followed.set(line, { previous, row });
  return row;
}

/** A bot that thinks and has nothing to show yet: it stands among those who are typing. */
export const replyPending = ({ reply }: ChatLine) =>
  reply?.status === 'thinking' && !reply.parts.length;

/** The last line of each author with a reply, and the last one whose undoing is open or under way. */
function lastReplies(lines: readonly ChatLine[]) {
  const reply = new Map<string, ChatLine>();
  const undo = new Map<string, ChatLine>();
  for (const line of lines) {
    if (!line.reply) continue;
    reply.set(line.authorId, line);
    if (line.reply.undo === 'ready' || line.reply.undo === 'undoing') undo.set(line.authorId, line);
  }
  return { reply, undo };
}

function continues(previous: ChatLine, line: ChatLine): boolean {
  const notice = previous.event || previous.pin || previous.joined || previous.mod;
  return (
    !notice &&
    !line.reply &&
    !line.replyTo &&
    previous.authorId === line.authorId &&
    line.at - previous.at < GROUP_MS
  );
}
