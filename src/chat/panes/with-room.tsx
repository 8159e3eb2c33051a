/*
 * Opens a chat room and hands it to a render function, with the room's own lifecycle element drawn
 * beside the result.
 */
import type { ReactNode } from 'react';
import { type ChatRoom, type ChatRoomOptions, useChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { usePendingSends } from '#src/chat/sending/use-pending-sends.ts';

/**
 * Pending sends are filled in by the component, so callers can't pass them.
 */
type WithRoomProps = Omit<ChatRoomOptions, 'pending' | 'hidden'> & {
  hidden?: boolean;
  children: (room: ChatRoom) => ReactNode;
};

export function WithRoom({ children, hidden = false, ...options }: WithRoomProps) {
  const room = useChatRoom({ ...options, hidden, pending: usePendingSends() });
  return (
    <>
      {room.lifecycle}
      {children(room)}
    </>
  );
}
