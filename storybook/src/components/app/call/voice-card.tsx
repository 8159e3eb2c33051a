/** What stands above the user bar while the person is in a call, joins one, or couldn't. */
import { PhoneOff, TriangleAlert, X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useState } from 'react';
import {
  type ConnectionStats,
  VoiceConnection,
} from '#storybook/src/components/app/call/voice-connection.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Popover } from '#storybook/src/components/ui/popover.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

/** The card itself, and what is switched in the user bar. */
const BESIDE = '[data-voice-card], [data-slot=sidebar-footer] [aria-pressed]';

/** Whoever mutes themselves goes on reading how their connection is. */
function keepOpenBeside(_open: boolean, { reason, event, cancel }: ChangeDetails) {
  // Only a press outside and a loss of focus can be held back. Opening, and closing for another
  // reason, go through untouched.
  if (reason !== 'outside-press' && reason !== 'focus-out') return;
  // `closest` climbs from the target, so a press on the icon inside a button counts as one on the
  // button. Without an event, or with a target that is no element, the popover closes as usual.
  if (event?.target instanceof Element && event.target.closest(BESIDE)) cancel();
}

/**
 * Shared by both cards, so that a call and a problem with one look alike in the same place.
 */
const CARD =
  'm-1 min-w-0 rounded-lg bg-slip py-1.5 ps-3 pe-2 text-note shadow-slip [--ground:var(--slip)]';

type VoiceCardProps = {
  readonly state: 'connecting' | 'connected' | 'reconnecting';
  /**
   * Read only while `state` is 'connected'. Undefined is fine then, too: the details say that they
   * are still measuring.
   */
  readonly stats: ConnectionStats | undefined;
  /** Where the call is. */
  readonly place: string;
  readonly note?: ReactNode;
  readonly onLeave: () => void;
  /** Shows the call, once there is something to show. */
  readonly onOpen?: (() => void) | undefined;
  /** The buttons. */
  readonly children?: ReactNode;
};

/**
 * The popover's root wraps the whole card, while its trigger and content come from
 * VoiceConnection. That is how `keepOpenBeside` gets to decide about closing. In the other two
 * states a status line takes the place of VoiceConnection, so the details can't be opened.
 */
export function VoiceCard({
  state,
  stats,
  place,
  note,
  onLeave,
  onOpen,
  children,
}: VoiceCardProps) {
  // Kept as state and not as a ref, because the popover needs a render with the element to stand
  // at it. It is null until then, never undefined, and VoiceConnection relies on that to tell that
  // a popover already surrounds it.
  const [card, setCard] = useState<HTMLElement | null>(null);

  // Makes the whole card a target for the pointer. Buttons and links are left out because they act
  // by themselves: without that, "Disconnect" would leave the call and open it as well.
  function open({ target }: MouseEvent) {
    // Presses in what opens from the card come by here, too.
    const isElse = target instanceof Element && target.closest('button, a, [role=dialog]');
    if (!isElse) onOpen?.();
  }

  return (
    <Popover onOpenChange={keepOpenBeside}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the place in it is a button, too */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the place in it is a button, too */}
      <div
        ref={setCard}
        data-voice-card=""
        onClick={open}
        className={`${CARD} ${onOpen ? 'cursor-pointer' : ''}`}
      >
        <div className="flex items-center gap-2">
          <div className="flex min-w-0 flex-1">
            {state === 'connected' ? (
              <VoiceConnection stats={stats} card={card} />
            ) : (
              <span
                role="status"
                className={`flex h-7 min-w-0 items-center gap-2 font-medium ${state === 'reconnecting' ? 'text-warning' : 'text-muted-foreground'}`}
              >
                <QuietSpinner />
                {state === 'reconnecting' ? 'Reconnecting…' : 'Connecting…'}
              </span>
            )}
          </div>
          <Button
            variant="ghost"
            size="icon-sm"
            label="Disconnect"
            data-agent-confirm="Leaves the call"
            onClick={() => onLeave()}
            className="hover:text-destructive"
          >
            <PhoneOff />
          </Button>
        </div>
        <Place place={place} onOpen={onOpen} />
        {state === 'reconnecting' && (
          <p className="mt-1 text-pretty text-caption text-muted-foreground">
            Your connection dropped. You'll be back in the call when it returns.
          </p>
        )}
        {note}
        {children && (
          <div className="mt-2 me-1 mb-0.5 grid auto-cols-fr grid-flow-col gap-1.5">{children}</div>
        )}
      </div>
    </Popover>
  );
}

/**
 * Also used by VoiceProblemCard, where the place is plain text.
 */
const PLACE = 'block max-w-full truncate text-start text-caption text-muted-foreground';

/**
 * A real button wherever the call can be opened, which gives the keyboard what a click on the card
 * gives the pointer. It calls `onOpen` itself, and the card's own handler skips it as a button, so
 * one press opens once.
 */
const Place = ({ place, onOpen }: Pick<VoiceCardProps, 'place' | 'onOpen'>) =>
  onOpen ? (
    <button
      type="button"
      dir="auto"
      title={`Open call: ${place}`}
      onClick={() => onOpen()}
      className={`${PLACE} -outline-offset-1 rounded-xs hover:text-foreground`}
    >
      {place}
    </button>
  ) : (
    <span dir="auto" title={place} className={PLACE}>
      {place}
    </span>
  );

type VoiceProblemCardProps = {
  readonly title: string;
  readonly description?: string | undefined;
  readonly place: string;
  /**
   * May be undefined but not left out, so every caller has to state whether there is something to
   * do about the problem.
   */
  readonly action:
    | {
        readonly label: string;
        /** What the person is asked before a bot presses it. */
        readonly confirm?: string | undefined;
        /**
         * Its result is dropped. If it returns a promise, nothing here waits for it or handles its
         * failure, so the action has to do that itself.
         */
        readonly onClick: () => unknown;
      }
    | undefined;
  readonly onDismiss: () => void;
};

/**
 * Unlike VoiceCard, it has no popover and doesn't react to a click on the card. As an alert it is
 * announced by screen readers when it appears, and it stays until the caller stops rendering it,
 * after `onDismiss` for instance.
 */
export const VoiceProblemCard = ({
  title,
  description,
  place,
  action,
  onDismiss,
}: VoiceProblemCardProps) => (
  <div role="alert" className={CARD}>
    <div className="flex items-start gap-2">
      <span className="flex min-w-0 flex-1 gap-2 py-1.25 font-medium text-destructive">
        <TriangleAlert className="mt-px" />
        <span className="wrap-anywhere min-w-0">{title}</span>
      </span>
      <Button variant="ghost" size="icon-sm" label="Dismiss" onClick={() => onDismiss()}>
        <X />
      </Button>
    </div>
    <span dir="auto" title={place} className={PLACE}>
      {place}
    </span>
    {description && <p className="wrap-anywhere mt-1 text-pretty text-caption">{description}</p>}
    {action && (
      <Button
        variant="secondary"
        size="sm"
        data-agent-confirm={action.confirm}
        onClick={() => void action.onClick()}
        className="mt-2 mb-0.5"
      >
        {action.label}
      </Button>
    )}
  </div>
);
