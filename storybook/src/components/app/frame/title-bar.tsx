/*
 * Draws the bar at the top of the window: back and forward, the app's name with an unread dot, the
 * voice controls while connected, and settings. It holds no state; the props decide what is shown
 * or disabled, and each press goes out through a callback. The bar doubles as the handle for
 * dragging the window, so buttons inside it are exempted from dragging, or their clicks would be
 * taken as drags.
 */
import {
  ArrowLeft,
  ArrowRight,
  HeadphoneOff,
  Headphones,
  Mic,
  MicOff,
  Settings,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type TitleBarProps = {
  /** Keeps room for the window buttons of macOS. */
  mac: boolean;
  /**
   * False disables the Back button but leaves it in place, so the bar doesn't shift.
   */
  canGoBack: boolean;
  canGoForward: boolean;
  /** Rooms with unread messages. */
  unread?: number;
  /**
   * Null or absent hides the pill.
   */
  voice?: { channel: string; muted: boolean; deafened: boolean } | null;
  onBack: () => void;
  onForward: () => void;
  onToggleMute: () => void;
  onToggleDeafen: () => void;
  /** Absent while there are none to open. */
  onSettings: (() => void) | undefined;
};

export function TitleBar({
  mac,
  canGoBack,
  canGoForward,
  unread,
  voice,
  onBack,
  onForward,
  onToggleMute,
  onToggleDeafen,
  onSettings,
}: TitleBarProps) {
  // The unread count is heard, not seen: 3 and 30 draw the same dot, and 0 draws none. Without
  // onSettings, an empty span of the button's size holds its place, which keeps the middle from
  // shifting when settings arrive.
  return (
    <header
      className={cn(
        'absolute inset-x-0 top-0 flex h-10 select-none items-center gap-0.5 pr-2 [-webkit-app-region:drag] [&_button]:[-webkit-app-region:no-drag]',
        mac ? 'pl-21' : 'pl-2',
      )}
    >
      <IconButton label="Back" disabled={!canGoBack} onClick={onBack}>
        <ArrowLeft className="rtl:rotate-180" />
      </IconButton>
      <IconButton label="Forward" disabled={!canGoForward} onClick={onForward}>
        <ArrowRight className="rtl:rotate-180" />
      </IconButton>

      <div className="flex min-w-0 flex-1 items-center justify-center gap-2 px-2">
        <span className="truncate font-medium text-note text-muted-foreground">Plenora</span>
        {unread ? (
          <span
            role="img"
            aria-label={`${unread} unread`}
            className="size-1.75 shrink-0 rounded-full bg-primary"
          />
        ) : null}
      </div>

      {voice && (
        <VoicePill voice={voice} onToggleMute={onToggleMute} onToggleDeafen={onToggleDeafen} />
      )}
      {onSettings ? (
        <IconButton label="Settings" onClick={onSettings}>
          <Settings />
        </IconButton>
      ) : (
        <span className="size-7" />
      )}
    </header>
  );
}

type VoicePillProps = Pick<TitleBarProps, 'onToggleMute' | 'onToggleDeafen'> & {
  voice: NonNullable<TitleBarProps['voice']>;
};

/**
 * Muted and deafened are shown independently: deafening alone leaves the microphone icon as it
 * was. The labels name what a press will do, the icons how things stand now, so a muted microphone
 * shows MicOff with the label "Unmute".
 */
function VoicePill({ voice, onToggleMute, onToggleDeafen }: VoicePillProps) {
  const { channel, muted, deafened } = voice;
  return (
    <div
      title={`Voice connected: ${channel}`}
      className="me-1 flex h-7 min-w-0 max-w-55 items-center gap-1 rounded-full bg-well ps-2.75 pe-1.25 text-note transition-[translate,opacity] duration-move starting:opacity-0 motion-safe:starting:-translate-y-full"
    >
      <span className="size-1.75 shrink-0 rounded-full bg-online" />
      <span dir="auto" className="truncate px-0.75 font-medium">
        {channel}
      </span>
      <IconButton small off={muted} label={muted ? 'Unmute' : 'Mute'} onClick={onToggleMute}>
        {muted ? <MicOff /> : <Mic />}
      </IconButton>
      <IconButton
        small
        off={deafened}
        label={deafened ? 'Undeafen' : 'Deafen'}
        onClick={onToggleDeafen}
      >
        {deafened ? <HeadphoneOff /> : <Headphones />}
      </IconButton>
    </div>
  );
}

type IconButtonProps = {
  label: string;
  /**
   * Called without the click event, so that handlers can't come to depend on it.
   */
  onClick: () => void;
  disabled?: boolean;
  small?: boolean;
  /** What the button stands for is switched off. */
  off?: boolean;
  children: ReactNode;
};

/**
 * The label goes to Button, as the icon inside has no text. Small is the size for the voice pill,
 * and off colours the icon as a warning.
 */
const IconButton = ({ label, onClick, disabled, small, off, children }: IconButtonProps) => (
  <Button
    variant="ghost"
    size={small ? 'icon-xs' : 'icon-sm'}
    label={label}
    disabled={disabled}
    onClick={() => onClick()}
    className={cn(
      small && 'size-5.5 rounded-full text-foreground [&_.lucide]:size-3.5',
      off && 'text-destructive hover:text-destructive',
    )}
  >
    {children}
  </Button>
);
