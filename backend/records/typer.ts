/** Somebody who is writing in a channel. */
export type Typer = {
  id: string;
  name: string;
  /** When this stops being true unless it is told again, in epoch milliseconds. */
  until: number;
};
