import { createSignal } from '#common/signal.ts';

/** A connection that stays open: a stream or a socket. */
export type Line = {
  kind: 'live' | 'sync' | 'presence' | 'cards' | 'call';
  /** The session that opened it, and that ends it. */
  session: string;
  /** A socket tells the code; without one it breaks off. */
  close: (code?: number) => void;
  /** Leaves it open, with nothing passing any more, as when a machine at the other end is gone. */
  silence: () => void;
};

/** All open connections, to be ended together. */
export function createLines() {
  const open = new Set<Line>();
  const ended = createSignal<Line>();

  return {
    /** Tells of each that isn't open any more, whoever ended it. */
    ended,

    add(line: Line) {
      open.add(line);
      return () => {
        if (open.delete(line)) ended.emit(line);
      };
    },

    close(fits: (line: Line) => boolean = () => true, code?: number) {
      for (const line of [...open]) if (fits(line)) line.close(code);
    },

    /** Gives how many lines it found. */
    silence(fits: (line: Line) => boolean): number {
      const found = [...open].filter(fits);
      for (const line of found) line.silence();
      return found.length;
    },
  };
}

export type Lines = ReturnType<typeof createLines>;
