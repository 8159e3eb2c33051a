/*
 * Checks the member list in a browser: which moderation items each kind of viewer gets for each
 * kind of person, and how a very long list is drawn and walked through with Tab. `row` builds the
 * people and `People` mounts the list with all permissions and idle callbacks, so differences
 * between the menus come from who the viewer and the other person are, not from `can`.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { PERMISSIONS } from '#backend/permission-names/index.ts';
import type { ServerMemberRow } from '#storybook/src/components/app/servers/member-menu.tsx';
import { ServerMembers } from '#storybook/src/components/app/servers/server-members.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const NOBODY = () => {};
/**
 * A plain member unless `more` says otherwise; it is spread last so that it wins over the
 * defaults. The id doubles as the name, which the tests look buttons up by.
 */
const row = (id: string, more: Partial<ServerMemberRow> = {}): ServerMemberRow => ({
  id,
  member: { name: id },
  role: 'member',
  roles: [],
  timeout: null,
  guest: false,
  ...more,
});
/**
 * The member's timeout ends an hour from now, so it is still running during the test and the menu
 * offers "Remove timeout" in place of "Time out".
 */
const rows = [
  row('owner', { role: 'owner' }),
  row('admin', { role: 'admin' }),
  row('other admin', { role: 'admin' }),
  row('moderator', { roles: ['moderator'] }),
  row('member', { timeout: Date.now() + 3_600_000 }),
  row('guest', { guest: true }),
];
const People = ({ me, members }: { me: string; members: ServerMemberRow[] }) => (
  <ServerMembers
    meId={me}
    can={PERMISSIONS}
    members={members}
    onMessage={NOBODY}
    onRole={NOBODY}
    onTimeout={NOBODY}
    onRemove={NOBODY}
    onBan={NOBODY}
    onUnban={NOBODY}
    onResetCode={NOBODY}
  />
);
/**
 * What the timed-out member's menu holds for viewers who moderate; the role items are put before
 * it where the viewer may change roles.
 */
const ALL = 'Make a reset code, Remove timeout, Remove, Ban';

// An undefined entry means that there must be no menu button at all, not an empty menu.
test.each([
  {
    me: 'owner',
    menus: {
      admin: 'Remove admin, Make moderator, Make a reset code, Time out, Remove, Ban',
      moderator: 'Make admin, Remove moderator, Make a reset code, Time out, Remove, Ban',
      member: `Make admin, Make moderator, ${ALL}`,
      guest: 'Make admin, Make moderator, Time out, Remove, Ban',
    },
  },
  {
    me: 'admin',
    menus: {
      owner: undefined,
      'other admin': undefined,
      moderator: 'Remove moderator, Make a reset code, Time out, Remove, Ban',
      member: `Make moderator, ${ALL}`,
    },
  },
  { me: 'moderator', menus: { admin: undefined, member: ALL } },
  {
    me: 'member',
    menus: { member: undefined, moderator: undefined, guest: 'Time out, Remove, Ban' },
  },
])('what $me may do about others', async ({ me, menus }) => {
  mount(<People me={me} members={rows} />);
  for (const [name, items] of Object.entries(menus)) {
    const menu = page.getByRole('button', { name: `Moderate ${name}`, exact: true });
    if (items === undefined) {
      expect(menu.query(), name).toBeNull();
      continue;
    }
    // Items are looked up on the whole page, so Escape has to close this menu before the next one
    // opens.
    await press(menu);
    const shown = page.getByRole('menuitem').elements();
    expect(shown.map(({ textContent }) => textContent).join(', '), name).toBe(items);
    await pressKeys('Escape');
  }
});

test('of a thousand people those near the view are drawn, and Tab goes on through them', async () => {
  const crowd = Array.from({ length: 1_000 }, (_, index) => row(`p${index}`));
  mount(
    <div style={{ height: 400, overflowY: 'auto' }}>
      <People me="p0" members={crowd} />
    </div>,
  );
  // Without `exact`, "Message p1" would match "Message p10" as well.
  await press(page.getByRole('button', { name: 'Message p1', exact: true }));
  expect(page.getByRole('listitem').elements().length).toBeLessThan(50);
  // Rows here have two stops, Message and the menu, as no `onOpen` is passed for a Permissions
  // button. Two Tabs from p1 thus land on p2, and the last round reaches p30.
  for (let at = 1; at < 30; at++) {
    await pressKeys('Tab', 'Tab');
    const next = page.getByRole('button', { name: `Message p${at + 1}`, exact: true });
    await expect.element(next).toHaveFocus();
  }
});
