import type { RoomMessage } from '#src/chat/room/room-message.ts';

/** The same object each time, so that its row isn't drawn again. */
const bare = new WeakMap<RoomMessage, RoomMessage>();

function withoutThread(message: RoomMessage): RoomMessage {
  const known = bare.get(message) ?? { ...message, thread: null };
  bare.set(message, known);
  return known;
}

/**
 * What the chat of a project shows: threads stand in its panel, and the coordinator names those that it
 * started.
 */
export const inProjectChat = (messages: readonly RoomMessage[]): readonly RoomMessage[] =>
  messages.flatMap((message) => {
    if (message.kind !== 'spawned' || !message.thread) return [message];
    if (message.data.lead) return [];
    return [message.data.project ? withoutThread(message) : message];
  });
