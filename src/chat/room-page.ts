/** Which messages of its channel a room asks for, and which it shows. */
import type { MessagePage } from '#backend/records/message.ts';
import type { Input } from '#realtime/procedure-types.ts';

/** How many messages a page has at first, and by how many it grows. */
export const PAGE_STEP = 50;

const JUMP_CONTEXT = 10;
const JUMP_NEWER = 40;

/** A message to bring into view. */
export type JumpTarget = {
  channelId: string;
  id: string;
  /** When it was written. */
  at: number;
  /** It is cited, and has to be there. */
  exact?: boolean;
};

export type RoomJump = {
  channelId: string;
  id: string;
  /** Counts the room's jumps: a repeated one to the same message is a new request. */
  n: number;
  exact: boolean;
  /** The part of the history that is shown for it; absent while that is the newest page. */
  around?: { at: number; older: number; newer: number };
};

/** A message that is on screen already only comes into view: its page stays. */
export function jumpTo(target: JumpTarget, n: number, shown?: RoomPage, last?: RoomJump): RoomJump {
  const { channelId, id, at, exact = false } = target;
  const onScreen =
    !exact &&
    shown?.channelId === channelId &&
    shown.page.messages.some((message) => message.id === id);
  const around = onScreen
    ? aroundOf(channelId, last)
    : { at, older: JUMP_CONTEXT, newer: JUMP_NEWER };
  return { channelId, id, n, exact, around };
}

/** What a jump shows of a channel, unless that is its newest page. */
export const aroundOf = (channelId: string | undefined, jump: RoomJump | undefined) =>
  jump?.channelId === channelId ? jump?.around : undefined;

/**
 * What a jump is once its page has come; nothing when the cited message isn't there.
 *
 * A page that reaches the newest message goes on as the newest page, so that new messages join it.
 */
export function landJump(jump: RoomJump, page: MessagePage | null): RoomJump | undefined {
  if (jump.exact && !page?.messages.some(({ id }) => id === jump.id)) return;
  if (!jump.exact && !page?.latest) return jump;
  return { ...jump, exact: false, around: page?.latest ? undefined : jump.around };
}

export function pageInput(
  channelId: string,
  size: number,
  around: RoomJump['around'],
): Input<'messages.list'> {
  if (!around) return { channelId, limit: size };
  return { channelId, limit: around.older, since: around.at, newer: around.newer };
}

export type RoomPage = {
  channelId: string;
  /** The backend's answer behind it. */
  fetched: MessagePage;
  page: MessagePage;
  /** How many messages the answer no longer covers. */
  carried: number;
};

/**
 * The page to show. The last one stays until an answer is there, and the newest page never shrinks:
 * messages that newer ones push out of the backend's answer stay in front.
 */
export function showPage(
  channelId: string,
  fetched: MessagePage | null | undefined,
  last: RoomPage | undefined,
  newest: boolean,
): RoomPage | undefined {
  const former = last?.channelId === channelId ? last : undefined;
  if (!fetched || former?.fetched === fetched) return former;

  const older = newest ? pushedOut(former?.page.messages ?? [], fetched) : [];
  const page = older.length ? { ...fetched, messages: [...older, ...fetched.messages] } : fetched;
  return { channelId, fetched, page, carried: older.length };
}

function pushedOut(shown: MessagePage['messages'], { messages, done }: MessagePage) {
  const oldest = messages[0];
  const newestShown = shown.at(-1);
  if (done || !oldest || !newestShown || newestShown.created_at < oldest.created_at) return [];
  const covered = new Set(messages.map(({ id }) => id));
  return shown.filter(({ id, created_at }) => created_at <= oldest.created_at && !covered.has(id));
}
