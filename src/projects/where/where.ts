/**
 * Where somebody is in a project, and every way from one place in it to the next.
 *
 * Nothing here knows a screen: who leads somewhere takes the value and gives another one.
 */
import type { AttentionSource, Project } from '#backend/records/project.ts';

/** What the panel shows beside the project's chat. */
export type PanelView = 'overview' | 'tickets' | 'prs' | 'context' | 'chat';

export type Where = {
  /** What shows while no ticket is open. Going back from a ticket leads here. */
  view: PanelView;
  /** The open ticket. */
  ticket?: string | undefined;
  /** A record of another kind that is looked at. */
  record?: string | undefined;
  /** The open chat: a thread's id, or a bot's. */
  chat?: string | undefined;
  /** Chats that stay as they were left, the one that was open last at the end. */
  chats: readonly string[];
  /** Which side shows in a narrow window. */
  pane: 'coordinator' | 'project';
  /** The panel shows, in a wide window. */
  open: boolean;
  /** How many jumps there were: each is another one, also to the same message. */
  turn: number;
  /** The message that a chat still has to bring into view. */
  focus?: ChatFocus | undefined;
  /** The file whose message is looked at, to go back to. */
  file?: string | undefined;
  /** What waited for the person and led them here. Its chat isn't read by being seen. */
  attention?: Landed | undefined;
};

export type ChatFocus = {
  channelId: string;
  to: { id: string; at: number; exact: boolean };
  turn: number;
};

/** `recordUrl` is the address that the pull request had. */
export type AttentionTarget = AttentionSource & { recordUrl?: string; at?: number };

export type Landed = AttentionTarget & { turn: number };

export const START: Where = {
  view: 'overview',
  chats: [],
  pane: 'coordinator',
  open: true,
  turn: 0,
};

/** Each chat that is kept goes on listening. */
const MOST_CHATS = 5;

export const shownView = ({ ticket, view }: Where): PanelView =>
  ticket === undefined ? view : 'tickets';

/** A tab of the panel from its start, or the project's own chat. */
export function choose(where: Where, next: Exclude<PanelView, 'chat'> | 'main'): Where {
  const rested = leave(where);
  return next === 'main'
    ? { ...rested, view: 'overview', pane: 'coordinator' }
    : { ...rested, view: next, pane: 'project', open: true };
}

const leave = ({ chats, pane, open, view, turn }: Where): Where => ({
  chats,
  pane,
  open,
  view,
  turn,
});

export const openTicket = (where: Where, ticket: string): Where => ({
  ...choose(where, 'tickets'),
  ticket,
});

/** Back to the list of all tickets, also when the page was loaded with the ticket open. */
export const closeTicket = (where: Where): Where => ({
  ...where,
  ticket: undefined,
  view: 'tickets',
});

/** Shows a question, check, update or pull request; without any, the list again. */
export const selectRecord = (where: Where, record: string | undefined): Where => ({
  ...where,
  ticket: undefined,
  record,
});

export const openPull = (where: Where, record: string): Where => ({
  ...choose(where, 'prs'),
  record,
});

export function openChat(where: Where, chat: string, to?: ChatFocus['to']): Where {
  const chats = [...where.chats.filter((id) => id !== chat), chat].slice(-MOST_CHATS);
  const next: Where = { ...choose(where, 'overview'), view: 'chat', chat, chats };
  return to ? focusOn(next, chat, to) : next;
}

function focusOn(where: Where, channelId: string, to: ChatFocus['to']): Where {
  const turn = where.turn + 1;
  return { ...where, turn, focus: { channelId, to, turn } };
}

/** To a message of the project's own chat, or of one of its threads. */
export const openMessage = (
  where: Where,
  groupId: string,
  channelId: string,
  to: ChatFocus['to'],
): Where =>
  channelId === groupId
    ? focusOn(choose(where, 'main'), channelId, to)
    : openChat(where, channelId, to);

/** To the message that shared a file, with the way back to the library. */
export const openFileSource = (
  where: Where,
  file: { fileId: string; groupId: string; channelId: string; messageId: string; sharedAt: number },
): Where => ({
  ...openMessage(where, file.groupId, file.channelId, {
    id: file.messageId,
    at: file.sharedAt,
    exact: true,
  }),
  file: file.fileId,
});

/** To what waits for the person. */
export function land(where: Where, target: AttentionTarget, project: Project): Where {
  const turn = where.turn + 1;
  return { ...placeOf({ ...where, turn }, target, project), attention: { ...target, turn } };
}

function placeOf(where: Where, target: AttentionTarget, project: Project): Where {
  const { kind, groupId, recordId, channelId, messageId, at } = target;
  if (kind === 'pr_failure' || kind === 'pr_comment') {
    return { ...choose(where, 'prs'), record: recordId };
  }
  if (kind !== 'approval') return { ...choose(where, 'overview'), record: recordId };
  const isThere =
    channelId === groupId ||
    project.threads.some(({ id, parentId }) => id === channelId && parentId === groupId);
  if (!isThere || !channelId || !messageId || at === undefined) return where;
  return openMessage(where, groupId, channelId, { id: messageId, at, exact: true });
}
