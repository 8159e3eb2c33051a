/*
 * Puts at most one new column next to the open screen: the given aside if there is one, otherwise
 * the member list, provided it was passed in, is wanted in the prefs and the window is wide
 * enough. Both go through Column, which animates towards the width from usePanelWidth, and both
 * hold an Edge that changes this same width, so a drag returns here as the next width to draw.
 * AnimatePresence keeps a column that has left on screen until its exit has run.
 */
import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import { CursorPane } from '#src/workspace/frame/cursor-pane.tsx';
import { Edge } from '#src/workspace/frame/edge.tsx';
import { PANELS, type PanelId, usePanelWidth } from '#src/workspace/frame/panel-widths.ts';
import { usePanelResizing } from '#storybook/src/components/app/panel-resize-handle.tsx';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

type BesideProps = { aside: ReactNode; members: ReactNode; surface: string | undefined };

/** What stands beside the open screen: a panel, or else who is here. */
export function Beside({ aside, members, surface }: BesideProps) {
  const { isMobile } = useSidebar();
  const wanted = usePref(({ showMembers }) => showMembers);
  // Goes with the max-[1100px] classes below: up to 1100px the aside covers the screen and the
  // members are not rendered, so these numbers have to change together.
  const wide = useMediaQuery('(min-width: 1101px)');

  return (
    <AnimatePresence initial={false}>
      {aside ? (
        // The same in a window of any width: somebody may be writing there while that changes.
        <Column
          key="side"
          of="side"
          label="Side panel"
          rises={isMobile}
          className="max-[1100px]:absolute max-[1100px]:inset-0 max-[1100px]:w-full! max-[1100px]:max-w-none!"
        >
          <Edge
            of="side"
            side="left"
            label="Resize the side panel"
            className="max-[1100px]:hidden"
          />
          <CursorPane surface={surface} className={SHEET}>
            {aside}
          </CursorPane>
        </Column>
      ) : (
        members &&
        wanted &&
        wide && (
          <Column key="members" of="members" label="Members">
            <Edge
              of="members"
              side="left"
              label="Resize the member list"
              onCollapse={() => savePrefs({ showMembers: false })}
            />
            {members}
          </Column>
        )
      )}
    </AnimatePresence>
  );
}

const SHEET =
  'relative flex min-h-0 flex-1 flex-col overflow-hidden rounded-xl bg-background shadow-sheet';

type ColumnProps = {
  of: PanelId;
  label: string;
  /** It comes from below, over the open screen. */
  rises?: boolean;
  /**
   * Width and maxWidth are inline styles, so a class that is to replace them needs the trailing !
   * that the side panel uses.
   */
  className?: string;
  children: ReactNode;
};

/**
 * A rising column starts from here and ends here again.
 */
const BELOW = { opacity: 0, y: 12 };

/** Leaves the open screen its 680 px, where the window has them. */
function Column({ of, label, rises = false, className = '', children }: ColumnProps) {
  const width = usePanelWidth(of);
  const resizing = usePanelResizing();
  // A duration of 0 during a drag keeps the column at the pointer; with a transition it would
  // trail behind.
  const at = (next: number, transition: object) => ({
    width: next,
    transition: resizing ? { duration: 0 } : transition,
  });
  // The panel's own minimum wins over the room for the screen. With --navigation at 240px, a
  // window of 1200px leaves 1200 - 240 - 692 = 268, so a side panel of 420 is held at its minimum
  // of 320; at 1400px the limit is 468 and the 420 fit.
  return (
    <motion.aside
      aria-label={label}
      initial={rises ? BELOW : { width: 0 }}
      animate={{ ...at(width, glide), opacity: 1, y: 0 }}
      exit={rises ? { ...BELOW, transition: exit } : at(0, exit)}
      style={{ maxWidth: `max(${PANELS[of].min}px, 100vw - var(--navigation) - 692px)` }}
      className={`relative flex shrink-0 flex-col ${className}`}
    >
      {children}
    </motion.aside>
  );
}
