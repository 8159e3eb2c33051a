/*
 * Shows the frame around the app, the title bar and the states of connecting and failing, with
 * fixed props and no state.
 */
import { AppError } from '#storybook/src/components/app/frame/app-error.tsx';
import { ConnectingState } from '#storybook/src/components/app/frame/connecting-state.tsx';
import { TitleBar } from '#storybook/src/components/app/frame/title-bar.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Fills every handler, so pressing has no effect.
 */
const nothing = () => {};

/**
 * `translate-0` makes the box the containing block for fixed children. `data-wide` lets the
 * section span the whole row.
 */
export const examples: Examples = {
  'Title bar': () => (
    // It is fixed to its window; here that is this box.
    <div data-wide="" className="relative h-10 translate-0 rounded-lg bg-sidebar">
      <TitleBar
        mac={false}
        canGoBack
        canGoForward={false}
        unread={3}
        voice={{ channel: 'Workbench', muted: true, deafened: false }}
        onBack={nothing}
        onForward={nothing}
        onToggleMute={nothing}
        onToggleDeafen={nothing}
        onSettings={nothing}
      />
    </div>
  ),
  // `*:h-40` gives each state a height of its own.
  Connecting: () => (
    <div className="grid grid-cols-1 gap-4 *:h-40">
      <ConnectingState message="Signing you in…" />
      <ConnectingState slow />
      <AppError onReload={nothing} />
    </div>
  ),
};
