/** The one way to any room, channel, thread or message, wherever it is offered. */

import { createSignal } from '#common/signal.ts';
import { go } from '#src/address.ts';
import { closeSettings } from '#src/settings-state.ts';
import { expectChannel } from '#src/workspace/awaited.ts';
import { focusComposer, focusMessages } from '#src/workspace/focus-composer.ts';
import { cancelLanding, landOn } from '#src/workspace/landing.ts';
import { getPlace } from '#src/workspace/place.ts';
import { DMS, readRoute } from '#src/workspace/place-store.ts';
import { setSidePanel, sidePanel, sidePanelCovers } from '#src/workspace/side-panel.ts';
import { isWriting, typeAhead, writeInto } from '#src/workspace/type-ahead.ts';
import { offerWords } from '#storybook/src/lib/offer-words.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

export type PlaceTarget = {
  /** A server's id, or "dm:" and a conversation's. */
  room: string;
  /** Without it, a server opens at its first channel. */
  channelId?: string;
  /** A thread of the channel. */
  thread?: string;
  /** A message of the thread, or else of the channel. */
  message?: { id: string; at: number };
  /** The message is cited, and has to be there. */
  exact?: boolean;
};

type OpenOptions = {
  /** An open search goes. Otherwise it stays, as what it found may be in several channels. */
  closeSearch?: boolean;
  /** The person goes on to write there. */
  write?: boolean;
};

const opened = createSignal<PlaceTarget>();

/** Tells of each place just before it opens, as whoever shows something over it has to know. */
export const onPlaceOpened = opened.listen;

let wishes = 0;
onPlaceOpened(() => {
  wishes++;
});

/**
 * For a place that the backend has to name first: tells whether the person still wants to go there. Whoever
 * has gone elsewhere by then stays, and of two places in a row the later one opens.
 */
export function wantPlace(): () => boolean {
  const wish = ++wishes;
  return () => wish === wishes;
}

export function openPlace(target: PlaceTarget, { closeSearch, write }: OpenOptions = {}) {
  const { room, thread, message, exact = false } = target;
  const conversation = conversationIn(room);
  const channelId = conversation ?? target.channelId;
  closeSettings();
  opened.emit({ ...target, channelId });

  const { sid, cid } = getPlace();
  const to = message && { ...message, exact };
  if (thread !== undefined && channelId !== undefined) {
    cancelLanding();
    setSidePanel({ kind: 'thread', channelId, threadId: thread, focus: to });
  } else {
    const searching = sidePanel()?.kind === 'search';
    const hidden =
      sidePanelCovers() && (searching || to || (cid !== undefined && channelId === cid));
    if (hidden || (searching && closeSearch)) setSidePanel(undefined);
    if (to && channelId !== undefined) landOn(channelId, to);
    else cancelLanding();
  }

  const next = conversation === undefined ? room : DMS;
  if (sid !== next || (channelId !== undefined && cid !== channelId)) go(pathTo(next, channelId));
  if (write) focusComposer(thread ?? channelId);
}

/**
 * For somebody who goes on to write where the backend has to name the place first. What they type until
 * then stands in its composer. Fails as `named` does.
 */
export async function openToWrite(named: Promise<PlaceTarget & { channelId: string }>) {
  const isWanted = wantPlace();
  const typed = typeAhead(isWanted);
  try {
    const place = await named;
    writeInto(place.thread ?? place.channelId, typed());
    if (isWanted() && !isWriting()) openPlace(place, { write: true });
  } catch (failure) {
    const words = typed();
    if (words) offerWords('What you began to write has no place yet', words);
    // Not the field: the rest of a sentence would go to other people.
    if (hasNoFocus()) focusMessages();
    throw failure;
  }
}

/** For a conversation, which is missing from the backend's lists where it begins with this. */
export const openDmToWrite = (named: Promise<string>) =>
  openToWrite(
    named.then((id) => {
      expectChannel(id);
      return { room: `dm:${id}`, channelId: id };
    }),
  );

/** Opens what a link from outside the page leads to, also where something lies over it. */
export function openPath(path: string) {
  const { sid, cid: channelId } = readRoute(path);
  closeSettings();
  if (sid !== undefined) {
    const room = sid === DMS && channelId !== undefined ? `dm:${channelId}` : sid;
    opened.emit({ room, channelId });
    if (sidePanelCovers()) setSidePanel(undefined);
  }
  go(path);
}

const conversationIn = (room: string) => (room.startsWith('dm:') ? room.slice(3) : undefined);

export const pathTo = (sid: string, cid?: string) =>
  ['/channels', sid, ...(cid === undefined ? [] : [cid])].join('/');

/** The friends and conversations, or the first run. */
export function openHome() {
  closeSettings();
  opened.emit({ room: DMS });
  go(pathTo(DMS));
}
