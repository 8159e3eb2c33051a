import type { Release } from '#src/lib/releases.ts';

/** What a page learns of its window and of the machine's network. */
export type Surroundings = {
  /** False only when the system is sure to have no network. */
  online(): boolean;
  visible(): boolean;
  on(event: 'online' | 'focus' | 'visible', run: () => void): Release;
};

export const browserSurroundings: Surroundings = {
  online: () => navigator.onLine,
  visible: () => document.visibilityState === 'visible',

  on(event, run) {
    const target = event === 'visible' ? document : window;
    const type = event === 'visible' ? 'visibilitychange' : event;
    const listener = () => {
      if (event !== 'visible' || browserSurroundings.visible()) run();
    };
    target.addEventListener(type, listener);
    return () => target.removeEventListener(type, listener);
  },
};
