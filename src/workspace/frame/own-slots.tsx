/*
 * Builds what the frame adds to the headers of its screens and hands it down through
 * HeaderSlotsContext. The leading slot is the bare sidebar trigger on mobile, WindowControls where
 * there is window chrome or the sidebar is closed, and otherwise empty. The trailing slot toggles
 * the showMembers pref, so it reaches the member list through the prefs and not through props. A
 * ref carries the press on the show button over to the render in which the sidebar is open.
 */
import { ArrowLeft, ArrowRight, Users } from 'lucide-react';
import { type ReactNode, use, useEffect, useMemo, useRef } from 'react';
import { savePrefs, usePref } from '#src/voice-prefs.ts';
import { HeaderSlotsContext } from '#src/workspace/frame/header-slots.ts';
import { WindowChromeContext } from '#storybook/src/components/app/frame/window-chrome.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { SidebarTrigger } from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';

/** The frame's own controls for the headers of its screens. */
export function OwnSlots({ open, children }: { open: boolean; children: ReactNode }) {
  const { isMobile } = useSidebar();
  const hasChrome = !!use(WindowChromeContext);
  // Only a press on the show button sets this, so a sidebar that opens by other means leaves the
  // focus where it is.
  const focusOnOpen = useRef(false);
  // Effects run after the commit, when the sidebar's buttons can be found in the document. The
  // flag is cleared first, so one press moves the focus once.
  useEffect(() => {
    if (!open || !focusOnOpen.current) return;
    focusOnOpen.current = false;
    document.querySelector<HTMLElement>('[data-slot="sidebar"] button')?.focus();
  }, [open]);
  // A new object would render each reader of the context again, so it is rebuilt only when one of
  // the three inputs changes.
  const slots = useMemo(
    () => ({
      leading: isMobile ? (
        <SidebarTrigger className="mx-1" />
      ) : hasChrome || !open ? (
        <WindowControls
          open={open}
          onShow={() => {
            // The button goes with the press, and the focus with it.
            focusOnOpen.current = true;
          }}
        />
      ) : null,
      // Styles hide it in a narrow window: what is hidden while that widens misses a change here.
      trailing: <MembersToggle />,
    }),
    [isMobile, hasChrome, open],
  );
  return <HeaderSlotsContext value={slots}>{children}</HeaderSlotsContext>;
}

function WindowControls({ open, onShow }: { open: boolean; onShow: () => void }) {
  // Chrome with traffic lights needs room at the start only while the sidebar is closed.
  const chrome = use(WindowChromeContext);
  // Alone, the button stands over the faces of the messages.
  const spacing = chrome ? (chrome.trafficLights && !open ? 'ps-18' : '') : 'mx-1';
  return (
    <div className={`flex items-center gap-0.5 ${spacing}`}>
      {!open && <SidebarTrigger label="Show the sidebar" onClick={onShow} />}
      {chrome && (
        <>
          <Button
            variant="ghost"
            size="icon-sm"
            label="Back"
            disabled={!chrome.canGoBack}
            onClick={chrome.onBack}
          >
            <ArrowLeft className="rtl:rotate-180" />
          </Button>
          <Button
            variant="ghost"
            size="icon-sm"
            label="Forward"
            disabled={!chrome.canGoForward}
            onClick={chrome.onForward}
          >
            <ArrowRight className="rtl:rotate-180" />
          </Button>
        </>
      )}
    </div>
  );
}

/**
 * Hidden up to 1100px, the range in which Beside shows no members and a press would change nothing
 * on screen.
 */
function MembersToggle() {
  const shown = usePref(({ showMembers }) => showMembers);
  return (
    <Button
      variant="ghost"
      size="icon"
      label="Members"
      aria-pressed={shown}
      onClick={() => savePrefs({ showMembers: !shown })}
      className="max-[1100px]:hidden"
    >
      <Users />
    </Button>
  );
}
