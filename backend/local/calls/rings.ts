/** Who is being called, and by whom. */
import type { CallLines } from '#backend/local/calls/call-lines.ts';
import type { Ring } from '#backend/local/calls/tables.ts';
import { mayNotWrite } from '#backend/local/people/acquaintance.ts';
import { tellConversation } from '#backend/local/people/conversations.ts';
import { authorName } from '#backend/local/people/people.ts';
import { hasBlocked } from '#backend/local/people/prefs.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import type { IncomingRing } from '#backend/records/voice.ts';
import { CALL_RING_MS } from '#common/limits.ts';

/** Gone with the last sound, it would read as declined to a caller who waits a moment longer. */
const KEPT_MS = 45_000;

export type Rings = ReturnType<typeof createRings>;

export function createRings(backend: Backend, lines: CallLines) {
  const { tables, hub, now, records } = backend;
  /** By conversation. Ended by a restart, a ring would read as declined. */
  const rings = new Map(tables.rings);

  const tell = (dmId: string, people: readonly string[]) =>
    hub.fire(`voice:dm:${dmId}`, ...people.map((id) => `dms:user:${id}`));

  function put(dmId: string, ring: Ring) {
    rings.set(dmId, ring);
    // Whoever has no room left on the disk can still be called.
    records.onceSaved(() => void tables.rings.set(dmId, ring));
  }

  function end(dmId: string) {
    const ring = rings.get(dmId);
    if (!ring) return;
    rings.delete(dmId);
    records.onceSaved(() => void tables.rings.delete(dmId));
    tell(dmId, ring.waiting);
  }

  /** Somebody has answered or declined, which silences all their devices. */
  function settle(dmId: string, personId: string, isAnswer: boolean) {
    const ring = rings.get(dmId);
    if (!ring?.waiting.includes(personId)) return;
    const waiting = ring.waiting.filter((id) => id !== personId);
    // To somebody who calls as well, and came first, its end would read as declined.
    if (!waiting.length && !(isAnswer && ring.isMutual)) return end(dmId);
    put(dmId, { ...ring, waiting });
    tell(dmId, [personId]);
  }

  const dmOf = (room: string) => (room.startsWith('dm:') ? room.slice(3) : '');
  lines.entered.listen(({ room, personId }) => settle(dmOf(room), personId, true));
  lines.left.listen(({ room, personId }) => {
    if (rings.get(dmOf(room))?.by === personId) end(dmOf(room));
  });

  return {
    /** Who rings there, for those in the conversation. */
    in: (dmId: string): { by: string } | undefined => {
      const ring = rings.get(dmId);
      return ring && { by: ring.by };
    },

    of: (personId: string): IncomingRing[] =>
      [...rings].flatMap(([dmId, { by, at, waiting }]) =>
        waiting.includes(personId) && tables.conversations.get(dmId)?.people.includes(personId)
          ? { dmId, at, from: { id: by, name: authorName(tables, by) } }
          : [],
      ),

    begin({ me }: Call, dmId: string) {
      const conversation = tables.conversations.get(dmId);
      if (!conversation?.people.includes(me._id)) throw notFound('conversation');
      const others = conversation.people.filter((id) => id !== me._id);
      const willing = others.filter((id) => !hasBlocked(tables, id, me._id));
      if (others.length && !willing.length) throw mayNotWrite();

      const held = rings.get(dmId);
      if (held?.waiting.includes(me._id)) return put(dmId, { ...held, isMutual: true });
      end(dmId);
      const there = new Set(lines.inRoom(`dm:${dmId}`).map(({ person_id }) => person_id));
      const waiting = willing.filter((id) => !there.has(id));
      if (!waiting.length) return;
      // A conversation without a word in it shows to whoever is called in it.
      if (waiting.includes(conversation.unseen_by ?? '')) {
        tables.conversations.patch(dmId, { unseen_by: undefined });
        tellConversation(backend, conversation.people);
      }
      put(dmId, { by: me._id, at: now(), waiting });
      tell(dmId, waiting);
    },

    /** Turns down a call, or takes back one's own. */
    decline(personId: string, dmId: string) {
      if (rings.get(dmId)?.by === personId) end(dmId);
      else settle(dmId, personId, false);
    },

    /** Ends what has rung long enough, or rings for people who aren't there any more. */
    look() {
      for (const [dmId, ring] of [...rings]) {
        const { by, at, waiting } = ring;
        const people = tables.conversations.get(dmId)?.people ?? [];
        if (at + KEPT_MS <= now() || !people.includes(by)) {
          end(dmId);
        } else if (at + CALL_RING_MS <= now() && waiting.length) {
          put(dmId, { ...ring, waiting: [] });
          tell(dmId, waiting);
        }
      }
    },
  };
}
