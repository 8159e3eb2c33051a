/*
 * Draws the pages on which a server is run: roles and member access, the audit log, reports,
 * invites and joins, the public page and emoji. `grant` and `act` fill in the fields that records
 * have in common, and the examples pass the results to the components inside a shared `Page`
 * wrapper. The data is made once when the module loads, with times counted from one `now`.
 * Handlers either do nothing or resolve to true, so no action alters what is shown.
 */
import type { ReactNode } from 'react';
import { PERMISSIONS, type PermissionName } from '#backend/permission-names/index.ts';
import type { AuditRecord } from '#backend/records/audit.ts';
import type { PermissionGrant } from '#backend/records/server.ts';
import {
  type AccessTarget,
  MemberAccess,
} from '#storybook/src/components/app/servers/member-access.tsx';
import {
  ServerListing,
  ServerRules,
  ServerVisibility,
} from '#storybook/src/components/app/servers/public-page.tsx';
import { RolesPage } from '#storybook/src/components/app/servers/roles-page.tsx';
import { ServerAuditLog } from '#storybook/src/components/app/servers/server-audit-log.tsx';
import { PauseJoins, ServerInvites } from '#storybook/src/components/app/servers/server-doors.tsx';
import { ServerEmailDomains } from '#storybook/src/components/app/servers/server-email-domains.tsx';
import { ServerEmojiList } from '#storybook/src/components/app/servers/server-emoji-list.tsx';
import { ServerReports } from '#storybook/src/components/app/servers/server-reports.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { DAY_MS } from '#storybook/src/lib/format-time.ts';
import { roleSubject } from '#storybook/src/lib/permission-text.ts';
import type { Examples } from '#storybook/widgets/example.ts';
import { endless, maud } from '#storybook/widgets/people.ts';

const nothing = () => {};
/**
 * For callbacks whose result is awaited; it resolves to true at once, whatever arguments it is
 * given.
 */
const done = async () => true;
/**
 * Used both as a prop and inside `roleSubject` when the grants are built. The two uses have to
 * agree, as a grant made for another id would belong to another server's role.
 */
const serverId = 'harbour';
/**
 * Read once, so the records keep their distances from each other however late they are drawn. An
 * invite with `expiresAt: now` has therefore already reached its end by the time it appears.
 */
const now = Date.now();

/**
 * Names the wrapper as the `settings` container, so that width-dependent styles inside the pages
 * measure this box and not the window.
 */
const Page = ({ children }: { children: ReactNode }) => (
  <div data-wide="" className="@container/settings flex min-w-0 flex-col gap-6.5">
    {children}
  </div>
);

/**
 * The giver and the time are the same for each grant, so the examples differ only in who may do
 * what.
 */
const grant = (permission: PermissionName, subject: string): PermissionGrant => ({
  permission,
  subject,
  by: 'Maud Okafor',
  at: now,
});

/**
 * Eight grants: three for the member role, three for the moderator role and two for one person.
 * 'can_manage_emoji' is there both through the member role and for 'user:priya', so the same
 * permission reaches her in two ways. `as const` keeps the names as literals, which `grant` needs
 * for its `PermissionName` parameter.
 */
const GRANTS = [
  ...(['can_invite', 'can_ask_bots', 'can_manage_emoji'] as const).map((permission) =>
    grant(permission, roleSubject(serverId, 'member')),
  ),
  ...(['can_kick', 'can_timeout', 'can_manage_messages'] as const).map((permission) =>
    grant(permission, roleSubject(serverId, 'moderator')),
  ),
  grant('can_view_audit_log', 'user:priya'),
  grant('can_manage_emoji', 'user:priya'),
];

/**
 * Spread into `MemberAccess` ahead of the other props. Order matters there: the bot example writes
 * `grants={[]}` after the spread, and the empty list replaces `GRANTS`.
 */
const access = {
  serverId,
  permissions: PERMISSIONS,
  grants: GRANTS,
  onRole: nothing,
  onGrant: nothing,
};

/**
 * Her id is the part after 'user:' in the personal grants, so the two must match. `moderator` is a
 * flag beside `role`, which is how she can be a 'member' and a moderator at once.
 */
const priya: AccessTarget = {
  id: 'priya',
  name: 'Priya Raman',
  role: 'member',
  moderator: true,
};

/**
 * The index gives both the id and the age in hours: `act(3)` has id '3' and lies 3 × 3,600,000 =
 * 10,800,000 ms, or three hours, before `now`. Indexes must be unique within a list, and rising
 * ones put the newest record first. Fields in `more` replace the defaults.
 */
const act = (index: number, more: Partial<AuditRecord>): AuditRecord => ({
  id: String(index),
  at: now - index * 3_600_000,
  kind: 'moderation',
  by: maud.name,
  byId: 'maud',
  ...more,
});

