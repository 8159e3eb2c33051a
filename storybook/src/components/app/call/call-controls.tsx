/*
 * Draws the row of round buttons below a call: microphone, hearing, camera and screen share where
 * given, and leaving. The caller owns the state. CallControls turns the `on` of each switch into
 * an icon, a label, a pressed state, a tone and a confirmation text, and Control lets `busy` or
 * `locked` override the label and disable the button. No press is remembered here, so a button
 * looks different only once the caller passes new state.
 */
import {
  HeadphoneOff,
  Headphones,
  type LucideIcon,
  Mic,
  MicOff,
  MonitorUp,
  PhoneOff,
  Video,
  VideoOff,
} from 'lucide-react';
import { VOICE_ASKS } from '#storybook/src/components/app/call/voice-asks.ts';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { Toolbar } from '#storybook/src/components/ui/toolbar.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#storybook/src/components/ui/tooltip.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { ToolbarButton } from '#weftkit/bindings/toolbar.tsx';

export type CallControlState = {
  /**
   * Reads in opposite ways for the two sound switches: `mic.on` means that sound goes out, while
   * `deafen.on` means that hearing is off. So a muted microphone (`on` false) and a deafened
   * person (`on` true) both show as pressed with the tone 'off'.
   */
  readonly on: boolean;
  readonly onToggle: () => void;
  /** Why it can't be used now. */
  readonly locked?: string | undefined;
  /** What is under way. */
  readonly busy?: string | undefined;
};

type CallControlsProps = {
  readonly mic: CallControlState;
  readonly deafen: CallControlState;
  /**
   * Without a state the button is left out altogether; to show one that can't be used, pass a
   * state with `locked`.
   */
  readonly camera?: CallControlState | undefined;
  readonly share?: CallControlState | undefined;
  readonly onLeave: () => void;
};

/** What stands below every call. */
export const CallControls = ({ mic, deafen, camera, share, onLeave }: CallControlsProps) => (
  <Toolbar
    aria-label="Call controls"
    className="flex shrink-0 items-center justify-center gap-2.5 px-3 pt-4 pb-6"
  >
    <Control
      state={mic}
      icon={mic.on ? Mic : MicOff}
      label={mic.on ? 'Mute' : 'Unmute'}
      pressed={!mic.on}
      tone={mic.on ? undefined : 'off'}
      asks={VOICE_ASKS.mic[mic.on ? 'off' : 'on']}
    />
    <Control
      state={deafen}
      icon={deafen.on ? HeadphoneOff : Headphones}
      label={deafen.on ? 'Undeafen' : 'Deafen'}
      pressed={deafen.on}
      tone={deafen.on ? 'off' : undefined}
      asks={VOICE_ASKS.hearing[deafen.on ? 'on' : 'off']}
    />
    {camera && (
      <Control
        state={camera}
        icon={camera.on ? Video : VideoOff}
        label={camera.on ? 'Turn off camera' : 'Turn on camera'}
        pressed={camera.on}
        tone={camera.on ? 'live' : undefined}
        asks={VOICE_ASKS.camera[camera.on ? 'off' : 'on']}
      />
    )}
    {share && (
      <Control
        state={share}
        icon={MonitorUp}
        label={share.on ? 'Stop sharing' : 'Share your screen'}
        pressed={share.on}
        tone={share.on ? 'live' : undefined}
        asks={VOICE_ASKS.share[share.on ? 'off' : 'on']}
      />
    )}
    <WithTip tip="Leave call">
      <ToolbarButton
        aria-label="Leave call"
        data-agent-confirm="Leaves the call"
        onClick={() => onLeave()}
        className={cn(
          ROUND,
          'ms-2.5 w-14 scheme-light bg-destructive text-destructive-foreground hover:bg-destructive-hover active:bg-destructive-pressed',
        )}
      >
        <PhoneOff className="size-4.75" />
      </ToolbarButton>
    </WithTip>
  </Toolbar>
);

/**
 * Sets the height but no width: Control adds `w-11` for a circle, and the leave button adds `w-14`
 * for a wider pill.
 */
const ROUND = 'grid h-11 shrink-0 place-items-center rounded-full transition-colors';

type ControlProps = {
  state: CallControlState;
  icon: LucideIcon;
  label: string;
  pressed: boolean;
  /** Sends a picture, or is switched off. */
  tone: 'live' | 'off' | undefined;
  /**
   * Describes what the press will bring about, not how things are: with the microphone on it is
   * the `off` text. Deafening is looked up under `hearing`, so there `deafen.on` leads to the `on`
   * text.
   */
  asks: string;
};

function Control({ state, icon: Icon, label, pressed, tone, asks }: ControlProps) {
  const { busy, locked, onToggle } = state;
  // What is under way wins over why it is locked, and both win over the label. Only undefined
  // falls through, so a state that is neither must leave them undefined: an empty string would
  // still disable the button, and would leave it without a name.
  const tip = busy ?? locked ?? label;
  return (
    <WithTip tip={tip}>
      <ToolbarButton
        aria-label={tip}
        aria-pressed={pressed}
        aria-busy={busy !== undefined || undefined}
        data-agent-confirm={asks}
        disabled={busy !== undefined || locked !== undefined}
        onClick={() => onToggle()}
        className={cn(
          ROUND,
          'w-11',
          tone === 'live'
            ? 'bg-foreground text-background hover:bg-foreground/90'
            : 'bg-accent-strong text-foreground hover:bg-secondary active:bg-secondary-hover',
          busy === undefined && locked !== undefined && 'opacity-50',
        )}
      >
        {busy === undefined ? (
          <Icon className={cn('size-4.75', tone === 'off' && 'text-destructive')} />
        ) : (
          <QuietSpinner className="size-4.75" />
        )}
      </ToolbarButton>
    </WithTip>
  );
}

/**
 * The child itself becomes the trigger, with no wrapper around it, so it has to be one element and
 * not text.
 */
const WithTip = ({ tip, children }: { tip: string; children: React.ReactElement }) => (
  <Tooltip>
    <TooltipTrigger render={children} />
    <TooltipContent>{tip}</TooltipContent>
  </Tooltip>
);
