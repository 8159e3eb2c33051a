/*
 * Draws the card of a bot from plain strings: picture and name on top, its job and further facts
 * below, and the caller's children in a row at the foot. It holds no state, so whatever can be
 * done with the bot lives in those children. An empty tone, face or place drops its own line,
 * while the job is drawn even when it is empty.
 */
import type { ReactNode } from 'react';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { MemberName } from '#storybook/src/components/app/people/member-identity.tsx';
import { ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';

type BotProfileSummaryProps = {
  name: string;
  /**
   * Seeds the picture and is also printed after “Face:”. An empty one drops that line, but the
   * picture still gets it as its seed.
   */
  face: string;
  job: string;
  /**
   * Required, so a caller without a tone passes an empty string, which leaves the section out.
   */
  tone: string;
  place?: string | undefined;
  /** What can be done with it. */
  children?: ReactNode;
};

/** A bot that is proposed, or was just made. */
export const BotProfileSummary = ({
  name,
  face,
  job,
  tone,
  place,
  children,
}: BotProfileSummaryProps) => (
  <section
    aria-label={`${name}, a new bot`}
    className="inset-ring inset-ring-border grid grid-cols-1 w-100 max-w-full gap-2.75 rounded-xl bg-card px-4 py-3.5"
  >
    <div className="flex items-center gap-3">
      <MemberAvatar member={{ name, bot: true, seed: face }} live className="size-12" />
      <div className="grid grid-cols-1 min-w-0">
        <MemberName member={{ name, bot: true }} className="text-body" />
        {face && <span className="truncate text-caption text-muted-foreground">Face: {face}</span>}
      </div>
    </div>
    <div className="grid grid-cols-1 gap-2.25 border-t pt-2.75">
      <ProfileSection label="Its job">{job}</ProfileSection>
      {tone && <ProfileSection label="Its tone">{tone}</ProfileSection>}
      {place && <ProfileSection label="Where it lives">{place}</ProfileSection>}
    </div>
    {children && <div className="flex flex-wrap items-center gap-2">{children}</div>}
  </section>
);
