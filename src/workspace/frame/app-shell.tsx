import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { liesAboveHeaders } from '#src/workspace/frame/above-headers.ts';
import { Beside } from '#src/workspace/frame/beside.tsx';
import { usePlaceCovered } from '#src/workspace/frame/covered.ts';
import { CursorPane } from '#src/workspace/frame/cursor-pane.tsx';
import { Edge } from '#src/workspace/frame/edge.tsx';
import { OwnSlots } from '#src/workspace/frame/own-slots.tsx';
import { usePanelWidth } from '#src/workspace/frame/panel-widths.ts';
import { onPlaceOpened } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { usePanelResizing } from '#storybook/src/components/app/panel-resize-handle.tsx';
import { Sidebar } from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import {
  SidebarProvider,
  useSidebar,
} from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';

type AppShellProps = {
  /** All of the column on the left. */
  navigation: ReactNode;
  /** Above the open screen. */
  banners: ReactNode;
  /** The open screen. */
  children: ReactNode;
  /** A panel beside it, in place of the members. */
  aside?: ReactNode;
  members?: ReactNode;
  /** Where pointers are shared. */
  surfaces?: { main?: string | undefined; aside?: string | undefined };
};

export function AppShell({
  navigation,
  banners,
  children,
  aside,
  members,
  surfaces = {},
}: AppShellProps) {
  const [open, setOpen] = useState(true);
  const isTalking = usePlace(({ sid }) => sid === DMS);
  return (
    <SidebarProvider open={open} onOpenChange={setOpen}>
      <OwnSlots open={open}>
        <Columns open={open}>
          <Sidebar className="relative data-[state=collapsed]:-me-1">
            <CloseOnOpen />
            <nav aria-label="Places" className="contents">
              <NavigationEdge onCollapse={() => setOpen(false)} />
              {navigation}
            </nav>
          </Sidebar>
          <div
            data-conversations={isTalking ? '' : undefined}
            className="relative flex min-w-0 flex-1 gap-1"
          >
            <div
              data-beside={aside ? '' : undefined}
              className="flex min-w-0 flex-1 flex-col max-[1100px]:data-beside:invisible md:min-w-88"
            >
              <div ref={liesAboveHeaders} className="shrink-0 *:not-empty:pb-1">
                {banners}
              </div>
              <CursorPane
                surface={surfaces.main}
                className="relative flex min-h-0 flex-1 flex-col overflow-hidden rounded-xl bg-background shadow-sheet"
              >
                {children}
              </CursorPane>
            </div>
            <Beside aside={aside} members={members} surface={surfaces.aside} />
          </div>
        </Columns>
      </OwnSlots>
    </SidebarProvider>
  );
}

/** Only this is drawn again while an edge is dragged: the widths reach the columns by the styles. */
function Columns({ open, children }: { open: boolean; children: ReactNode }) {
  const width = usePanelWidth('navigation') + 2;
  const { isMobile } = useSidebar();
  // Where it lies over the others, it needn't leave them any room.
  const shown = isMobile ? `${width}px` : `min(${width}px, max(200px, 100vw - 880px))`;
  const style = {
    '--sidebar-width': shown,
    '--navigation': open ? shown : '0px',
  } as CSSProperties;
  const resizing = usePanelResizing();
  return (
    <div
      style={style}
      data-resizing={resizing || undefined}
      // A panel that rises from below may not have the window scroll. The edge of the sheets stays in view.
      className="-mt-px flex h-[calc(100%+1px)] min-w-0 gap-1 overflow-y-clip px-1 pt-px pb-1 data-resizing:[&_[data-slot^=sidebar]]:transition-none"
    >
      {children}
    </div>
  );
}

/** In a narrow window the navigation lies over what it leads to. Another server has its channels there. */
function CloseOnOpen() {
  const { setOpenMobile } = useSidebar();
  useEffect(
    () =>
      onPlaceOpened(({ channelId }) => {
        if (channelId !== undefined) setOpenMobile(false);
      }),
    [setOpenMobile],
  );
  // A call that can't begin says so in the navigation.
  const covered = usePlaceCovered();
  useEffect(() => {
    if (covered) setOpenMobile(false);
  }, [covered, setOpenMobile]);
  return null;
}

function NavigationEdge({ onCollapse }: { onCollapse: () => void }) {
  const { isMobile } = useSidebar();
  if (isMobile) return null;
  return <Edge of="navigation" side="right" label="Resize the sidebar" onCollapse={onCollapse} />;
}
