/** Who somebody is, in one row: face, name, and a word about them. */
import type { ReactNode } from 'react';
import { AiBadge } from '#storybook/src/components/app/people/ai-badge.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type MemberNameProps = {
  /**
   * Just these two fields, so a name can be shown without a whole look.
   */
  readonly member: Pick<MemberLook, 'name' | 'bot'>;
  readonly className?: string | undefined;
  /** Badges after the name, which never push each other out. */
  readonly children?: ReactNode;
};

/**
 * The name alone can shrink and be cut off. `min-w-0` makes that possible, since a flex item
 * otherwise stays at least as wide as its content. A bot's AI badge comes before any other.
 */
export const MemberName = ({ member, className, children }: MemberNameProps) => (
  <span
    data-slot="member-name"
    className={cn('flex min-w-0 items-center gap-1.5 font-medium text-note', className)}
  >
    <span dir="auto" className="truncate">
      {member.name}
    </span>
    {member.bot && <AiBadge />}
    {children}
  </span>
);

type MemberIdentityProps = {
  readonly member: MemberLook;
  /**
   * A second line under the name, left out when there is nothing to say.
   */
  readonly note?: ReactNode;
  readonly badges?: ReactNode;
  /** Away or paused: grey, but as easy to read. */
  readonly muted?: boolean | undefined;
  /**
   * Passed on to the avatar, where it matters for bots only.
   */
  readonly live?: boolean | undefined;
  readonly avatarClassName?: string | undefined;
  readonly className?: string | undefined;
};

/**
 * Name and note share a column that takes the remaining width. `muted` takes the colour out of the
 * avatar and greys the name instead of fading the whole row; the note is grey in any case.
 * `avatarClassName` comes after the default size, as the friends list does with its larger faces.
 */
export const MemberIdentity = ({
  member,
  note,
  badges,
  muted,
  live,
  avatarClassName,
  className,
}: MemberIdentityProps) => (
  <span
    data-slot="member-identity"
    className={cn('flex min-w-0 flex-1 items-center gap-2.5 text-start', className)}
  >
    <MemberAvatar
      member={member}
      live={live}
      className={cn('size-8', muted && 'grayscale', avatarClassName)}
    />
    <span className="flex min-w-0 flex-1 flex-col">
      <MemberName member={member} className={cn(muted && 'text-muted-foreground')}>
        {badges}
      </MemberName>
      {note && (
        <span dir="auto" className="truncate text-caption text-muted-foreground">
          {note}
        </span>
      )}
    </span>
  </span>
);

type MemberGroupLabelProps = {
  readonly label: string;
  /**
   * Zero and undefined both leave the bare label: "Bots" with 0 stays "Bots", with 3 it becomes
   * "Bots — 3".
   */
  readonly count?: number | undefined;
  /** That of the heading it stands under, and one more. */
  readonly level?: 2 | 3;
  readonly className?: string | undefined;
};

export const MemberGroupLabel = ({ label, count, level = 3, className }: MemberGroupLabelProps) => {
  // Capitalised because JSX takes a lower-case name for a literal tag. `as const` keeps the type
  // at "h2" or "h3", where a plain string wouldn't do as an element.
  const Heading = `h${level}` as const;
  return (
    <Heading
      className={cn(
        'truncate font-medium text-caption text-muted-foreground tabular-nums',
        className,
      )}
    >
      {count ? `${label} — ${count}` : label}
    </Heading>
  );
};
