import type { MessageRow } from '#backend/local/storage/rows.ts';
import { createSignal } from '#common/signal.ts';

/**
 * What features hear of, within the turn in which it happens: what they write then is saved with it,
 * or taken back with it. What is to wait until it is saved goes through `records.onceSaved`.
 */
export const createEvents = () => ({
  /** A message stands in its place, whoever or whatever wrote it. */
  posted: createSignal<MessageRow>(),
  /** A bot's reply has ended, in whatever way. */
  replied: createSignal<MessageRow>(),
  /** Somebody has made or changed a ticket of that project. */
  ticketed: createSignal<{ id: string; group_id: string; by: string }>(),
  /** Somebody may see or do more or less in a server than before. */
  rights: createSignal(),
  /** Somebody isn't a member any more. */
  left: createSignal<{ serverId: string; personId: string }>(),
  /** An account, server, channel, thread, conversation or bot is gone for good, by its id. */
  removed: createSignal<string>(),
});

export type Events = ReturnType<typeof createEvents>;
