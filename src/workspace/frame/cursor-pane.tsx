/*
 * Wraps its children in a div that usePresence watches through a ref, and draws the cursors of its
 * feed after them, or just the children while there is no feed.
 */
import type { ComponentProps } from 'react';
import { screenCursor } from '#src/bot-screen/pointer.ts';
import { PresenceCursors } from '#src/cursors/presence-cursors.tsx';
import { usePresence } from '#src/cursors/use-presence.ts';

type CursorPaneProps = ComponentProps<'div'> & {
  /** Whoever has the same one open sees each other's pointers. */
  surface: string | undefined;
};

/**
 * Callers pass no ref of their own: the spread comes after ref and would replace it.
 */
export function CursorPane({ surface, children, ...props }: CursorPaneProps) {
  const { ref, feed } = usePresence(surface, screenCursor);
  return (
    <div ref={ref} {...props}>
      {children}
      {feed && <PresenceCursors feed={feed} className="z-10" />}
    </div>
  );
}
