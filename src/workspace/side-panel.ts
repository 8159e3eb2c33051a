/** What stands beside the conversation: a thread of it, or a search. One takes the other's place. */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';
import { sockets } from '#src/lib/backend/link.ts';
import type { Place } from '#src/workspace/place-store.ts';

export type MessageTarget = {
  id: string;
  at: number;
  /** It is cited, and has to be there. */
  exact: boolean;
};

type OpenThread = {
  kind: 'thread';
  /** The channel it started in. */
  channelId: string;
  threadId: string;
  focus?: MessageTarget;
};

type OpenSearch = { kind: 'search'; room: string; query: string };

type SidePanelState = OpenThread | OpenSearch | undefined;

const watchers = createWatchers();
let beside: SidePanelState;

export function setSidePanel(next: SidePanelState) {
  if (next === beside) return;
  beside = next;
  watchers.notify();
}

export const sidePanel = () => beside;
export const watchSidePanel = watchers.add;

// Whoever signs in next has opened no thread here, and searched for nothing.
sockets.onAccountChange(() => setSidePanel(undefined));

export const useSidePanel = () => useSyncExternalStore(watchSidePanel, sidePanel);

/** In a narrower window it lies over the conversation. */
export const sidePanelCovers = () => matchMedia('(max-width: 1099px)').matches;

/** Whether it belongs to what is open: it waits, unseen, while the person is elsewhere. */
export function belongs(panel: SidePanelState, { channel, openRoom }: Place): boolean {
  if (panel?.kind === 'thread') return panel.channelId === channel?._id;
  return panel !== undefined && panel.room === openRoom;
}
