/** Which part of its channel's history a room looks at: the newest page, or one around a message. */
import type { MessagePage } from '#backend/records/message.ts';
import type { Input } from '#realtime/procedure-types.ts';
import type { RoomPage } from '#src/chat/room/room-page.ts';

/** How many messages a page has at first, and by how many it grows. */
const PAGE_STEP = 50;

/**
 * By how much a page of so many messages grows. Each answer holds again all that is shown: reading far
 * back in small steps would ask for the whole history over and over.
 */
const stepFrom = (count: number) => (count < 500 ? PAGE_STEP : Math.ceil(count / 5));

const JUMP_CONTEXT = 10;
const JUMP_NEWER = 40;

export type RoomView = {
  /** How many of its newest messages each channel shows, where that isn't a first page. */
  sizes: Readonly<Record<string, number>>;
  jump?: RoomJump;
  /** A repeated jump to the same message is a new request. */
  jumps: number;
};

export type RoomJump = {
  channelId: string;
  /** The message to bring into view. */
  id: string;
  n: number;
  /** The message is cited, and has to be there. */
  exact: boolean;
  /** The part of the history shown for it; absent while that is the newest page. */
  around?: Around;
};

type Around = { at: number; older: number; newer: number };

export const NEWEST: RoomView = { sizes: {}, jumps: 0 };

/** What is shown around a message, unless the newest page is. */
export function aroundOf({ jump }: RoomView, channelId: string | undefined) {
  return jump?.channelId === channelId ? jump?.around : undefined;
}

/** How many of its newest messages a channel shows, or would. */
export const sizeOf = (view: RoomView, channelId: string) => view.sizes[channelId] ?? PAGE_STEP;

export function pageInput(view: RoomView, channelId: string): Input<'messages.list'> {
  const around = aroundOf(view, channelId);
  if (!around) return { channelId, limit: sizeOf(view, channelId) };
  return { channelId, limit: around.older, since: around.at, newer: around.newer };
}

type JumpTarget = { channelId: string; id: string; at: number; exact: boolean };

/** A message that is on screen already only comes into view: its page stays. */
export function jumpTo(view: RoomView, target: JumpTarget, shown: RoomPage | undefined): RoomView {
  const { at, exact, ...message } = target;
  const onScreen =
    !exact &&
    shown?.channelId === target.channelId &&
    shown.page.messages.some(({ id }) => id === target.id);
  const around = onScreen
    ? aroundOf(view, target.channelId)
    : { at, older: JUMP_CONTEXT, newer: JUMP_NEWER };
  const n = view.jumps + 1;
  return { ...view, jumps: n, jump: { ...message, n, exact, around } };
}

/** Whether a cited message isn't where it should be. */
export const jumpMisses = (jump: RoomJump, page: MessagePage | null) =>
  jump.exact && !page?.messages.some(({ id }) => id === jump.id);

/**
 * Once the page of a jump has come. One that reaches the newest message goes on as the newest page,
 * so that new messages join it.
 */
export function land(view: RoomView, jump: RoomJump, page: MessagePage | null): RoomView {
  if (view.jump !== jump) return view;
  if (jumpMisses(jump, page)) return { ...view, jump: undefined };
  if (!page?.latest) return jump.exact ? { ...view, jump: { ...jump, exact: false } } : view;
  return {
    ...cover(view, jump.channelId, page.messages.length),
    jump: { ...jump, exact: false, around: undefined },
  };
}

/** Back to the newest page, unless the person has jumped elsewhere since. */
export function endJump(view: RoomView, jump: RoomJump | undefined): RoomView {
  return view.jump?.n === jump?.n ? { ...view, jump: undefined } : view;
}

/** Asks for at least so many of the newest messages. */
export function cover(view: RoomView, channelId: string, count: number): RoomView {
  if (count <= sizeOf(view, channelId)) return view;
  return { ...view, sizes: { ...view.sizes, [channelId]: count } };
}

/** Asks for no more than so many of the newest messages. */
export function shorten(view: RoomView, channelId: string, most: number): RoomView {
  if (sizeOf(view, channelId) <= most) return view;
  return { ...view, sizes: { ...view.sizes, [channelId]: most } };
}

export function showOlder(view: RoomView, { channelId, page }: RoomPage): RoomView {
  const around = aroundOf(view, channelId);
  if (around) return widen(view, { ...around, older: around.older + stepOf(around) });
  // Deleted messages leave fewer than were asked for.
  const size = Math.max(sizeOf(view, channelId), page.messages.length);
  return cover(view, channelId, size + stepFrom(size));
}

export function showNewer(view: RoomView, { channelId }: RoomPage): RoomView {
  const around = aroundOf(view, channelId);
  return around ? widen(view, { ...around, newer: around.newer + stepOf(around) }) : view;
}

const stepOf = ({ older, newer }: Around) => stepFrom(older + newer);

const widen = (view: RoomView, around: Around): RoomView => ({
  ...view,
  jump: view.jump && { ...view.jump, around },
});
