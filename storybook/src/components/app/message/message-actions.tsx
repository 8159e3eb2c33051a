/** The buttons that float over a message while somebody is at it. */
import { MessagesSquare, Pencil, Reply, SmilePlus, Square } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { ReactionStrip } from '#storybook/src/components/app/emoji/reaction-strip.tsx';
import { ActionButton } from '#storybook/src/components/app/message/action-button.tsx';
import {
  type MessageMenuItem,
  MoreMenu,
} from '#storybook/src/components/app/message/message-menu.tsx';
import { Toolbar } from '#storybook/src/components/ui/toolbar.tsx';
import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';
import { useRecentEmoji } from '#storybook/src/hooks/use-recent-emoji.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

type MessageActionsProps = {
  continued: boolean;
  onReact?: ((emoji: string) => void) | undefined;
  onReply: () => void;
  onThread?: (() => void) | undefined;
  /** It has a thread already. */
  threaded?: boolean;
  onEdit?: (() => void) | undefined;
  onStop?: (() => void) | undefined;
  /** Asked once the buttons show. */
  more: () => readonly MessageMenuItem[];
};

/** Whoever only scrolls by needs no buttons. */
const HOVER_MS = 60;

/** In a narrower row the quick reactions would lie on the name of whoever wrote the message. */
const QUICK_PX = 480;

/**
 * They are made once somebody points at their row, or comes to it by Tab: a place to stop waits there
 * for the keyboard.
 */
export function MessageActions(props: MessageActionsProps) {
  const stop = useRef<HTMLButtonElement>(null);
  const toolbar = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLElement>(null);
  const [pointed, setPointed] = useState(false);
  const [focused, setFocused] = useState(false);
  const [open, setOpen] = useState(0);
  const shown = pointed || focused || open > 0;

  useEffect(() => {
    const element = (stop.current ?? toolbar.current)?.closest<HTMLElement>(
      '[data-slot=chat-message-row]',
    );
    if (!element) return;
    row.current = element;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const show = () => {
      timer = setTimeout(() => setPointed(true), HOVER_MS);
    };
    // The pointer may have been there before: while the message was edited, for one.
    if (element.matches(':hover') && matchMedia('(hover: hover)').matches) show();
    return joinReleases([
      on(element, 'pointerenter', ({ pointerType }) => {
        if (pointerType !== 'touch') show();
      }),
      on(element, 'pointerleave', () => {
        clearTimeout(timer);
        setPointed(false);
      }),
      () => clearTimeout(timer),
    ]);
  }, []);

  useEffect(() => {
    if (!focused) return;
    return on(document, 'focusin', () => {
      // The place to stop has handed it on by now.
      const now = document.activeElement;
      if (!leadsBack(now) && !toolbar.current?.contains(now)) setFocused(false);
    });
  }, [focused]);

  const entered = useRef(false);
  useLayoutEffect(() => {
    if (!entered.current) return;
    entered.current = false;
    toolbar.current?.querySelector('button')?.focus();
  });

  const stoppable = !!props.onStop;
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Stop" goes once there is nothing to stop
  useLayoutEffect(() => {
    const lost = focused && document.activeElement === document.body;
    if (!stoppable && lost) toolbar.current?.querySelector('button')?.focus();
  }, [stoppable]);

  if (!shown) {
    return (
      <button
        ref={stop}
        type="button"
        data-agent-hidden=""
        aria-label="Message actions"
        className="sr-only"
        onFocus={() => {
          entered.current = true;
          setFocused(true);
        }}
      />
    );
  }
  return (
    <Toolbar
      ref={toolbar}
      aria-label="Message actions"
      onFocus={() => setFocused(true)}
      onBlur={({ currentTarget, target, relatedTarget }) => {
        // Whoever turns to another window comes back to the same button.
        const stays = currentTarget.contains(document.activeElement);
        if (!relatedTarget && !stays && !leadsBack(target)) setFocused(false);
      }}
      className={cn(
        'absolute end-margin z-1 flex items-center gap-px rounded-lg bg-popover p-0.75 shadow-tools',
        props.continued ? '-top-6' : '-top-4.5',
        // What was answered stays readable.
        'group-has-data-[slot=reply-quote]/message:-top-7.5',
        // A menu that was used by mouse leaves the focus here, where nobody points any more.
        !pointed && !open && 'not-has-focus-visible:opacity-0',
      )}
    >
      <Buttons
        {...props}
        quick={!!row.current && row.current.clientWidth >= QUICK_PX}
        onOpen={(isOpen) => setOpen((count) => count + (isOpen ? 1 : -1))}
      />
    </Toolbar>
  );
}

/** What a menu or a dialog asks leads back to the button that it came from. */
const leadsBack = (element: Element | null) => !!element?.closest('[role=menu], [role$=dialog]');

type ButtonsProps = MessageActionsProps & {
  /** There is room for the reactions used most recently. */
  quick: boolean;
  /** A picker or a menu of theirs opens or closes: they stay meanwhile. */
  onOpen: (open: boolean) => void;
};

function Buttons({
  onReact,
  onReply,
  onThread,
  threaded,
  onEdit,
  onStop,
  more,
  quick,
  onOpen,
}: ButtonsProps) {
  const [picking, setPicking] = useState(false);
  const [menu, setMenu] = useState(false);
  const items = more();
  return (
    <>
      {onStop && <ActionButton icon={Square} label="Stop" onClick={onStop} />}
      {onReact && (
        <>
          {quick && <Quick onReact={onReact} />}
          <EmojiPopover
            open={picking}
            onOpenChange={(open) => {
              setPicking(open);
              onOpen(open);
            }}
            confirm="Reacts to this message as you"
            onPick={onReact}
            trigger={<ActionButton icon={SmilePlus} label="Add reaction" />}
          />
        </>
      )}
      <ActionButton icon={Reply} label="Reply" onClick={onReply} />
      {onEdit && <ActionButton icon={Pencil} label="Edit" onClick={onEdit} />}
      {!onEdit && onThread && (
        <ActionButton
          icon={MessagesSquare}
          label={threaded ? 'Open thread' : 'Create thread'}
          data-agent-confirm={threaded ? undefined : 'Starts a thread here as you'}
          onClick={onThread}
        />
      )}
      {items.length > 0 && (
        <MoreMenu
          items={items}
          open={menu}
          onOpenChange={(open) => {
            setMenu(open);
            onOpen(open);
          }}
        />
      )}
    </>
  );
}

function Quick({ onReact }: { onReact: (emoji: string) => void }) {
  const recent = useRecentEmoji(5);
  if (!useMediaQuery('(min-width: 640px)')) return null;
  return (
    <>
      <ReactionStrip emoji={recent} onReact={onReact} />
      <span aria-hidden="true" className="mx-0.75 h-4 w-px bg-border" />
    </>
  );
}
