import { useEffect, useRef, useState } from 'react';
import { newestOf, type RoomPage, showPage } from '#src/chat/room/room-page.ts';
import {
  aroundOf,
  cover,
  endJump,
  jumpMisses,
  jumpTo,
  land,
  NEWEST,
  pageInput,
  type RoomView,
  shorten,
  showNewer,
  showOlder,
  sizeOf,
} from '#src/chat/room/room-view.ts';
import type { PendingSends } from '#src/chat/sending/pending-sends.ts';
import { live } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';

/** The messages that a room shows of its channel, and the ways to its others. */
export function useRoomPage(
  channelId: string | undefined,
  pending: PendingSends,
  onSourceMissing: () => void,
) {
  const [view, setView] = useState(NEWEST);
  // Each person has sends of their own, and may not see what the one before them saw.
  const lastShown = useRef(new WeakMap<PendingSends, RoomPage>()).current;
  const { jump } = view;
  const newest = !aroundOf(view, channelId);
  const input = pageInput(view, channelId ?? '');
  const limit = newest ? input.limit : undefined;
  const asked = useQuery('messages.list', input, { enabled: channelId !== undefined });
  const { data: fetched } = asked;
  const failed = asked.status === 'error';
  useKeepTrying(failed, () => void asked.refetch());
  const shown =
    channelId === undefined
      ? undefined
      : showPage(channelId, fetched, lastShown.get(pending), limit);

  useEffect(() => {
    if (!shown) return;
    lastShown.set(pending, shown);
    // The next answer covers by itself what this one had to be helped out with.
    if (shown.carried) {
      setView((view) => cover(view, shown.channelId, shown.page.messages.length));
    }
  }, [shown, lastShown, pending]);

  useEffect(() => {
    if (newest || !jump || fetched === undefined) return;
    if (jumpMisses(jump, fetched)) onSourceMissing();
    setView((view) => land(view, jump, fetched));
  }, [newest, jump, fetched, onSourceMissing]);

  /** Two calls from the same drawing move the view once. */
  const move = (step: (view: RoomView) => RoomView) =>
    setView((now) => (now === view ? step(now) : now));

  const inHistory = !newest && shown?.page.latest === false;
  const found = jump?.channelId === channelId && !jump?.exact ? jump : undefined;

  return {
    shown,
    /** How many messages the newest page is asked for; absent while an older one is. */
    limit,
    /** How many it would be asked for. */
    size: sizeOf(view, channelId ?? ''),
    /** The page can't be had for now: it is asked for again and again. */
    failed: failed && fetched === undefined,
    /** The channel is gone, or may not be seen. */
    unavailable: fetched === null,
    focus: found && { id: found.id, n: found.n },

    /** Does nothing while a page is on its way: whoever still wants more then asks again. */
    loadOlder() {
      if (shown && fetched?.done === false) move((view) => showOlder(view, shown));
    },

    /**
     * Lets go of all but the newest messages. A channel that is open for days would otherwise hold all
     * that is written there, and ask for it anew each time the connection or the person is back.
     */
    forgetOlder(most: number) {
      if (!shown?.page.latest || !newest) return;
      const { channelId } = shown;
      // Otherwise what is gone would be carried on in front of the next answer.
      lastShown.set(pending, { ...shown, page: newestOf(shown.page, most), carried: false });
      setView((view) => shorten(view, channelId, most));
      live.update(
        'messages.list',
        (page) => page && newestOf(page, most),
        (input) => input.channelId === channelId && input.since === undefined,
      );
    },

    loadNewer: inHistory
      ? () => {
          if (shown && fetched) move((view) => showNewer(view, shown));
        }
      : undefined,

    jump(channelId: string, id: string, at: number, exact = false) {
      // Whoever jumps as soon as the channel is drawn comes before what was shown last is kept.
      const onScreen = [lastShown.get(pending), shown].find(
        (page) => page?.channelId === channelId,
      );
      setView((view) => jumpTo(view, { channelId, id, at, exact }, onScreen));
    },

    jumpToPresent: inHistory ? () => setView((now) => endJump(now, jump)) : undefined,
  };
}
