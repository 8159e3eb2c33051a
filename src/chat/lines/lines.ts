import { keepEqual } from '#realtime/keep-equal.ts';
import { type BotMoods, restsAfter } from '#src/chat/lines/bot-mood.ts';
import { keepList } from '#src/chat/lines/keep-list.ts';
import type { PersonLook } from '#src/chat/lines/people.ts';
import { type LineContext, toLine } from '#src/chat/lines/to-line.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';

/** What every line rests on. Looks of people aren't in it: of them, each line has its own. */
type Ground = Omit<LineContext, 'author' | 'person'>;

/**
 * Makes the lines of one pane, at every drawing.
 *
 * A line stays the same object until it says something else, and so does their list: of thousands of
 * rows only the changed ones draw again.
 */
export function createLines() {
  const made = new WeakMap<RoomMessage, Made>();
  let last: Drawn = { messages: [], lines: [], restless: [] };

  function lineOf(message: RoomMessage, context: LineContext, ground: Ground, moods: BotMoods) {
    const look = message.kind === 'bot' ? undefined : context.author(message);
    const known = made.get(message);
    const same = known?.ground === ground && known.look === look;
    if (same && !clocked(message)) return known.line;

    const line = keepEqual(known?.line, toLine(message, context, moods));
    made.set(message, { line, ground, look });
    return line;
  }

  return (
    messages: readonly RoomMessage[],
    context: LineContext,
    moods: BotMoods,
  ): readonly ChatLine[] => {
    const { author: _, person, ...newest } = context;
    const ground = last.ground && isSame(last.ground, newest) ? last.ground : newest;
    const isUnchanged = last.ground === ground && last.person === person;
    const same = isUnchanged ? sameUpTo(last.messages, messages) : 0;
    const lines = last.lines.slice(0, same);
    const restless = last.restless.filter((index) => index < same);
    for (const index of restless) {
      const message = messages[index];
      if (message) lines[index] = lineOf(message, context, ground, moods);
    }
    for (const message of messages.slice(same)) {
      const line = lineOf(message, context, ground, moods);
      if (line.author.custom || clocked(message)) restless.push(lines.length);
      lines.push(line);
    }
    last = { ground, person, messages, lines: keepList(last.lines, lines), restless };
    return last.lines;
  };
}

const isSame = (one: Ground, other: Ground) =>
  (Object.keys(other) as (keyof Ground)[]).every((key) => one[key] === other[key]);

type Drawn = {
  ground?: Ground;
  person?: PersonLook;
  messages: readonly RoomMessage[];
  lines: readonly ChatLine[];
  /** The places of those that can change by time alone. */
  restless: readonly number[];
};

/** A line and what it was made with. */
type Made = { line: ChatLine; ground: Ground; look?: MemberLook };

/** Whether a line can change by time alone: a bot falls silent, a status runs out. */
const clocked = (message: RoomMessage) =>
  message.thread !== null ||
  message.kind === 'spawned' ||
  (message.kind === 'bot' && Number.isFinite(restsAfter(message)));
