/** Who is in the server, and what its people may do about each other. */
import type { RoomBot } from '#backend/records/bot.ts';
import type { MemberRecord } from '#backend/records/server.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { attempt, NOT_THROUGH } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import {
  openBan,
  openRemove,
  openRemoveBot,
  openResetCode,
} from '#src/server-settings/member-dialogs.tsx';
import { reportPerson } from '#src/server-settings/report.tsx';
import { openSettings, useSettingsAt } from '#src/settings-state.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import type { ServerMemberRow } from '#storybook/src/components/app/servers/member-menu.tsx';
import {
  type ServerBotRow,
  ServerMembers,
} from '#storybook/src/components/app/servers/server-members.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * Turns the open server, its bans and its bots into what ServerMembers shows. The hooks all stand
 * before the early returns, because React needs the same ones on each render; while no server is
 * open they get an empty id and are switched off by `enabled`.
 */
function Members() {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me);
  const bans = useQuery(
    'members.bans',
    { serverId: server?._id ?? '' },
    { enabled: !!server?.can.includes('can_ban') },
  );
  const managesInvites = !!server?.can.includes('can_manage_invites');
  // Only its loading state is read here, to hold the section back until the links above it are
  // known. Whoever may not manage invites has nothing to wait for.
  const invites = useQuery(
    'invites.list',
    { serverId: server?._id ?? '' },
    { enabled: managesInvites },
  );
  const { data: bots } = useQuery('bots.list', { room: server?._id ?? '' }, { enabled: !!server });
  const anchor = useSettingsAt()?.anchor;
  if (!server || !me) return null;
  // They stand above the people, who would be pushed from under the pointer.
  if (managesInvites && invites.loading) return null;
  const { _id: serverId, can, members } = server;
  const isPublic = server.visibility === 'public';
  // What the member dialogs need, taken from the row at the moment of the click.
  const about = ({ id, member }: ServerMemberRow) => ({
    serverId,
    serverName: server.name,
    memberId: id,
    name: member.name,
  });

  // Removing and banning only open a dialog here, and the request follows from there. Role,
  // timeout and pausing drop their promise with `void`, while onUnban returns it to the list.
  // Without can_manage_server, onResetCode is undefined instead of a handler that would fail. Bots
  // marked as teammates are left out, and `bots` stays undefined until they have loaded.
  return (
    <SettingsSection title="Members" anchor="server-members">
      <ServerMembers
        meId={me.id}
        at={anchor}
        can={can}
        members={members.map(rowOf)}
        bans={bans.data}
        bots={bots?.filter(({ teammate }) => !teammate).map(botRowOf)}
        onOpen={(id) => openSettings('server-people', undefined, id)}
        onMessage={(id) => void openConversation(id)}
        onRole={(memberId, role, on) =>
          void attempt(rpc.members.setRole({ serverId, memberId, role, on }))
        }
        onTimeout={(memberId, minutes) =>
          void attempt(rpc.members.timeout({ serverId, memberId, minutes }))
        }
        onRemove={(row) => openRemove({ ...about(row), isPublic })}
        onBan={(row) => openBan(about(row))}
        onReport={({ id, member }) => reportPerson({ id, name: member.name })}
        onResetCode={
          can.includes('can_manage_server') ? (row) => openResetCode(about(row)) : undefined
        }
        onPauseBot={(key, paused) => void attempt(rpc.bots.pause({ key, paused }), NOT_THROUGH)}
        onRemoveBot={({ id, member }) => openRemoveBot({ id, name: member.name })}
        onUnban={(memberId) => attempt(rpc.members.unban({ serverId, memberId }))}
      />
    </SettingsSection>
  );
}

/**
 * Goes straight into `map`, as botRowOf does, so a second parameter added to either would receive
 * the index of the row.
 */
function rowOf(member: MemberRecord): ServerMemberRow {
  const { id, role, roles, timeout, isGuest: guest } = member;
  return { id, role, roles, timeout, guest, member: toMember(member) };
}

/**
 * The seed is the bot's face, or its id when it has none, and the job falls back from task to
 * prompt in the same way. `??` passes over null and undefined only, so an empty task stays empty
 * and does not bring up the prompt.
 */
const botRowOf = ({
  id,
  name,
  face,
  task,
  prompt,
  paused,
  canEditModel,
}: RoomBot): ServerBotRow => ({
  id,
  member: { name, bot: true, seed: face ?? id },
  job: task ?? prompt,
  paused,
  canManage: canEditModel,
});

/**
 * The row's anchor is the same string that Members gives its SettingsSection, so the two have to
 * change together.
 */
export const members: Section = {
  page: 'server-people',
  View: Members,
  rows: [
    {
      anchor: 'server-members',
      label: 'Members and roles',
      keywords: 'admin ban unban timeout remove kick',
    },
  ],
};
