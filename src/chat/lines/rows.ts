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

export type ChatRows = {
  /** The lines that show. */
  lines: readonly ChatLine[];
  at: (index: number) => ChatRow | undefined;
};

/** The rows for the lines of a room, oldest first. Of thousands, only those are made that somebody draws. */
export function rowsOf(
  lines: readonly ChatLine[],
  { done, pending = false, canUndo = () => true }: RowOptions,
  replies: readonly ChatLine[] = lines.filter(({ reply }) => reply),
): ChatRows {
  const last = lastReplies(replies);
  const hides = !pending && replies.some(replyPending);
  const shown = hides ? lines.filter((line) => !replyPending(line)) : lines;
  return {
    lines: shown,
    at(index) {
      const line = shown[index];
      if (!line) return;
      const previous = shown[index - 1];
      const { at, reply, authorId } = line;
      const newDay = previous ? !sameDay(previous.at, at) : done;
      return {
        line,
        newDay,
        continued: !!previous && !newDay && continues(previous, line),
        undoable:
          reply?.undo === 'ready' && last.undo.get(authorId) === line && canUndo(authorId, reply),
        retryable: reply?.status === 'error' && last.reply.get(authorId) === line,
      };
    },
  };
}

/**
 * The place of the first line that the person hasn't read, or -1.
 *
 * @param done the history begins with the first line; else that line may stand further up
 */
export function findFirstUnread(
  lines: readonly ChatLine[],
  unreadFrom: number | null,
  done: boolean,
): number {
  const [first] = lines;
  if (unreadFrom === null || !first || (!done && first.at > unreadFrom)) return -1;
  return lines.findIndex(({ at, mine }) => at >= unreadFrom && !mine);
}

/** A bot that thinks and has nothing to show yet: it stands among those who are typing. */
export const replyPending = ({ reply }: ChatLine) =>
  reply?.status === 'thinking' && !reply.parts.length;

/** The last line of each author with a reply, and the last one whose undoing is open or under way. */
function lastReplies(replies: readonly ChatLine[]) {
  const reply = new Map<string, ChatLine>();
  const undo = new Map<string, ChatLine>();
  for (const line of replies) {
    reply.set(line.authorId, line);
    if (line.reply?.undo === 'ready' || line.reply?.undo === 'undoing')
      undo.set(line.authorId, line);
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
