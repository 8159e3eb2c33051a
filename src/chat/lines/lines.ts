import type { RoomBot } from '#backend/records/bot.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { type BotMoods, restsAfter } from '#src/chat/lines/bot-mood.ts';
import { keepList } from '#src/chat/lines/keep-list.ts';
import type { AuthorLook, PersonLook } from '#src/chat/lines/people.ts';
import { type Me, toLine } from '#src/chat/lines/to-line.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';

/** What all lines of a pane are made with. */
export type LineContext = {
  me: Me;
  author: AuthorLook;
  person: PersonLook;
  bots: readonly RoomBot[];
  dm: boolean;
};

/**
 * Makes the lines of one pane, at every drawing.
 *
 * A line stays the same object until it says something else, and so does their list: of thousands of
 * rows only the changed ones draw again.
 */
export function createLines() {
  const made = new WeakMap<RoomMessage, Made>();
  let last: Drawn = { context: undefined, messages: [], lines: [], restless: [] };

  function lineOf(message: RoomMessage, context: LineContext, moods: BotMoods): ChatLine {
    const { me, author, person, bots, dm } = context;
    const look = message.kind === 'bot' ? undefined : author(message);
    const known = made.get(message);
    const same = known?.me === me && known.bots === bots && known.dm === dm && known.look === look;
    if (same && !clocked(message)) return known.line;

    const line = keepEqual(known?.line, toLine(me, message, author, person, bots, moods, dm));
    made.set(message, { line, me, bots, dm, look });
    return line;
  }

  return (
    messages: readonly RoomMessage[],
    context: LineContext,
    moods: BotMoods,
  ): readonly ChatLine[] => {
    const isSame = last.context && sameContext(last.context, context);
    const same = isSame ? sameUpTo(last.messages, messages) : 0;
    const lines = last.lines.slice(0, same);
    const restless = last.restless.filter((index) => index < same);
    for (const index of restless) {
      const message = messages[index];
      if (message) lines[index] = lineOf(message, context, moods);
    }
    for (const message of messages.slice(same)) {
      const line = lineOf(message, context, moods);
      if (line.author.custom || clocked(message)) restless.push(lines.length);
      lines.push(line);
    }
    last = { context, messages, lines: keepList(last.lines, lines), restless };
    return last.lines;
  };
}

/** Whether the same people are looked up in the same way, so that only time can change a look. */
const sameContext = (one: LineContext, other: LineContext) =>
  one.me === other.me &&
  one.person === other.person &&
  one.bots === other.bots &&
  one.dm === other.dm;

type Drawn = {
  context: LineContext | undefined;
  messages: readonly RoomMessage[];
  lines: readonly ChatLine[];
  /** The places of those that can change by time alone. */
  restless: readonly number[];
};

/** A line and what it was made with. */
type Made = Pick<LineContext, 'me' | 'bots' | 'dm'> & { line: ChatLine; look?: MemberLook };

/** Whether a line can change by time alone: a bot falls silent, a status runs out. */
const clocked = (message: RoomMessage) =>
  message.thread !== null ||
  message.kind === 'spawned' ||
  (message.kind === 'bot' && Number.isFinite(restsAfter(message)));
