/*
 * Shows the profile card for a face or name, filled from the person's record in the open place. A
 * bot gets whatever `otherwise` holds, and somebody who isn't in the place gets a card with just
 * the look that was passed in. A person who is there also gets presence, role and the date of
 * joining where the record has them, with buttons to message or block unless it is the viewer.
 */
import type { ReactNode } from 'react';
import type { PersonRecord } from '#backend/records/person.ts';
import type { MemberRecord } from '#backend/records/server.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { toggleBlock, useBlocked } from '#src/people/block.ts';
import { peopleHere } from '#src/people/people-here.tsx';
import { useOnlineHere } from '#src/people/use-online-here.ts';
import { usePlace } from '#src/workspace/place.ts';
import { STATUS_LABEL } from '#storybook/src/components/app/people/member-avatar.tsx';
import { MemberSince, ProfileCard } from '#storybook/src/components/app/people/profile-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useClosePopover } from '#storybook/src/components/ui/popover.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type PersonCardProps = { id: string; member: MemberLook; otherwise?: ReactNode };

/** Who somebody is, behind their face and name. */
export function PersonCard({ id, member, otherwise }: PersonCardProps) {
  const person = usePlace((place) => peopleHere(place).find((each) => each.id === id));
  const inServer = usePlace(({ server }) => !!server);
  const isMe = usePlace(({ me }) => me?.id === id);
  // Until presence is known `data` is undefined, so others read as offline at first; the viewer is
  // online regardless.
  const online = useOnlineHere((ids) => ids.includes(id)).data || isMe;
  // The early returns stand below the hooks because React needs the same hooks to run in the same
  // order on every render.
  if (member.bot) return otherwise;
  if (!person) {
    return <ProfileCard member={member} lines={inServer ? ['Not in this server'] : []} />;
  }

  const look = toMember(person, { online });
  // Somebody online without a status of their own gets the label for "online"; when offline, a
  // status they have set doesn't count.
  const presence = online ? STATUS_LABEL[look.status ?? 'online'] : STATUS_LABEL.offline;
  const lines = [`@${person.name}`, look.custom, presence, roleOf(person)];
  return (
    <ProfileCard
      member={look}
      lines={lines.filter((line) => line !== undefined)}
      about={'joined' in person ? <MemberSince at={(person as MemberRecord).joined} /> : undefined}
    >
      {!isMe && <PersonActions person={person} />}
    </ProfileCard>
  );
}

function roleOf(person: PersonRecord | MemberRecord): string | undefined {
  // A record without `role` gives no line. Owner and admin are tested before the moderator role,
  // so an admin who also moderates reads "Server admin".
  if (!('role' in person)) return;
  if (person.role === 'owner') return 'Server owner';
  if (person.role === 'admin') return 'Server admin';
  return person.roles.includes('moderator') ? 'Server moderator' : undefined;
}

function PersonActions({ person: { id, name } }: { person: PersonRecord }) {
  const blocked = useBlocked(id);
  const close = useClosePopover();
  /** They may be in the list beside their conversation, too, and the card would stay over it. */
  async function message() {
    // When the conversation doesn't open, the card stays where it is.
    if (await openConversation(id)) close();
  }
  return (
    <>
      {!blocked && (
        <Button size="sm" onClick={message}>
          <span className="truncate">Message @{name}</span>
        </Button>
      )}
      <Button size="sm" variant="outline" onClick={() => toggleBlock(id, name)}>
        {blocked ? 'Unblock' : 'Block'}
      </Button>
    </>
  );
}