/**
 * Many pages put a full case beside a bare one: the log has four rows and then none under a kind
 * called 'new_kind', and the reports come once with all permissions and once with no permissions
 * and no rows. On the roles page `editable` refuses only 'can_ban', so a fixed permission can be
 * seen among changeable ones. The second pause ends 400 days after `now`, which tests a far-off
 * time. `endless` supplies a name in several places where text may run out of room.
 */
export const examples: Examples = {
  'What each role can do': () => (
    <Page>
      <RolesPage
        serverId={serverId}
        permissions={PERMISSIONS}
        grants={GRANTS}
        editable={(permission) => permission !== 'can_ban'}
        onChange={nothing}
      />
    </Page>
  ),

  'What a member can do': () => (
    <Page>
      <MemberAccess
        {...access}
        target={priya}
        self={false}
        roles={{ admin: true, moderator: true, billingAdmin: true }}
        editable={() => true}
      />
    </Page>
  ),

  'What a bot can do': () => (
    <Page>
      <MemberAccess
        {...access}
        grants={[]}
        target={{ id: 'pip', name: 'Pip', role: 'member', moderator: false, bot: true }}
        self={false}
        roles={{ admin: true, moderator: true, billingAdmin: false }}
        editable={() => true}
        askers={[{ id: 'endless', name: endless.name }]}
      />
    </Page>
  ),

  'A server’s log': () => (
    <Page>
      <ServerAuditLog
        kind="all"
        onKind={nothing}
        onOlder={done}
        onExport={nothing}
        exporting={false}
        rows={[
          act(1, { kind: 'report', targetName: 'Joe', detail: { action: 'timed_out' } }),
          act(2, { by: 'Pip', forName: 'Priya Raman', mod: { action: 'deleted', target: 'Joe' } }),
          act(3, { kind: 'joins', detail: { paused: true, hours: 6 } }),
          act(4, { by: endless.name, mod: { action: 'banned', target: endless.name } }),
        ]}
      />
      <ServerAuditLog kind="new_kind" onKind={nothing} rows={[]} />
    </Page>
  ),

  'Reports to moderators': () => (
    <Page>
      <ServerReports
        can={PERMISSIONS}
        onStep={done}
        rows={[
          {
            id: '1',
            target: { id: 'joe', name: 'Joe', kind: 'member' },
            reporter: { name: 'Δάφνη Παππά' },
            reason: 'harassment',
            note: 'He has written this under three of my posts now.',
            at: now,
            messageId: 'm1',
            snapshot: { text: 'Whoever glued this …', files: ['van-front.jpg', 'van-back.jpg'] },
          },
          {
            id: '2',
            target: { id: 'endless', name: endless.name, kind: 'gone' },
            reporter: { name: endless.name },
            reason: 'self_harm',
            at: now,
          },
        ]}
      />
      <ServerReports can={[]} onStep={done} rows={[]} />
    </Page>
  ),

  'Who comes into a server': () => (
    <Page>
      <SettingsSection title="Joins">
        <PauseJoins onPause={done} />
        <PauseJoins pausedUntil={now + 400 * DAY_MS} onPause={done} />
      </SettingsSection>
      <ServerInvites
        invites={[
          { code: '3f7a90c2d1e4b586', by: 'Maud Okafor', expiresAt: null, maxUses: null, uses: 3 },
          { code: 'a0b1c2d3e4f50617', by: endless.name, expiresAt: now, maxUses: 10, uses: 2 },
        ]}
        onRevoke={done}
      />
      <ServerEmailDomains
        domains={['harbour-lane.example']}
        own="workshop.example"
        outside={[{ name: endless.name }, { name: 'Joe' }]}
        onAdd={done}
        onRemove={done}
      />
    </Page>
  ),

  'A server’s public page': () => (
    <Page>
      <ServerVisibility
        visibility="private"
        onPreview={async () => ({
          member: { on: [], off: ['can_create_bots'] },
          moderator: { on: [], off: [] },
        })}
        onConfirm={nothing}
      />
      <ServerListing
        description="Tools for everybody on the lane"
        listing={null}
        owner
        isPublic
        link="https://plenora.example/s/harbour"
        onDescription={done}
        onAsk={done}
      />
      <ServerRules rules="Sweep up after yourself." onSave={done} />
    </Page>
  ),

  'A server’s emoji, and no invites': () => (
    <Page>
      <ServerInvites invites={[]} onRevoke={done} />
      <ServerEmojiList
        emoji={[{ id: 'maud', name: 'maud', url: String(maud.image) }]}
        onAdd={nothing}
        onRemove={nothing}
      />
    </Page>
  ),
};
