import type { ReactNode } from 'react';
import { MemberAvatar, tinted } from '#storybook/src/components/app/people/member-avatar.tsx';
import { MemberName } from '#storybook/src/components/app/people/member-identity.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { shortDateYear } from '#storybook/src/lib/format-time.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** For the popover that one stands in; a bot has more to say. */
export const PROFILE_POPOVER = 'w-74 overflow-hidden p-0 has-data-[slot=bot-card]:w-86';

type ProfileCardProps = {
  readonly member: MemberLook;
  /** What stands under the name. */
  readonly lines?: readonly string[];
  readonly about?: ReactNode;
  /** In place of the usual avatar, for instance one that can be pressed. */
  readonly avatar?: ReactNode;
  /** What can be done with them. */
  readonly children?: ReactNode;
};

export function ProfileCard({ member, lines = [], about, avatar, children }: ProfileCardProps) {
  const tint = member.bot ? undefined : member.tint;
  return (
    <div data-slot="profile-card" className="min-w-0">
      <div
        style={tint ? tinted(`oklch(from ${tint} l c h / 0.42)`) : undefined}
        className={cn('h-16', member.bot ? 'bg-mention' : 'bg-muted')}
      />
      <div className="grid grid-cols-1 gap-3 px-4 pb-4">
        <div className="-mt-8 grid w-fit rounded-full bg-popover ring-4 ring-popover">
          {avatar ?? <MemberAvatar member={member} live className="size-16" />}
        </div>
        <div className="grid grid-cols-1 text-caption text-muted-foreground leading-note">
          {/* Elsewhere a long name is cut: here it can be read. */}
          <MemberName
            member={member}
            className="font-semibold text-foreground text-subject *:first:wrap-anywhere *:first:whitespace-normal"
          />
          {lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may read alike
            <span key={index} dir="auto" className="wrap-anywhere w-fit">
              {line}
            </span>
          ))}
        </div>
        {about && <div className="grid gap-2.25 border-t pt-2.75">{about}</div>}
        {children && <div className="flex flex-wrap gap-2">{children}</div>}
      </div>
    </div>
  );
}

type ProfileSectionProps = {
  readonly label: string;
  readonly className?: string | undefined;
  readonly children?: ReactNode;
};

export const ProfileSection = ({ label, className, children }: ProfileSectionProps) => (
  <section
    aria-label={label}
    className={cn('wrap-anywhere flex min-w-0 flex-col gap-px text-note', className)}
  >
    <h3 className="text-caption text-muted-foreground">{label}</h3>
    <div dir="auto" className="w-fit max-w-full has-[>button]:mt-0.75">
      {children}
    </div>
  </section>
);

export const MemberSince = ({ at }: { at: number }) => (
  <ProfileSection label="Member since">{shortDateYear(at)}</ProfileSection>
);
