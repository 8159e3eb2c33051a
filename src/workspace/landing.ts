/** The message that the open conversation has still to bring into view. */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';
import type { MessageTarget } from '#src/workspace/side-panel.ts';

type Landing = {
  channelId: string;
  to: MessageTarget;
  /** A repeated jump to the same message is a new one. */
  turn: number;
};

const watchers = createWatchers();
let landing: Landing | undefined;
let turns = 0;

function set(next: Landing | undefined) {
  landing = next;
  watchers.notify();
}

export const landOn = (channelId: string, to: MessageTarget) =>
  set({ channelId, to, turn: ++turns });

export function landed({ turn }: Landing) {
  if (landing?.turn === turn) set(undefined);
}

export const cancelLanding = () => {
  if (landing) set(undefined);
};

export const useLanding = () => useSyncExternalStore(watchers.add, () => landing);
