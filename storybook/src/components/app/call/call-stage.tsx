/** Where a call takes place: dark in both themes, so that pictures stand out and faces don't glare. */
import { MicOff } from 'lucide-react';
import { Children, type ReactNode, type Ref, useCallback } from 'react';
import { SpeakingRing } from '#storybook/src/components/app/call/speaking-ring.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** Around all that lies below a call's header. The ground itself follows the theme. */
export const CallSurface = ({ children }: { children: ReactNode }) => (
  <div
    data-slot="call-surface"
    // Whoever is led here goes on to its buttons by keys.
    tabIndex={-1}
    className="flex min-h-0 flex-1 flex-col bg-stage outline-hidden"
  >
    <div className="flex min-h-0 flex-1 flex-col scheme-dark text-foreground [--ground:var(--stage)]">
      {children}
    </div>
  </div>
);

/** A few stay together, with the cameras above; more take the width that there is. */
const FEW = 6;

export const CallStage = ({ children }: { children: ReactNode }) => (
  <section
    aria-label="People in the call"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: whoever has no pointer scrolls it by keys
    tabIndex={0}
    className="focus-visible:-outline-offset-2 flex min-h-0 flex-1 overflow-y-auto overscroll-contain"
  >
    <ul
      className={cn(
        'm-auto flex w-full flex-wrap items-center justify-center gap-8 px-6 py-4',
        Children.count(children) <= FEW && 'max-w-200',
      )}
    >
      {children}
    </ul>
  </section>
);

type CallTileProps = {
  readonly member: MemberLook;
  readonly muted: boolean;
  /** Their camera, in place of their face. */
  readonly video?: ReactNode;
  readonly ringRef?: Ref<HTMLElement> | undefined;
};

export const CallTile = ({ member, muted, video, ringRef }: CallTileProps) => (
  <li
    className={cn(
      'flex min-w-0 max-w-full flex-col items-center gap-3',
      video ? '-order-1 w-72' : 'w-30',
    )}
  >
    {video ? (
      <div className="aspect-video w-full">{video}</div>
    ) : (
      <SpeakingRing ringRef={ringRef}>
        <MemberAvatar member={{ ...member, online: false }} className="size-20" />
      </SpeakingRing>
    )}
    <span className="flex max-w-full items-center gap-1.5 text-note">
      <span dir="auto" className="truncate">
        {member.name}
      </span>
      {muted && <MicOff role="img" aria-label="Muted" className="size-3.5 text-muted-foreground" />}
    </span>
  </li>
);

type CallVideoProps = {
  readonly track: MediaStreamTrack | undefined;
  readonly label: string;
  /** The whole picture, or as much of it as fills the box. */
  readonly fit: 'contain' | 'cover';
  readonly mirror?: boolean | undefined;
};

/** Always silent: nobody's voice comes from their picture. */
export function CallVideo({ track, label, fit, mirror = false }: CallVideoProps) {
  const show = useCallback(
    (video: HTMLVideoElement | null) => {
      if (!video) return;
      video.srcObject = track ? new MediaStream([track]) : null;
      return () => {
        video.srcObject = null;
      };
    },
    [track],
  );
  return (
    <video
      ref={show}
      aria-label={label}
      autoPlay
      playsInline
      muted
      className={cn(
        'size-full rounded-xl bg-stage',
        fit === 'contain' ? 'object-contain' : 'object-cover',
        mirror && '-scale-x-100',
      )}
    />
  );
}

type CallNoteProps = { readonly title: string; readonly hint?: string | undefined };

type CallWaitingProps = CallNoteProps & {
  readonly member: MemberLook;
  readonly ringing?: boolean | undefined;
};

/** Nobody else is there yet, or any more. */
export const CallWaiting = ({ member, ringing = false, ...note }: CallWaitingProps) => (
  <Note {...note}>
    <span className="relative grid">
      {ringing && (
        <span
          aria-hidden="true"
          className="absolute inset-0 rounded-full border-2 border-online motion-safe:animate-ringing"
        />
      )}
      <MemberAvatar member={{ ...member, online: false }} className="size-24" />
    </span>
  </Note>
);

export const CallStageNote = (note: CallNoteProps) => (
  <Note {...note}>
    <QuietSpinner className="size-8 text-muted-foreground" />
  </Note>
);

const Note = ({ title, hint, children }: CallNoteProps & { children: ReactNode }) => (
  <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-4 px-6 text-center">
    {children}
    <div className="grid max-w-full gap-1">
      <p role="status" className="wrap-anywhere text-balance font-semibold text-title">
        {title}
      </p>
      {hint && <p className="wrap-anywhere text-pretty text-muted-foreground text-note">{hint}</p>}
    </div>
  </div>
);
