import type { ReactNode } from 'react';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { roomHere } from '#src/workspace/place-store.ts';
import { ProfileCard, ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type BotCardProps = { id: string; member: MemberLook; otherwise?: ReactNode };

/** Who made a bot, and what for. */
export function BotCard({ id, member, otherwise }: BotCardProps) {
  const room = usePlace(roomHere) ?? '';
  const { data: bot } = useQuery(
    'bots.list',
    { room },
    { enabled: !!room && !!member.bot, pick: (bots) => bots.find((each) => each.id === id) },
  );
  if (!member.bot) return otherwise;
  if (!bot) {
    const asleep = { ...member, mood: 'asleep' as const };
    return <ProfileCard member={asleep} lines={['Dismissed from this channel']} />;
  }
  return (
    <ProfileCard
      member={member}
      lines={[`Made by ${bot.by}`]}
      about={<ProfileSection label="Job">{bot.task ?? bot.prompt}</ProfileSection>}
    />
  );
}
