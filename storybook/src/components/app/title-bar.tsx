/*
 * Draws the bar along the top edge of the window, by which the window can be dragged, with
 * navigation, the app's name, voice controls and settings. It keeps no state: each button reports
 * to its callback, and the look changes when new props arrive. The dragging region would swallow
 * clicks, so buttons inside it are exempted by a selector; a control that isn't a `button` element
 * would need the same.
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
import { IconButton } from '#storybook/src/components/app/icon-button.tsx';

type TitleBarProps = {
  /** Keeps room for the window buttons of macOS. */
  mac: boolean;
  /**
   * Disables the button while `false`. The bar doesn't look at the history itself.
   */
  canGoBack: boolean;
  canGoForward: boolean;
  /** Rooms with unread messages. */
  unread?: number;
  /**
   * With `null` or nothing given, the voice controls are left out altogether.
   */
  voice?: { channel: string; muted: boolean; deafened: boolean } | null;
  onBack: () => void;
  onForward: () => void;
  onToggleMute: () => void;
  onToggleDeafen: () => void;
  onSettings: () => void;
};

/**
 * The bar is fixed and takes no room in the page's flow, so what lies below has to leave its
 * height of `h-10` free. `unread` decides whether there is a dot, and its number is just read out:
 * 3 gives "3 unread", while 0 draws nothing, not even the digit.
 */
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
  return (
    <header
      className={`fixed inset-x-0 top-0 flex h-10 select-none items-center gap-1 border-b bg-background pr-2 [-webkit-app-region:drag] [&_button]:[-webkit-app-region:no-drag] ${mac ? 'pl-21' : 'pl-2'}`}
    >
      <IconButton label="Back" disabled={!canGoBack} onClick={onBack}>
        <ArrowLeft />
      </IconButton>
      <IconButton label="Forward" disabled={!canGoForward} onClick={onForward}>
        <ArrowRight />
      </IconButton>

      <div className="flex min-w-0 flex-1 items-center justify-center gap-2 px-2">
        <span className="truncate font-medium text-note text-muted-foreground">Plenora</span>
        {unread ? (
          <span
            role="img"
            aria-label={`${unread} unread`}
            className="size-1.5 shrink-0 rounded-full bg-primary"
          />
        ) : null}
      </div>

      {voice && (
        <VoicePill voice={voice} onToggleMute={onToggleMute} onToggleDeafen={onToggleDeafen} />
      )}
      <IconButton label="Settings" onClick={onSettings}>
        <Settings />
      </IconButton>
    </header>
  );
}

/**
 * `voice` can't be null here, because `TitleBar` draws the pill only when there is one.
 */
type VoicePillProps = Pick<TitleBarProps, 'onToggleMute' | 'onToggleDeafen'> & {
  voice: NonNullable<TitleBarProps['voice']>;
};

/**
 * Labels name what a press will do, icons show how things are now: with `muted` set, the label is
 * "Unmute" and the icon a crossed-out microphone.
 */
function VoicePill({ voice, onToggleMute, onToggleDeafen }: VoicePillProps) {
  // The two are shown independently. Being deafened doesn't make the microphone look muted unless
  // `muted` says so as well.
  const { channel, muted, deafened } = voice;
  return (
    <div
      title={`Voice connected: ${channel}`}
      className="flex min-w-0 max-w-56 items-center gap-1 rounded-full bg-muted py-0.5 pr-1 pl-2.5 transition-[translate,opacity] duration-200 motion-safe:starting:-translate-y-full starting:opacity-0"
    >
      <span className="size-1.5 shrink-0 rounded-full bg-online" />
      <span className="truncate px-1 text-note">{channel}</span>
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
