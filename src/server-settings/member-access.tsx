/** What one member or bot may do, and what the viewer may change about that. */

import type { ReactNode } from 'react';
import { OFFERED_PERMISSIONS } from '#backend/permission-names/index.ts';
import { actsOn } from '#backend/permission-names/ranks.ts';
import { SEATED } from '#backend/permission-names/seated.ts';
import type { RoomBot } from '#backend/records/bot.ts';
import { shownName } from '#backend/records/person.ts';
import type { BotRole, MemberRecord } from '#backend/records/server.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { openSettings, useSettingsAt } from '#src/settings-state.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can, type OpenServer } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';
import {
  type AccessTarget,
  MemberAccess,
} from '#storybook/src/components/app/servers/member-access.tsx';
import { memberAnchor } from '#storybook/src/components/app/servers/server-members.tsx';
import { BackButton } from '#storybook/src/components/app/settings/back-button.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useClosePopover } from '#storybook/src/components/ui/popover.tsx';

/** One member or bot, in place of the People page. */
export function OpenedMember({ id, otherwise }: { id: string; otherwise: ReactNode }) {
  // undefined covers an id that nobody has as well as bots that are still loading, so the ordinary
  // page stands here until a target is known.
  if (useTarget(id) === undefined) return otherwise;
  return (
    <>
      <BackButton onClick={() => openSettings('server-people', memberAnchor(id))}>
        Back to People
      </BackButton>
      <Entries key={id} of="memberDetails" id={id} />
    </>
  );
}

/**
 * Brings together the member list of the place, the grants of the whole server and, for a bot, who
 * uses it. Changes are only sent from here; what is shown comes from those sources again.
 */
export function Access({ id }: { id: string }) {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me?.id);
  const target = useTarget(id);
  const serverId = server?._id ?? '';
  const grants = useQuery('members.permissions', { serverId }, { enabled: !!server });
  const retry = useRetry(grants);
  // useTarget asks the same for the bot's roles; here it is for the askers, whom MemberAccess gets
  // at the end.
  const { data: bot } = useBotAccess(id, target?.bot ?? false);
  const mine = server?.members.find((member) => member.id === me);
  if (!server || !mine || !target) return null;
  // Nobody else learns which roles a bot has.
  if (target.bot && !server.can.includes('can_manage_roles')) return null;
  // Grants that are merely late show nothing; the failure line is for when asking has failed.
  if (!grants.data) return retry.failed && <LoadFailedLine what="permissions" {...retry} />;

  const subject = `user:${id}`;
  // Weighs the target's roles against the viewer's own. The outcome decides which roles can be
  // switched and, through givePermissions, whether any permission can.
  const may = actsOn(rolesOf(target), mine, server.can, server.kind);
  return (
    <MemberAccess
      serverId={serverId}
      target={target}
      permissions={permissionsFor(server, id)}
      grants={grants.data}
      self={id === me}
      {...(id !== me && {
        roles: may,
        // Nobody hands out what they don't have: without can_manage_emoji in server.can, that
        // permission stays fixed even for somebody who may give others. On the viewer's own page
        // neither roles nor editable is passed at all.
        editable: (permission) => may.givePermissions && server.can.includes(permission),
      })}
      onRole={(role, on) => void attempt(rpc.members.setRole({ serverId, memberId: id, role, on }))}
      onGrant={(permission, on) =>
        void attempt(
          on
            ? rpc.members.grantPermission({ serverId, permission, subject })
            : rpc.members.revokePermission({ serverId, permission, subject }),
        )
      }
      askers={bot?.askers}
    />
  );
}

/** On a bot's card, the way there for who may change it. */
export function BotPermissions({ bot: { id, name } }: { bot: RoomBot }) {
  const mayChange = usePlace((place) => can(place, 'can_manage_roles'));
  // useSettingsAt gives undefined while the settings are closed. With them open the button is left
  // out, as it would only lead to where the viewer already is.
  const isInSettings = useSettingsAt() !== undefined;
  const close = useClosePopover();
  if (!mayChange || isInSettings) return null;
  return (
    <ProfileSection label="Permissions">
      <Button
        size="sm"
        variant="outline"
        onClick={() => {
          // The card sits in a popover, which would otherwise stay open when the settings come up.
          close();
          openSettings('server-people', undefined, id);
        }}
      >
        <span className="truncate">What {name} can do</span>
      </Button>
    </ProfileSection>
  );
}

/**
 * Looks among the members first and asks for bots only when none of them has this id. A bot whose
 * roles aren't known yet, or may not be read by this viewer, counts as a plain member without
 * roles; once the answer is there, the target changes with it.
 */
function useTarget(id: string): AccessTarget | undefined {
  const member = usePlace(({ server }) => server?.members.find((each) => each.id === id));
  const room = usePlace(({ server }) => server?._id ?? '');
  const { data: bots } = useQuery('bots.list', { room }, { enabled: !!room && !member });
  const bot = member ? undefined : bots?.find((each) => each.id === id);
  const { data: access } = useBotAccess(id, !!bot);
  if (member) return personTarget(member);
  return bot && botTarget(bot, access?.roles ?? []);
}

/**
 * Both callers use this one condition: nothing is asked about people, nor for a viewer without
 * can_manage_roles, whose data then stays undefined.
 */
function useBotAccess(botId: string, isBot: boolean) {
  const serverId = usePlace(({ server }) => server?._id ?? '');
  const mayRead = usePlace((place) => can(place, 'can_manage_roles'));
  return useQuery('members.botAccess', { serverId, botId }, { enabled: isBot && mayRead });
}

/**
 * bot is left unset for a person, which Access reads as false.
 */
const personTarget = (member: MemberRecord): AccessTarget => ({
  id: member.id,
  name: shownName(member),
  role: member.role,
  moderator: member.roles.includes('moderator'),
  billingAdmin: member.roles.includes('billing_admin'),
});

/**
 * Fits a bot's flat list of roles to the shape used for people: ['admin', 'moderator'] gives the
 * role 'admin' with moderator true, and an empty list a plain member.
 */
const botTarget = ({ id, name }: RoomBot, roles: readonly BotRole[]): AccessTarget => ({
  id,
  name,
  bot: true,
  role: roles.includes('admin') ? 'admin' : 'member',
  moderator: roles.includes('moderator'),
});

/**
 * Turns the shape for display back into what actsOn takes. Of the extra roles only moderator is
 * carried over, so billingAdmin has no weight in that decision.
 */
const rolesOf = ({ role, moderator }: AccessTarget): Parameters<typeof actsOn>[0] => ({
  role,
  roles: moderator ? ['moderator'] : [],
});

/** Whoever has no seat in a business server can't build there, whatever they were given. */
function permissionsFor({ kind, kind_ends_at, members }: OpenServer, id: string) {
  // A bot has no entry among the members, so it falls back to true and isn't held back for want of
  // a seat.
  const seat = members.find((member) => member.id === id)?.seat ?? true;
  // Outside business servers seats don't matter. Inside one, a seat counts only while kind_ends_at
  // is null: as soon as an end is set, even members with a seat lose the SEATED permissions from
  // this list.
  const isSeated = kind !== 'business' || (seat && kind_ends_at === null);
  return isSeated
    ? OFFERED_PERMISSIONS
    : OFFERED_PERMISSIONS.filter((permission) => !SEATED.includes(permission));
}
