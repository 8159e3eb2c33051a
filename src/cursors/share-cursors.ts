/** People who have the same pane open see each other's pointers, and where bots work. */

import { createReleases, type Release } from '#common/releases.ts';
import { type Clock, every } from '#realtime/clock.ts';
import {
  type CursorNews,
  type CursorReport,
  cursorNews,
  cursorRetryMs,
} from '#realtime/cursor-protocol.ts';
import { keepSocket } from '#realtime/kept-socket.ts';
import { readJson } from '#realtime/read-json.ts';
import { anchorPoint, paneFraction } from '#src/cursors/anchor-point.ts';
import type { Sockets } from '#src/lib/backend/sockets.ts';

/** A cursor that moved, its place in fractions of the surface, or one that left. */
export type PresenceCursor =
  | { id: string; name: string; x: number; y: number; at: number; bot: boolean; away?: false }
  | { id: string; away: true };

export type CursorFeed = { subscribe(listener: (cursor: PresenceCursor) => void): Release };

type ShareOptions = {
  pane: HTMLElement;
  surface: string;
  sockets: Sockets;
  emit: (cursor: PresenceCursor) => void;
  /** The cursor of the bot that works in this page, in fractions of the window. */
  botCursor?: CursorFeed;
};

/**
 * `until` is a time of the shared clock. `shown` tells whether the last pass drew a cursor, so
 * that its leaving is told once.
 */
type Anchor = { name: string; target: string; until: number; shown: boolean };

/** Whoever only comes by on the way to another channel shares nothing. */
const STAY_MS = 300;
const SEND_EVERY_MS = 50;
const ANCHOR_EVERY_MS = 250;

/**
 * Works both ways over one socket: the own pointer and the page's bot go out as reports, and news
 * that comes in goes to `emit`. Releasing ends the listeners, the timers and the socket.
 */
export function shareCursors({ pane, surface, sockets, emit, botCursor }: ShareOptions): Release {
  const { clock } = sockets;
  const releases = createReleases();
  const anchors = new Map<string, Anchor>();
  let stopBot: Release | undefined;
  let stopAnchors: Release | undefined;

  const socket = keepSocket({
    ...sockets,
    // Escaped, a surface stays one segment of the path: "channel:a/b" becomes "channel%3Aa%2Fb".
    address: () => sockets.socketUrl(`/presence/${encodeURIComponent(surface)}`),
    retryMs: cursorRetryMs,
    onOpen() {
      socket.settled();
      // The bot is listened to from the opening of the socket until it closes, and anew after the
      // next opening.
      stopBot = botCursor?.subscribe(reportBot);
    },
    onText(text) {
      const news = readJson(cursorNews, text);
      if (news) receive(news);
    },
    onClose: () => stopBot?.(),
  });
  const send = (report: CursorReport) => socket.send(report);

  function reportBot(cursor: PresenceCursor) {
    if (cursor.away) return;
    // From fractions of the window to pixels, and then to fractions of the pane: 0.2 of a window
    // 1000 px wide is 200 px, the middle of a 400 px pane at its left edge.
    const place = { x: cursor.x * window.innerWidth, y: cursor.y * window.innerHeight };
    const point = paneFraction(pane, place);
    if (point) send({ type: 'presence.bot', name: cursor.name, ...point });
  }

  function show(
    id: string,
    { name, bot, x, y }: { name: string; bot: boolean; x: number; y: number },
  ) {
    // Stamped on arrival by this page's own clock, the one the drawing loop reads, so clocks of
    // other machines don't matter.
    emit({ id, name, x, y, bot, at: performance.now() });
  }

  function receive(news: CursorNews) {
    if (news.type === 'presence.cursor') {
      show(news.id, { ...news, bot: news.bot ?? false });
    } else if (news.type === 'presence.away') {
      // Forgotten first, or the next pass would show the cursor again.
      anchors.delete(news.id);
      emit({ id: news.id, away: true });
      emit({ id: `${news.id}:bot`, away: true });
    } else {
      const { id, name, target, ttl } = news;
      // Carried over, so that a cursor already on show is still told away if its new target can't
      // be found.
      const shown = anchors.get(id)?.shown ?? false;
      anchors.set(id, { name, target, until: clock.now() + ttl, shown });
      // One timer serves all anchors. A new anchor is first placed at the next pass, not at once.
      stopAnchors ??= every(clock, ANCHOR_EVERY_MS, placeAnchors);
    }
  }

  function placeAnchors() {
    for (const [id, anchor] of anchors) {
      const expired = clock.now() >= anchor.until;
      // Looked up in each pass, so the cursor follows a target that moves, appears or goes.
      const point = expired ? undefined : anchorPoint(pane, anchor.target);
      if (point) show(id, { name: anchor.name, bot: true, ...point });
      else if (anchor.shown) emit({ id, away: true });
      anchor.shown = point !== undefined;
      if (expired) anchors.delete(id);
    }
    if (anchors.size) return;
    stopAnchors?.();
    // Cleared, or `??=` would not start the timer for the next anchor.
    stopAnchors = undefined;
  }

  releases.add(watchPointer(pane, clock, send));
  releases.add(() => stopAnchors?.());
  releases.add(sockets.onAccountChange(socket.reopen));
  releases.add(socket.close);
  releases.add(clock.after(STAY_MS, socket.open));
  return releases.release;
}

/** Reports the person's own pointer, now and then and at last. */
function watchPointer(
  pane: HTMLElement,
  clock: Clock,
  send: (report: CursorReport) => void,
): Release {
  let newest: CursorReport | undefined;
  let cancelGap: Release | undefined;

  // Sends the newest position and opens a gap. Moves at 0, 10 and 30 ms send the first at once and
  // the third at 50 ms; the flush at 100 ms finds nothing and ends the gap.
  function flush() {
    cancelGap = undefined;
    if (!newest) return;
    send(newest);
    newest = undefined;
    cancelGap = clock.after(SEND_EVERY_MS, flush);
  }

  function move({ clientX, clientY }: PointerEvent) {
    const point = paneFraction(pane, { x: clientX, y: clientY });
    if (!point) return;
    newest = { type: 'presence.cursor', ...point };
    if (!cancelGap) flush();
  }

  function leave() {
    // Otherwise a position still waiting in the gap would follow the goodbye and bring the pointer
    // back.
    newest = undefined;
    send({ type: 'presence.away' });
  }

  pane.addEventListener('pointermove', move);
  pane.addEventListener('pointerleave', leave);
  return () => {
    pane.removeEventListener('pointermove', move);
    pane.removeEventListener('pointerleave', leave);
    cancelGap?.();
  };
}
