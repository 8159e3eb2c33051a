/*
 * Draws members, bots and servers at several sizes and in several states: avatars, identity rows,
 * bot faces, profile cards and a card that opens on hover. The people come from a shared set of
 * examples, and a variant is made by spreading one of them and overriding a field, which leaves
 * the shared object as it was. Nothing here holds state, so picking a face or pressing a button
 * changes no data.
 */
import { BOT_FACES } from '#common/bot-faces.ts';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { BotFacePicker } from '#storybook/src/components/app/people/bot-face-picker.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/people/member-identity.tsx';
import { MemberSince, ProfileCard } from '#storybook/src/components/app/people/profile-card.tsx';
import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  HoverCard,
  HoverCardContent,
  HoverCardTrigger,
} from '#storybook/src/components/ui/hover-card.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import {
  daphne,
  endless,
  fern,
  maud,
  pip,
  priya,
  tomasz,
  yusuf,
} from '#storybook/widgets/people.ts';

/**
 * In a spread such as { ...maud, image } the override must come last, or the member's own field
 * would win. The image it sets has the form of a data URL but holds no PNG, so the browser can't
 * load it. Avatars in the first row are keyed by name, so those names must differ. Months in
 * Date.UTC count from zero: month 4 is May. The note with <b> in it is a plain string, not an
 * element. In the profile cards, the *: classes style the direct children, so each card gets its
 * width and shadow from the wrapper.
 */
export const examples: Examples = {
  'Member avatar': () => (
    <div className="flex flex-wrap items-center gap-4">
      {[maud, tomasz, yusuf, daphne, priya].map((member) => (
        <MemberAvatar key={member.name} member={member} />
      ))}
      <MemberAvatar member={tomasz} className="size-16" />
      <MemberAvatar member={tomasz} className="size-5" />
      <MemberAvatar member={{ ...maud, image: 'data:image/png,lost' }} />
      <MemberAvatar member={{ name: 'Repairs', worker: 'coordinator' }} />
      <MemberAvatar member={pip} />
      <MemberAvatar member={fern} className="size-8" />
      <ServerTile server={{ id: 'harbour', name: 'Harbour Lane' }} />
      <ServerTile server={{ id: 'garden', name: 'Garden' }} className="size-10" />
    </div>
  ),

  'Member identity': () => (
    <div className="grid max-w-62 grid-cols-1 gap-2">
      <MemberGroupLabel label="Online" count={3} />
      <MemberIdentity member={maud} note="At the band saw" />
      <MemberIdentity member={yusuf} badges={<Badge variant="outline">Admin</Badge>} />
      <MemberIdentity member={pip} note="Keeps the tool list" />
      <MemberGroupLabel label="Offline" />
      <MemberIdentity member={priya} muted note="<b>Back</b> at two" />
      <MemberIdentity member={endless} badges={<Badge variant="outline">Admin</Badge>} />
    </div>
  ),

  'Bot faces': () => (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap gap-2">
        {BOT_FACES.map((face) => (
          <BotAvatar key={face} seed={face} className="size-8" />
        ))}
      </div>
      <BotFacePicker value="moss" onPick={() => {}}>
        <Button variant="outline">Change its face</Button>
      </BotFacePicker>
    </div>
  ),

  'Profile card': () => (
    <div className="flex flex-wrap gap-4 *:w-72 *:overflow-hidden *:rounded-xl *:bg-popover *:shadow-float">
      <ProfileCard
        member={{ ...maud, status: 'idle' }}
        lines={['@Maud Okafor', 'Idle', 'Idle']}
        about={<MemberSince at={Date.UTC(2024, 4, 3)} />}
      >
        <Button>Message</Button>
        <Button variant="outline">Block</Button>
      </ProfileCard>
      <ProfileCard member={pip} lines={['Keeps the tool list']} />
    </div>
  ),

  'Hover card': () => (
    <HoverCard>
      <HoverCardTrigger render={<Button variant="link" />}>@Maud Okafor</HoverCardTrigger>
      <HoverCardContent className="overflow-hidden p-0">
        <ProfileCard member={maud} lines={['At the band saw']} />
      </HoverCardContent>
    </HoverCard>
  ),
};
