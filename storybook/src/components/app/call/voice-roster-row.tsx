/*
 * Draws one person in a voice channel's list as a row that slides in and out with the list,
 * wrapped in a menu. What everybody can see, such as server mutes and the button to watch a
 * stream, sits beside the name; the marks known only within the call go to the far end. At either
 * place, a deafened sign takes the place of a muted one, so two muting states never show side by
 * side. The row keeps no state: its signs follow the props, and `ringRef` is handed on to the
 * speaking ring.
 */
import { HeadphoneOff, type LucideIcon, MicOff, Video } from 'lucide-react';
import { motion, type Transition } from 'motion/react';
import type { ReactNode, Ref } from 'react';
import { SpeakingRing } from '#storybook/src/components/app/call/speaking-ring.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

/** What only those know who are in the same call. */
export type CallMarks = {
  /**
   * Left out, a mark counts as false, so a row for somebody in another call shows no sign at its
   * end.
   */
  readonly muted?: boolean | undefined;
  readonly deafened?: boolean | undefined;
  readonly camera?: boolean | undefined;
};

type VoiceRosterRowProps = CallMarks & {
  /**
   * The name labels the row for screen readers and the stream button as well. The avatar gets a
   * copy with `online` set to false, whatever the member's own value is.
   */
  readonly member: MemberLook;
  /** What a moderator has imposed. */
  readonly serverMuted: boolean;
  /**
   * Wins over `serverMuted`: with both true, only "Server deafened" shows.
   */
  readonly serverDeafened: boolean;
  /** Given while they share their screen. */
  readonly onWatch?: (() => void) | undefined;
  /**
   * Goes to the ring around the avatar, so its holder can reach that element without rendering the
   * row again.
   */
  readonly ringRef?: Ref<HTMLElement> | undefined;
  /** What can be done about them. */
  readonly menu?: ReactNode;
  /** How it reaches a new place. */
  readonly transition?: Transition | undefined;
};

/** Somebody in a voice channel, below it. */
export const VoiceRosterRow = ({
  member,
  serverMuted,
  serverDeafened,
  muted = false,
  deafened = false,
  camera = false,
  onWatch,
  ringRef,
  menu,
  transition,
}: VoiceRosterRowProps) => (
  <motion.li
    layout="position"
    transition={transition}
    initial={{ opacity: 0, x: -6 }}
    animate={{ opacity: 1, x: 0, transition: glide }}
    exit={{ opacity: 0, x: -6, transition: exit }}
  >
    <WithMenu menu={menu}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would be for a form */}
      <div
        role="group"
        aria-label={member.name}
        // Its menu is opened by key, too.
        tabIndex={menu ? 0 : undefined}
        className="flex h-8 min-w-0 items-center gap-2 rounded-md ps-8.25 pe-2 text-muted-foreground text-note"
      >
        <SpeakingRing ringRef={ringRef} className="size-6">
          <MemberAvatar member={{ ...member, online: false }} className="size-6" />
        </SpeakingRing>
        <span dir="auto" className="truncate">
          {member.name}
        </span>
        {serverDeafened ? (
          <Sign icon={HeadphoneOff} label="Server deafened" className="text-destructive" />
        ) : (
          serverMuted && <Sign icon={MicOff} label="Server muted" className="text-destructive" />
        )}
        {onWatch && (
          <button
            type="button"
            aria-label={`Watch ${member.name}'s stream`}
            title="Watch stream"
            data-agent-confirm="Joins the call, where others hear you"
            onClick={(event) => {
              // The button lies inside the row and its menu wrapper; without this, the click would
              // bubble on to handlers around it.
              event.stopPropagation();
              onWatch();
            }}
            className="h-4 max-w-12 shrink-0 truncate rounded-xs bg-destructive px-1.25 font-semibold text-destructive-foreground text-tiny leading-4 tracking-wider hover:bg-destructive-hover"
          >
            LIVE
          </button>
        )}
        <span className="ms-auto flex shrink-0 gap-1.5">
          {camera && <Sign icon={Video} label="Camera on" />}
          {deafened ? (
            <Sign icon={HeadphoneOff} label="Deafened" />
          ) : (
            muted && <Sign icon={MicOff} label="Muted" />
          )}
        </span>
      </div>
    </WithMenu>
  </motion.li>
);

type SignProps = { icon: LucideIcon; label: string; className?: string };

/**
 * An icon that speaks for itself: the role and label give screen readers the state that others
 * see. Without a `className` it takes the text colour of the row; server signs pass the
 * destructive one.
 */
const Sign = ({ icon: Icon, label, className }: SignProps) => (
  <Icon role="img" aria-label={label} className={cn('size-3.25', className)} />
);
