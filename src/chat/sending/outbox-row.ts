/** Where a message was written: named in words, and how to get back there. */
export type SendPlace = { label: string; show: () => void };

/** One plain message on its way out. */
export type OutboxRow = {
  key: string;
  /** Goes with every try, so that the backend stores the message once. */
  sendKey: string;
  channelId: string;
  text: string;
  replyTo?: string;
  /** When it was sent, or last tried again. */
  at: number;
  /**
   * Only a stored message newer than this can be the row's by its text alone: the newest one that
   * the person saw while writing. Infinity when they didn't see the newest.
   */
  after: number;
  where?: SendPlace;
  state: 'sending' | 'failed';
  /** The stored message, and when its id came. */
  id?: string;
  answeredAt?: number;
  problem?: string;
  /** No answer came: the message may be stored all the same. */
  lost?: boolean;
};
