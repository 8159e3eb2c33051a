/**
 * The long text of one card, written by several people at once: a shared document that the backend
 * keeps in step.
 */
import { fromBase64, toBase64 } from 'lib0/buffer';
import { applyUpdate, Doc, encodeStateAsUpdate, encodeStateVectorFromUpdate } from 'yjs';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type CardFrame, cardFrame, SHUT_OUT } from '#realtime/card-protocol.ts';
import { endedCleanly, keepSocket } from '#realtime/kept-socket.ts';
import { readJson } from '#realtime/read-json.ts';
import type { Drafts } from '#src/drafts/create-drafts.ts';
import type { Sockets } from '#src/lib/backend/sockets.ts';

type CardTextState = {
  doc: Doc;
  /** The card's stored text still has to be put into the document. */
  seed: boolean;
};

export type CardTextRoom = {
  /** Nothing until the backend has sent the document. */
  get(): CardTextState | undefined;
  subscribe(notify: () => void): Release;
  /** Sends what was written in an earlier page, and may never have arrived. */
  deliver(): void;
};

/** The origin of what came from the backend, and doesn't have to go back there. */
const REMOTE = Symbol('remote');

/**
 * The document lives while somebody edits it. What they wrote outlives them until the backend has it:
 * a socket that took it and then ended cleanly is the only proof of that. Until then it is also kept
 * among their drafts, beyond the page's end.
 */
export function createCardTextRoom(
  surface: string,
  sockets: Sockets,
  { getDraft, saveDraft }: Pick<Drafts, 'getDraft' | 'saveDraft'>,
): CardTextRoom {
  const watchers = createWatchers();
  let doc: Doc | undefined;
  let state: CardTextState | undefined;
  let edited = false;
  /** How much of the document the backend is known to have. */
  let known: Uint8Array | undefined;
  // The present connection has the whole document.
  let inStep = false;
  let ending = false;
  // The last connection ended because nobody here may write any more.
  let shutOut = false;

  const socket = keepSocket({
    ...sockets,
    address: () => sockets.socketUrl(`/cards/${encodeURIComponent(surface)}`),
    onText(text) {
      const frame = readJson(cardFrame, text);
      if (frame && doc) receive(frame, doc);
    },
    onClose(event) {
      inStep = false;
      shutOut ||= event?.code === SHUT_OUT;
      const arrived = ending && endedCleanly(event);
      if (arrived) saveDraft(surface, '');
      if (arrived || (shutOut && !watchers.size())) forget();
      ending = false;
    },
  });

  const sendUpdate = (update: Uint8Array) =>
    socket.send({ type: 'yjs.update', update: toBase64(update) } satisfies CardFrame);

  function receive(frame: CardFrame, doc: Doc) {
    try {
      const update = fromBase64(frame.update);
      applyUpdate(doc, update, REMOTE);
      if (frame.type === 'yjs.update') return;
      known = encodeStateVectorFromUpdate(update);
    } catch {
      // Bytes that are no update say as little as a frame that can't be read.
      return;
    }
    socket.settled();
    // It came back, perhaps with edits that the backend never got.
    if (state || edited) sendUpdate(encodeStateAsUpdate(doc));
    inStep = true;
    shutOut = false;
    state = { doc, seed: frame.seed };
    if (watchers.size()) watchers.notify();
    else leave();
  }

  function begin() {
    doc = new Doc();
    doc.on('update', (update: Uint8Array, origin: unknown, written: Doc) => {
      if (origin === REMOTE) return;
      edited = true;
      sendUpdate(update);
      saveDraft(surface, toBase64(encodeStateAsUpdate(written, known)));
    });
    const left = getDraft(surface);
    if (left) {
      applyUpdate(doc, fromBase64(left), REMOTE);
      edited = true;
    }
    socket.open();
  }

  function forget() {
    socket.close();
    doc?.destroy();
    doc = undefined;
    state = undefined;
    edited = false;
    known = undefined;
    shutOut = false;
  }

  /** Nobody edits any more. */
  function leave() {
    if (!edited || shutOut) forget();
    else if (inStep) {
      inStep = false;
      ending = true;
      socket.end();
    }
  }

  function switchAccount() {
    if (!doc) return;
    // The next person neither sees this text nor sends it under their name.
    forget();
    if (!watchers.size()) return;
    begin();
    watchers.notify();
  }
  sockets.onAccountChange(switchAccount);

  return {
    get: () => state,

    deliver() {
      if (!doc && getDraft(surface)) begin();
    },

    subscribe(notify) {
      const first = watchers.size() === 0;
      const unwatch = watchers.add(notify);
      if (!doc) begin();
      // Left with edits on their way, it may be about to close, or in the middle of a long wait.
      else if (first && !inStep) socket.reopen();

      let here = true;
      return () => {
        if (!here) return;
        here = false;
        unwatch();
        if (!watchers.size()) leave();
      };
    },
  };
}
