import { useEffect, useEffectEvent } from 'react';
import type { MessageTarget } from '#src/workspace/side-panel.ts';

type JumpOnOpenProps = {
  room: { jump(channelId: string, messageId: string, at: number, exact: boolean): void };
  channelId: string;
  to: MessageTarget;
  onDone?: () => void;
};

/** Brings a message into view once its conversation is drawn. Give it a new key for each jump. */
export function JumpOnOpen({ room, channelId, to, onDone }: JumpOnOpenProps) {
  const { id, at, exact } = to;
  const jump = useEffectEvent(() => {
    room.jump(channelId, id, at, exact);
    onDone?.();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other message is a jump
  useEffect(() => jump(), [channelId, id, at, exact]);
  return null;
}
