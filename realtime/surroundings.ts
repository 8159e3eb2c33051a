import type { Release } from '#common/releases.ts';

/** What a page learns of its window and of the machine's network. */
export type Surroundings = {
  visible(): boolean;
  /** False only where the machine surely has no network. */
  online(): boolean;
  /**
   * "online": the network is back. What was open before may be dead without having closed, and what
   * was asked may never be answered.
   */
  on(event: 'online' | 'focus' | 'visible', run: () => void): Release;
};

export const browserSurroundings: Surroundings = {
  visible: () => document.visibilityState === 'visible',
  online: () => navigator.onLine,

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
