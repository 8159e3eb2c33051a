import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useIsMobile } from '#storybook/src/hooks/use-is-mobile.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

const COOKIE = 'sidebar_state';
const COOKIE_SECONDS = 7 * 24 * 60 * 60;

type SidebarState = {
  /** Whether the column shows. */
  readonly open: boolean;
  /** In a narrow window the sidebar is a dialog. */
  readonly isMobile: boolean;
  readonly openMobile: boolean;
  setOpenMobile(open: boolean): void;
  toggle(): void;
};

const SidebarContext = createContext<SidebarState | undefined>(undefined);

export function useSidebar() {
  const sidebar = useContext(SidebarContext);
  if (!sidebar) throw new Error('useSidebar needs a <SidebarProvider> around it.');
  return sidebar;
}

type SidebarProviderProps = {
  readonly open?: boolean;
  /** Without it, nothing folds the column: it has neither a key nor a memory. */
  readonly onOpenChange?: ((open: boolean) => void) | undefined;
  readonly children?: ReactNode;
};

export function SidebarProvider({ open = true, onOpenChange, children }: SidebarProviderProps) {
  const isMobile = useIsMobile();
  const [openMobile, setOpenMobile] = useState(false);
  // Else it would stand over everything once a window that was widened gets narrow again.
  useEffect(() => {
    if (!isMobile) setOpenMobile(false);
  }, [isMobile]);

  const state = useMemo(
    () => ({
      open,
      isMobile,
      openMobile,
      setOpenMobile,
      toggle() {
        if (isMobile) {
          setOpenMobile((shown) => !shown);
          return;
        }
        if (!onOpenChange) return;
        // biome-ignore lint/suspicious/noDocumentCookie: the cookie store answers only later
        document.cookie = `${COOKIE}=${!open}; path=/; max-age=${COOKIE_SECONDS}`;
        onOpenChange(!open);
      },
    }),
    [open, isMobile, openMobile, onOpenChange],
  );

  const { toggle } = state;
  const folds = onOpenChange !== undefined;
  useEffect(() => (folds ? shortcuts.register('mod+b', toggle) : undefined), [folds, toggle]);

  return <SidebarContext value={state}>{children}</SidebarContext>;
}
