/** The way to the relay, as everybody is told of it, whoever notices first that it is lost. */

/** Not there before it was found once. */
type WayState = 'coming' | 'there' | 'lost' | 'given up';

const GIVE_UP_MS = 30_000;

export type Way = ReturnType<typeof createWay>;

export function createWay(changed: (state: WayState) => void) {
  let state: WayState = 'coming';
  let giveUp: ReturnType<typeof setTimeout> | undefined;
  const hoping = new Set<() => void>();

  function set(next: WayState) {
    if (state === next || state === 'given up') return;
    state = next;
    changed(next);
  }

  /** From here on it has half a minute. Before that, somebody may still be asked for their microphone. */
  function wait() {
    if (state !== 'given up') giveUp ??= setTimeout(set, GIVE_UP_MS, 'given up');
  }

  return {
    wait,

    find() {
      clearTimeout(giveUp);
      giveUp = undefined;
      set('there');
    },

    lose() {
      if (state !== 'there') return;
      set('lost');
      for (const tell of hoping) tell();
      hoping.clear();
      wait();
    },

    /** Resolves as soon as nothing passes, at once where that is so. */
    whenLost: () =>
      new Promise<void>((resolve) => {
        if (state === 'lost') resolve();
        else hoping.add(resolve);
      }),

    close() {
      clearTimeout(giveUp);
      state = 'given up';
    },
  };
}
