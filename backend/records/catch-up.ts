export type CatchUpAnswer = {
  /** Markdown. */
  text: string;
  bullets: { text: string; sources: CatchUpSource[] }[];
};

/** A message that a point of a catch-up cites. */
export type CatchUpSource = {
  id: string;
  channel_id: string;
  room: string;
  /** The channel of the thread that the message is in. */
  parent_id: string | null;
  /** The short label on the source's button. */
  handle: string;
};
