/*
 * Follows direct messages through the whole workspace: the friends page, a person's card,
 * blocking, and the life of a group. The window belongs to ann, while bob acts through his own
 * link to the backend. Most steps go through the visible controls, and the backend is asked
 * directly where the screen alone couldn't prove that a change was saved.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { expectChannel } from '#src/workspace/awaited.ts';
import { openHome, openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const main = page.getByRole('main');
/**
 * Kept to the navigation, because the same name also stands in the list of members and in
 * headings.
 */
const row = (name: string) =>
  page.getByRole('navigation', { name: 'Places' }).getByRole('button', { name, exact: true });
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });

/**
 * Waits for the heading, so a test that starts here doesn't press before the page is there.
 */
async function openFriends() {
  const opened = await openWorkspace();
  openHome();
  await expect.element(main.getByRole('heading', { name: 'Friends' })).toBeVisible();
  return opened;
}

test('a friend is a press away, ready to be written to, and can be blocked', async () => {
  await openFriends();
  const friend = page.getByRole('button', { name: 'Message bob' });
  await press(page.getByRole('tab', { name: 'All' }));
  await expect.element(friend).toBeVisible();
  // He has no window open.
  await press(page.getByRole('tab', { name: 'Online' }));
  // Bob was just seen under "All", so his absence here is due to the tab and not to a list that is
  // still loading.
  await expect.element(friend).not.toBeInTheDocument();
  await press(page.getByRole('tab', { name: 'All' }));
  await press(friend);
  await expect.element(main.getByRole('heading', { name: 'bob', level: 1 })).toBeVisible();
  const field = page.getByRole('textbox', { name: 'Message @bob' });
  await expect.element(field).toHaveFocus();
  // The conversation is open already. Choosing it again from the card must still close the card
  // and bring the focus back to the field.
  await press(page.getByRole('complementary').getByRole('button', { name: 'bob' }));
  await press(page.getByRole('button', { name: 'Message @bob' }));
  await expect.element(field).toHaveFocus();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await press(row('bob'), { button: 'right' });
  await press(item('Block'));
  await expect.element(page.getByText('Blocked @bob')).toBeVisible();
  await press(page.getByRole('button', { name: 'Chat options' }));
  // Blocked from the row's menu, read from the header's: both have to follow the same state.
  await expect.element(item('Unblock @bob')).toBeVisible();
});

test('a conversation that is still on its way shows no friends in its place', async () => {
  await openFriends();
  // No conversation in the list has this id, so it has to be announced before it is opened.
  // Otherwise a loaded list without it would bring up the friends page.
  expectChannel('new');
  openPlace({ room: 'dm:new' });
  await expect.element(main.getByRole('heading', { name: 'Friends' })).not.toBeInTheDocument();
});

test("the card in the list of members closes when its person's conversation opens", async () => {
  await openWorkspace();
  const card = page.getByRole('dialog', { name: 'bob' });
  // The locator above is looked up anew at each use, so it can be defined before the card exists.
  await press(page.getByRole('complementary').getByRole('button', { name: 'bob' }));
  await press(card.getByRole('button', { name: 'Message @bob' }));
  await expect.element(page.getByRole('textbox', { name: 'Message @bob' })).toHaveFocus();
  await expect.element(card).not.toBeInTheDocument();
});

test('nobody can write to themselves or block themselves from their own card', async () => {
  await openWorkspace({ channels: ['boats'] });
  const people = page.getByRole('complementary', { name: 'Members' });
  await press(people.getByRole('button', { name: 'ann' }));
  const card = page.getByRole('dialog', { name: 'ann' });
  await expect.element(card).toHaveTextContent('@ann');
  // This looks once and doesn't wait. The text is awaited first, since a card that isn't there yet
  // would have no such buttons either.
  expect(card.getByRole('button', { name: /Message|Block/ }).elements()).toEqual([]);
});

test('a group is renamed, called after its people again, and left', async () => {
  const { bob, ann } = await openFriends();
  // Made without a name, so ann sees the group under the name of the other person in it, "bob".
  await bob.dms.createGroup({ userIds: [ann.id] });
  await press(row('bob'));
  const rename = async () => {
    // The second renaming follows right after the first, whose dialog may still be closing.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    // The title of an open group is itself the button for its menu.
    await press(main.getByRole('heading', { level: 1 }).getByRole('button'));
    await press(item('Rename group'));
    await expect.element(page.getByRole('textbox', { name: 'Rename group' })).toHaveFocus();
  };

  await rename();
  await type('Lake');
  await pressKeys('Enter');
  await expect.element(row('Lake')).toBeVisible();
  // Bob's list proves that the name reached the backend and not just ann's window.
  await expect.poll(async () => (await bob.dms.list())[0]?.user.name).toBe('Lake');

  await rename();
  // An empty name is allowed here and gives the group back the name of its people.
  await pressKeys('Control+a', 'Delete', 'Enter');
  await expect.element(row('bob')).toBeVisible();

  await press(row('bob'), { button: 'right' });
  await press(item('Leave group'));
  // The menu item and the button that confirms share their words; the role tells them apart.
  await press(page.getByRole('button', { name: 'Leave group' }));
  // The group that was left was the open one, so its place is given up for the friends page.
  await expect.element(main.getByRole('heading', { name: 'Friends' })).toBeVisible();
  expect(await rpc.dms.list()).toEqual([]);
});
