/*
 * Sorts a batch of changed records by channel and merges messages and typers into the stored
 * answers that hold them. A change of another table leads to a delayed reread of what is unread,
 * which callers can also ask for directly through the same pending timer.
 */
import type { MessageRecord } from '#backend/records/message.ts';
import type { Typer } from '#backend/records/typer.ts';
import type { Clock } from '#realtime/clock.ts';
import type { QueryStore } from '#realtime/query-store.ts';
import { channelOf, type SyncChange } from '#realtime/sync-protocol.ts';
import { type Changed, mergePage, mergeTypers } from '#src/sync/chat-sync-merge.ts';

/** What changes in a burst is asked for once. */
const UNREAD_MS = 1500;

/** Lays the records that arrive over the answers that hold them. */
export function createChangeIntake(live: QueryStore, clock: Clock) {
  // Set while a timer runs. Later calls don't push it back: calls at 0 and 1400 ms are both
  // answered at 1500.
  let unreadDue = false;
  let dmsToo = false;

  function rereadUnread(dms: boolean) {
    // Noted before the early return, so that a change of "dms" in the middle of a wait still
    // counts.
    dmsToo ||= dms;
    if (unreadDue) return;
    unreadDue = true;
    clock.after(UNREAD_MS, () => {
      unreadDue = false;
      live.refetch('unread.list');
      live.refetch('unread.notices');
      if (dmsToo) live.refetch('dms.list');
      dmsToo = false;
    });
  }

  return {
    rereadUnread,

    /** Gives whether it was told who is typing. */
    apply(changes: SyncChange[]): boolean {
      const messages = new Map<string, Changed<MessageRecord>[]>();
      const typing = new Map<string, Changed<Typer>[]>();
      const outdated = new Set<string>();

      for (const change of changes) {
        const channel = channelOf(change.group);
        if (change.table === 'messages') {
          if (channel === undefined) continue;
          add(messages, channel, change);
          // These also change messages that aren't sent with them.
          const kind = change.doc?.kind;
          // The merge below can't mend those other messages, so the channel's pages are read again
          // as well.
          if (kind === 'pinned' || kind === 'moderated') outdated.add(channel);
        } else if (change.table === 'typing') {
          if (channel !== undefined) add(typing, channel, change);
        } else rereadUnread(change.table === 'dms');
      }

      // Without `since` a page counts as the newest and may grow at its end.
      live.update(
        'messages.list',
        (page, { channelId, since }) =>
          page && mergePage(page, messages.get(channelId) ?? [], since === undefined),
        ({ channelId }) => messages.has(channelId),
      );
      live.refetch('messages.list', ({ channelId }) => outdated.has(channelId));
      live.update(
        'messages.typers',
        (typers, { channelId }) => mergeTypers(typers, typing.get(channelId) ?? []),
        ({ channelId }) => typing.has(channelId),
      );
      return typing.size > 0;
    },
  };
}

function add<Item>(groups: Map<string, Item[]>, name: string, item: Item) {
  const group = groups.get(name);
  if (group) group.push(item);
  else groups.set(name, [item]);
}
