import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import type { PaneActions } from '#src/chat/view/actions.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const FLASH_MS = 1_600;

type JumpOptions = {
  lines: readonly ChatLine[];
  /** The message that the room wishes to show. */
  focus: ChatRoom['focus'];
  openMessage: PaneActions['openMessage'];
};

/** Leads to messages, and marks the one that somebody was led to for a moment. */
export function useJump({ lines, focus, openMessage }: JumpOptions) {
  const [target, setTarget] = useState<{ id: string; n: number }>();
  const [flash, setFlash] = useState<string>();

  const jump = (id: string, at?: number) => {
    if (lines.some((line) => line.id === id)) {
      setTarget((last) => ({ id, n: (last?.n ?? 0) + 1 }));
      setFlash(id);
    } else if (at !== undefined) openMessage(id, at);
    else toast('That message is further up. Scroll up to load it.');
  };

  useEffect(() => {
    if (flash === undefined || target === undefined) return;
    const timer = setTimeout(() => setFlash(undefined), FLASH_MS);
    return () => clearTimeout(timer);
  }, [flash, target]);
  useFocus(focus, lines, jump);

  return { jump, target, flash };
}

/** Each wish of the room to show a message is followed once, as soon as the message is there. */
function useFocus(
  focus: ChatRoom['focus'],
  lines: readonly ChatLine[],
  jump: (id: string) => void,
) {
  const followed = useRef<number>(undefined);
  const { id, n } = focus ?? {};
  const isThere = id !== undefined && lines.some((line) => line.id === id);
  const show = useEffectEvent(jump);
  useEffect(() => {
    if (!isThere || id === undefined || followed.current === n) return;
    const frame = requestAnimationFrame(() => {
      followed.current = n;
      show(id);
    });
    return () => cancelAnimationFrame(frame);
  }, [isThere, id, n]);
}
