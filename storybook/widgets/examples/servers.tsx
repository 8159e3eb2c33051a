/*
 * Shows the dialogs for creating, joining and reporting on servers, the pickers for people, the
 * member list and the server overview. The people come from shared example data: `people` wraps
 * them for the pickers and `row` for the member list, both using the member's name as id. Dialogs
 * sit inside `Behind`, which hands each one the function it uses to close. Callbacks do nothing or
 * resolve to true.
 */
import { NewRoomDialog } from '#storybook/src/components/app/people/new-room-dialog.tsx';
import { PeoplePicker } from '#storybook/src/components/app/people/people-picker.tsx';
import { AddServerDialog } from '#storybook/src/components/app/servers/add-server-dialog.tsx';
import { InviteDialog } from '#storybook/src/components/app/servers/invite-dialog.tsx';
import type { ServerMemberRow } from '#storybook/src/components/app/servers/member-menu.tsx';
import { ReportDialog } from '#storybook/src/components/app/servers/report-dialog.tsx';
import { ResetCodeDialog } from '#storybook/src/components/app/servers/reset-code-dialog.tsx';
import { ServerMembers } from '#storybook/src/components/app/servers/server-members.tsx';
import { ServerOverview } from '#storybook/src/components/app/settings/server-overview.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { Behind } from '#storybook/widgets/behind.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { daphne, endless, maud, pip, priya, tomasz, yusuf } from '#storybook/widgets/people.ts';

const nothing = () => {};
/**
 * Takes the place of actions that report back through a promise, such as creating, joining,
 * copying and sending; it succeeds immediately.
 */
const done = async () => true;

/**
 * With the name as id, two people of the same name would collide, so the names in this list have
 * to differ. The bot `pip` is not among them, because `NewRoomDialog` takes bots as a separate
 * list.
 */
const people = [maud, tomasz, yusuf, daphne, priya, endless].map((member) => ({
  id: member.name,
  member,
}));

/**
 * Starts from an ordinary member with no extra roles, no timeout and no guest mark, then lets
 * `more` override any of it. The id has to be built the same way as `meId` in the member list:
 * that is `maud.name`, which marks her row as the viewer's own.
 */
const row = (member: MemberLook, more: Partial<ServerMemberRow> = {}): ServerMemberRow => ({
  id: member.name,
  member,
  role: 'member',
  roles: [],
  timeout: null,
  guest: false,
  ...more,
});

/**
 * Fills the `invite` prop of `AddServerDialog`, so the dialog has a found server to show without a
 * lookup; its `onFind` does nothing.
 */
const INVITE = {
  serverId: 'harbour',
  name: 'Harbour Lane Workshop',
  inviter: 'Maud Okafor',
  members: 24,
  icon: null,
};

/**
 * Some props are deliberately unset: the reset code is undefined, as before one has been made, and
 * `PeoplePicker` gets no people together with `failed`, which shows a list that did not load. In
 * the member list yusuf keeps the role 'member' and is a moderator only through `roles`, while
 * tomasz is an admin through `role`. The timeout for daphne is worked out when the example runs,
 * at 3,600,000 ms or one hour ahead, so it is still running when first drawn.
 */
export const examples: Examples = {
  'Dialogs about servers': () => (
    <div className="flex flex-wrap gap-2">
      <Behind label="Create or join a server">
        {(onClose) => (
          <AddServerDialog
            defaultName="Maud's server"
            onCreate={done}
            onJoin={done}
            onCode={nothing}
            invite={INVITE}
            onFind={nothing}
            onClose={onClose}
          />
        )}
      </Behind>
      <Behind label="Invite people">
        {(onClose) => (
          <InviteDialog
            serverName="Harbour Lane Workshop"
            link="https://plenora.example/i/k7Qm2x"
            onSettings={nothing}
            onCopy={done}
            onClose={onClose}
          />
        )}
      </Behind>
      <Behind label="Make a reset code">
        {(onClose) => (
          <ResetCodeDialog name="Priya Raman" code={undefined} onCopy={done} onClose={onClose} />
        )}
      </Behind>
      <Behind label="Report a message">
        {(onClose) => (
          <ReportDialog
            subject="Joe's message"
            serverName="Harbour Lane Workshop"
            onSend={done}
            onClose={onClose}
          />
        )}
      </Behind>
    </div>
  ),

  'Dialogs to pick people': () => (
    <div className="flex flex-wrap gap-2">
      <Behind label="New chat">
        {(onClose) => (
          <NewRoomDialog
            people={people}
            bots={[{ id: 'pip', member: pip }]}
            onCreate={done}
            onClose={onClose}
          />
        )}
      </Behind>
      <Behind label="Add people">
        {(onClose) => (
          <PeoplePicker
            title="Add people to Soup on Fridays"
            description="They'll see the group's messages from before they joined."
            people={undefined}
            failed
            max={4}
            action={() => 'Add to group'}
            onPick={nothing}
            onClose={onClose}
          />
        )}
      </Behind>
    </div>
  ),

  'A server’s people': () => (
    <ServerMembers
      meId={maud.name}
      can={['can_kick', 'can_ban', 'can_timeout', 'can_manage_roles']}
      members={[
        row(maud, { role: 'owner' }),
        row(tomasz, { role: 'admin' }),
        row(yusuf, { roles: ['moderator'] }),
        row(daphne, { timeout: Date.now() + 3_600_000 }),
        row(endless),
      ]}
      bots={[
        { id: 'pip', member: pip, job: 'Keeps the list of tools', paused: true, canManage: true },
      ]}
      bans={[{ id: 'joe', name: 'Joe', reason: 'Took the band saw home, twice' }]}
      onOpen={nothing}
      onMessage={nothing}
      onRole={nothing}
      onTimeout={nothing}
      onRemove={nothing}
      onBan={nothing}
      onResetCode={nothing}
      onUnban={nothing}
    />
  ),

  'A server’s overview': () => (
    <div data-wide="" className="@container/settings grid gap-6">
      <ServerOverview
        serverName="Harbour Lane Workshop"
        owner
        icon={null}
        banner={null}
        transfer={{
          candidates: [{ id: 'tomasz', name: 'Tomasz Wójcik' }],
          onOffer: nothing,
          onWithdraw: nothing,
        }}
        onRename={done}
        onImage={nothing}
        onDelete={nothing}
      />
    </div>
  ),
};
