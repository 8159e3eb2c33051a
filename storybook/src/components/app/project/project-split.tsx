/*
 * Puts the chat and the work panel side by side with a handle between them, and tells the caller
 * the chat's new share when a person moves it. The starting layout and the controller are made
 * once per mount, while the share prop stays the value that later moves are compared with. Both
 * sides stay in the tree even when only one is shown, so switching between them keeps what was
 * begun there.
 */
import { PanelRight } from 'lucide-react';
import { Activity, type ReactNode, useState } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  ResizableHandle,
  ResizablePanel,
  ResizablePanelGroup,
} from '#storybook/src/components/ui/resizable.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { createResizableController } from '#weftkit/bindings/resizable.tsx';

/** What the chat has of the width, in percent. */
export const PROJECT_SPLIT_DEFAULT = 48;

type ProjectSplitProps = {
  readonly chat: ReactNode;
  readonly work: ReactNode;
  /** Where there is no room for both, one of them. */
  readonly shown: 'both' | 'chat' | 'work';
  readonly share?: number | undefined;
  readonly onShare?: ((share: number) => void) | undefined;
};

const SHEET = 'flex h-full min-h-0 flex-col rounded-xl bg-background shadow-sheet';

/**
 * Turns the chat's share into the layout of both panels, chat first, as they are rendered: 48
 * becomes [48, 52].
 */
const around = (share: number) => [share, 100 - share];

/** The chat of a project and the panel beside it: two papers, and the gap between them moves. */
export function ProjectSplit({
  chat,
  work,
  shown,
  share = PROJECT_SPLIT_DEFAULT,
  onShare,
}: ProjectSplitProps) {
  // The function itself is passed, so React calls it on the first render only and the group keeps
  // one controller.
  const [group] = useState(createResizableController);
  const [start] = useState(() => around(share));
  const side = (which: 'chat' | 'work', content: ReactNode) => {
    // With 'both' neither side is hidden; with 'chat' only the work side is, and the chat grows
    // into its place.
    const hidden = shown !== 'both' && shown !== which;
    return (
      <ResizablePanel
        minSize={which === 'chat' ? '300px' : '360px'}
        className={cn('overflow-visible', hidden && 'hidden', shown === which && 'grow!')}
      >
        {/* What is begun in it stays, and costs nothing meanwhile. */}
        <Activity mode={hidden ? 'hidden' : 'visible'}>
          <div className={SHEET}>{content}</div>
        </Activity>
      </ResizablePanel>
    );
  };
  return (
    <ResizablePanelGroup
      controller={group}
      defaultLayout={start}
      onLayoutCommit={([next = share], { reason }) => {
        // Layouts set from code are not reported from here, nor are moves of a tenth of a percent
        // or less. An empty layout falls back to share, which makes the difference 0 and ends here
        // too.
        if (reason === 'imperative' || Math.abs(next - share) <= 0.1) return;
        // Rounds to one decimal, so 51.26 is reported as 51.3.
        onShare?.(Math.round(next * 10) / 10);
      }}
      className="min-h-0 flex-1 bg-sidebar"
    >
      {side('chat', chat)}
      <ResizableHandle
        aria-label="Resize the chat and the project"
        onDoubleClick={() => {
          group.setLayout(around(PROJECT_SPLIT_DEFAULT));
          // Reported directly, since the commit handler above skips imperative changes.
          onShare?.(PROJECT_SPLIT_DEFAULT);
        }}
        className={cn(
          'rounded-full bg-transparent data-[orientation=horizontal]:w-1',
          shown !== 'both' && 'hidden',
        )}
      />
      {side('work', work)}
    </ResizablePanelGroup>
  );
}

type ProjectPanelButtonProps = {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** How many things there wait for the person. */
  readonly waiting?: number;
};

export function ProjectPanelButton({ open, onOpenChange, waiting = 0 }: ProjectPanelButtonProps) {
  // Names what a press will do, so it changes with open. With 3 waiting and the panel closed, the
  // spoken label is "Show project panel, 3 waiting for you", while the tooltip stays without the
  // number.
  const label = open ? 'Hide project panel' : 'Show project panel';
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={waiting ? `${label}, ${waiting} waiting for you` : label}
      title={label}
      aria-pressed={open}
      onClick={() => onOpenChange(!open)}
    >
      <PanelRight />
      {waiting > 0 && (
        <UnreadDot label={null} className="absolute end-1 top-1 size-1.5 ring-2 ring-background" />
      )}
    </Button>
  );
}
