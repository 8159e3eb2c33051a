/*
 * Mounts the two permission screens in a real browser and checks them through their accessible
 * names. Fixed grants go in, the switches and rows that result are compared with tables, and the
 * callbacks push what they get into an array. That array shows both what was reported and what was
 * held back until a question was answered. The callbacks never feed new grants back, so the props
 * stay as they were mounted.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { PERMISSIONS, type PermissionName } from '#backend/permission-names/index.ts';
import type { PermissionGrant } from '#backend/records/server.ts';
import {
  type AccessTarget,
  MemberAccess,
} from '#storybook/src/components/app/servers/member-access.tsx';
import { RolesPage } from '#storybook/src/components/app/servers/roles-page.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * The subject says who holds the permission: `server:s#member` stands for all members of server s,
 * and `user:p` for one person.
 */
const grant = (permission: PermissionName, subject: string): PermissionGrant => ({
  permission,
  subject,
});

/**
 * Finds the confirmation question, whichever one is open at the time.
 */
const ask = () => page.getByRole('alertdialog');

test('what members hold, moderators hold, and only weighty permissions are asked about', async () => {
  // Each change is kept as one string, such as "can_kick member false", so that order and
  // arguments are compared together.
  const changes: unknown[] = [];
  mount(
    <RolesPage
      serverId="s"
      permissions={['can_kick', 'can_ban', 'can_publish_apps', 'can_spend_server_credits']}
      grants={[grant('can_kick', 'server:s#member'), grant('can_ban', 'server:s#moderator')]}
      editable={(permission) => permission !== 'can_ban'}
      onChange={(...change) => changes.push(change.join(' '))}
    />,
  );
  // Matching the whole name keeps a switch from being taken for another whose name contains it.
  const cell = (name: string) => page.getByRole('switch', { name, exact: true });
  // Each entry gives the switch's name, whether it is on and whether it can be changed. Moderators
  // show "Remove people" as on though only members were granted it, and locked, because they hold
  // it as members. Both switches for banning are locked by `editable`.
  for (const [name, on, free] of [
    ['Remove people for members', true, true],
    ['Remove people for moderators', true, false],
    ['Ban people for moderators', true, false],
    ['Ban people for members', false, false],
    ["Ban people for the owner, can't change", true, false],
    ['Spend server credits for members', false, true],
  ] as const) {
    const { ariaChecked } = cell(name).element();
    expect([ariaChecked, !cell(name).element().matches(':disabled')], name).toEqual([
      `${on}`,
      free,
    ]);
  }

  // The first press is reported at once, while publishing apps opens a question. The list
  // therefore holds only the first change until "Turn on" is pressed.
  await press(cell('Remove people for members'));
  await press(cell('Publish apps for members'));
  await expect.element(ask()).toHaveAccessibleName('Let members publish apps?');
  expect(changes).toEqual(['can_kick member false']);
  await press(ask().getByRole('button', { name: 'Turn on' }));
  await expect.element(ask()).not.toBeInTheDocument();
  expect(changes.slice(1)).toEqual(['can_publish_apps member true']);
});

/**
 * A moderator to begin with; the cases below override only what differs.
 */
const person: AccessTarget = { id: 'p', name: 'Priya', role: 'member', moderator: true };
/**
 * Every role is allowed here, so a switch missing from a case is missing because of the target.
 */
const ALL_ROLES = { admin: true, moderator: true, billingAdmin: true };

// `rows` lists the permissions held with their sources, and `roles` the switches offered. Nobody
// was granted "Make bots", so it appears only for the admin and the owner, whose role brings it.
// The owner gets no switches at all, and the bot none for billing.
test.each<{ name: string; target: AccessTarget; self?: boolean; rows: string[]; roles: string[] }>([
  {
    name: 'a moderator',
    target: person,
    rows: ['Remove people: Given to Priya alone · From Members', 'Ban people: From Moderator'],
    roles: ['Admin', 'Moderator', 'Billing admin'],
  },
  {
    name: 'an admin',
    target: { ...person, role: 'admin' },
    rows: ['Remove people: From Admin', 'Ban people: From Admin', 'Make bots: From Admin'],
    roles: ['Admin', 'Billing admin'],
  },
  {
    name: 'the owner',
    target: { ...person, role: 'owner' },
    rows: ['Remove people: From Owner', 'Ban people: From Owner', 'Make bots: From Owner'],
    roles: [],
  },
  {
    name: 'a bot',
    target: { ...person, moderator: false, bot: true },
    rows: ['Remove people: Given to Priya alone · From Members'],
    roles: ['Admin', 'Moderator'],
  },
])('$name shows where each permission comes from', ({ target, rows, roles }) => {
  // Removing people is granted twice, to the person and to all members, so that one row has to
  // name both sources.
  const { container } = mount(
    <MemberAccess
      serverId="s"
      target={target}
      permissions={['can_kick', 'can_ban', 'can_create_bots']}
      grants={[
        grant('can_kick', 'user:p'),
        grant('can_kick', 'server:s#member'),
        grant('can_ban', 'server:s#moderator'),
      ]}
      self={false}
      roles={ALL_ROLES}
      onRole={() => {}}
      onGrant={() => {}}
    />,
  );
  const shown = [...container.querySelectorAll('section:nth-of-type(2) [data-slot=setting-row]')];
  // Joins the texts of a row's spans with a colon, which gives "Ban people: From Moderator".
  const texts = (row: Element) => [...row.querySelectorAll('span')].map((one) => one.textContent);
  expect(shown.map((row) => texts(row).join(': '))).toEqual(rows);
  // Switches are compared by their visible labels and in order, so a surplus one fails the test as
  // well.
  const switches = page.getByRole('switch').elements();
  expect(switches.map((one) => (one as HTMLButtonElement).labels[0]?.textContent)).toEqual(roles);
});

test('a person gets a permission at once, and an admin role after a question', async () => {
  const done: unknown[] = [];
  mount(
    <MemberAccess
      serverId="s"
      target={{ ...person, moderator: false }}
      permissions={PERMISSIONS}
      grants={[]}
      self={false}
      roles={ALL_ROLES}
      editable={(permission) => permission === 'can_kick'}
      onRole={(...role) => done.push(role.join(' '))}
      onGrant={(...given) => done.push(given.join(' '))}
    />,
  );
  // With no grants and no role, the page says so in words.
  await expect
    .element(page.getByText('Priya can read and talk here, and nothing more.'))
    .toBeVisible();
  await press(page.getByRole('combobox', { name: 'Permission to give Priya' }));
  await press(page.getByRole('option', { name: 'Remove people' }));
  await press(page.getByRole('button', { name: 'Give', exact: true }));
  await press(page.getByRole('switch', { name: 'Moderator' }));
  // Unlike Moderator just before, Admin asks first. Cancelling must leave no trace, so `done` ends
  // with two entries and none for admin.
  await press(page.getByRole('switch', { name: 'Admin', exact: true }));
  await expect.element(ask()).toHaveAccessibleName('Make Priya an admin?');
  await press(ask().getByRole('button', { name: 'Cancel' }));
  await expect.element(ask()).not.toBeInTheDocument();
  expect(done).toEqual(['can_kick true', 'moderator true']);
});
