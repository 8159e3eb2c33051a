/** All that can be done with the messages of a conversation, for its rows. */
import type { ReactNode } from 'react';
import type { BotReply } from '#backend/records/bot-reply.ts';
import type { CatchUpSource } from '#backend/records/catch-up.ts';
import type { ChatTickets } from '#src/chat/view/tickets.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

/** Who wrote a line, as far as a profile card has to know. */
export type LineAuthor = Pick<ChatLine, 'author' | 'authorId'>;

/** What the conversation's owner offers. What is absent can't be done there. */
export type PaneActions = {
  react: (id: string, emoji: string) => Promise<unknown>;
  edit: (id: string, text: string) => Promise<unknown>;
  remove: (id: string) => Promise<unknown>;
  removeEmbeds: (id: string) => Promise<unknown>;
  markUnread: (id: string) => Promise<unknown>;
  pin?: ((id: string, on: boolean) => Promise<unknown>) | undefined;
  /** Why there is no `pin`. */
  pinHint?: string | undefined;
  showPins?: (() => void) | undefined;
  openThread?: ((id: string) => void) | undefined;
  forward?: ((line: ChatLine) => void) | undefined;
  report?: ((message: { id: string; authorId: string; name: string }) => void) | undefined;
  /** Leads to a message that isn't loaded. */
  openMessage: (id: string, at: number) => void;
  resend: (rowKey: string) => void;
  discard: (rowKey: string) => void;
  tickets?: ChatTickets | undefined;
  /** Whether the person may delete what somebody wrote. */
  moderate?: ((authorId: string) => boolean) | undefined;
  profile?: ((author: LineAuthor) => ReactNode) | undefined;

  stop: (id: string) => Promise<unknown>;
  undo: (id: string) => Promise<unknown>;
  retry?: ((id: string) => Promise<unknown>) | undefined;
  decide: (id: string, key: string, approve: boolean) => Promise<unknown>;
  canStop: (botId: string, reply: BotReply) => boolean;
  canUndo: (botId: string, reply: BotReply) => boolean;
  /** Who has to decide in place of the person, in words. */
  waitingOn: (botId: string, reply: BotReply) => string | undefined;
  /** Whether the person may try the apps that bots build there. */
  mayPreview: boolean;
};

/** What the view itself adds. */
export type ViewActions = PaneActions & {
  reply: (line: ChatLine) => void;
  startEdit: (id: string | undefined) => void;
  /** What its author has made of the message so far, where they were interrupted. */
  editedWords: () => string | undefined;
  keepWords: (words: string) => void;
  /** Asks first, unless `now`. */
  askDelete: (line: ChatLine, now: boolean) => void;
  jump: (id: string, at?: number) => void;
  /** Sends a text as the person. */
  say: (text: string) => void;
  focusComposer: () => void;
  loadOlder: () => void;
  loadNewer: () => void;
  dismissCatchUp: () => void;
  /** Leads to a message that a catch-up cites. */
  openSource: (source: CatchUpSource) => void;
  showProfile: (author: LineAuthor, anchor: Element) => void;
};
