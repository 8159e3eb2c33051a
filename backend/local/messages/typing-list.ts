/*
 * Keeps, per channel, the moment until which each person counts as typing, and tells the hub when
 * somebody starts or stops. An entry that merely runs out fires nothing; it goes when in() next
 * reads the channel.
 */
import type { Hub } from '#backend/local/lines/hub.ts';

// A client that goes on typing says so every two seconds.
const TYPING_MS = 4_000;

/** Who is writing where. */
export function createTypingList(hub: Hub, now: () => number) {
  const channels = new Map<string, Map<string, number>>();

  function changed(channelId: string, personId: string) {
    hub.fire(`typing:channel:${channelId}`);
    hub.change('typing', `channel:${channelId}`, personId);
  }

  return {
    start(channelId: string, personId: string) {
      const typers = channels.get(channelId) ?? new Map<string, number>();
      channels.set(channelId, typers.set(personId, now() + TYPING_MS));
      changed(channelId, personId);
    },

    stop(channelId: string, personId: string) {
      // Nobody is told when the person wasn't in the list.
      if (channels.get(channelId)?.delete(personId)) changed(channelId, personId);
    },

    /** Until when, by person. */
    in(channelId: string): Map<string, number> {
      const typers = channels.get(channelId) ?? new Map<string, number>();
      // Deleting during the walk is fine: a Map's iterator allows it.
      for (const [id, until] of typers) if (until <= now()) typers.delete(id);
      return typers;
    },
  };
}

export type TypingList = ReturnType<typeof createTypingList>;
