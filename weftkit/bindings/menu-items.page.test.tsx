/** What the items of a menu do. */
import { type MouseEvent, useState } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import {
  Menu,
  MenuContent,
  MenuGroupLabel,
  MenuItem,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import {
  MenuCheckboxItem,
  MenuItemIndicator,
  MenuRadioGroup,
  MenuRadioItem,
} from '#weftkit/bindings/menu-checkable.tsx';
import type { MenuData } from '#weftkit/core/components/menu/menu-data.ts';
import type { MenuApi } from '#weftkit/core/components/menu/menu-types.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, findSoon } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

const isOpen = () => document.querySelector('[role=menu]') !== null;

test.each([
  { name: 'closes the menu and tells it', item: {}, open: false, told: ['pin'] },
  { name: 'may leave it open', item: { closeOnSelect: false }, open: true, told: ['pin'] },
  {
    name: 'may keep it for itself',
    item: { onSelect: (event: Event) => event.preventDefault() },
    open: true,
    told: [],
  },
  { name: 'does nothing while disabled', item: { disabled: true }, open: true, told: [] },
])('an item $name', async ({ item, open, told }) => {
  for (const choose of [(el: Element) => press(el), () => pressKeys('Enter')]) {
    const actions: string[] = [];
    const { container, unmount } = mount(
      <Menu onAction={(value) => actions.push(value)}>
        <MenuTrigger>More</MenuTrigger>
        <MenuContent>
          <MenuItem value="pin" {...item}>
            Pin
          </MenuItem>
        </MenuContent>
      </Menu>,
    );
    find(container, 'button').focus();
    await pressKeys('ArrowDown');
    const pin = find(container, '[role=menuitem]');
    await expect.poll(() => pin.dataset.highlighted).toBe('');
    await choose(pin);
    expect([isOpen(), actions]).toEqual([open, told]);
    unmount();
  }
});

test('an item that takes its time is busy, shows what went wrong, and closes the menu in the end', async () => {
  const said = hearAnnouncements();
  const tries: PromiseWithResolvers<void>[] = [];
  const onAction = () => {
    const work = Promise.withResolvers<void>();
    tries.push(work);
    return work.promise;
  };
  const { container } = mount(
    <Menu onAction={onAction} pendingAnnouncement="Deleting">
      <MenuTrigger>More</MenuTrigger>
      <MenuContent>
        <MenuItem value="delete">
          {({ error }) => (error instanceof Error ? error.message : 'Delete')}
        </MenuItem>
      </MenuContent>
    </Menu>,
  );
  await press(find(container, 'button'));
  const item = await findSoon(container, '[role=menuitem]');
  await press(item);
  await press(item);
  expect([item.ariaBusy, item.ariaDisabled]).toEqual(['true', 'true']);
  await expect.poll(() => said).toEqual(['Deleting']);
  tries[0]?.reject(new Error('Not yours'));
  await expect.poll(() => item.textContent).toBe('Not yours');

  await press(item);
  tries[1]?.resolve();
  await expect.poll(isOpen).toBe(false);
  expect(tries).toHaveLength(2);

  await press(find(container, 'button'));
  await press(await findSoon(container, '[role=menuitem]'));
  await pressKeys('Escape', 'Enter');
  tries[2]?.resolve();
  await tries[2]?.promise;
  await expect.poll(() => find(container, '[role=menuitem]').ariaBusy).toBe(null);
  expect(isOpen()).toBe(true);
});

test('a link is followed by a key as by a press, and a router may take it over', async () => {
  const actions: string[] = [];
  const follow = (event: MouseEvent) => {
    event.preventDefault();
    actions.push('followed');
  };
  const { container } = mount(
    <Menu onAction={(value) => actions.push(value)}>
      <MenuTrigger>More</MenuTrigger>
      <MenuContent>
        <MenuItem
          value="home"
          render={
            <a href="/home" onClick={follow}>
              Home
            </a>
          }
        />
      </MenuContent>
    </Menu>,
  );
  find(container, 'button').focus();
  await pressKeys('Enter', 'Enter');
  await expect.poll(isOpen).toBe(false);
  await pressKeys('Enter');
  await press(await findSoon(container, 'a'));
  await expect.poll(isOpen).toBe(false);
  expect(actions).toEqual(['followed', 'home', 'followed', 'home']);
});

function Notifications() {
  const [sound, setSound] = useState(false);
  return (
    <Menu defaultOpen>
      <MenuTrigger>Notify</MenuTrigger>
      <MenuContent>
        <MenuCheckboxItem value="sound" checked={sound} onCheckedChange={setSound}>
          Sound
          <MenuItemIndicator>on</MenuItemIndicator>
        </MenuCheckboxItem>
        <MenuCheckboxItem value="badge" defaultChecked closeOnSelect>
          Badge
        </MenuCheckboxItem>
        {['Messages', 'Calls'].map((name) => (
          <MenuRadioGroup key={name} defaultValue="all">
            <MenuGroupLabel>{name}</MenuGroupLabel>
            <MenuRadioItem value="all">
              All <MenuItemIndicator>chosen</MenuItemIndicator>
            </MenuRadioItem>
            <MenuRadioItem value="none">
              None <MenuItemIndicator>chosen</MenuItemIndicator>
            </MenuRadioItem>
          </MenuRadioGroup>
        ))}
      </MenuContent>
    </Menu>
  );
}

test('checkbox items and radio groups keep their values, and the menu stays open', async () => {
  const { container } = mount(<Notifications />);
  const item = (name: string) => {
    const items = [...container.querySelectorAll<HTMLElement>('[role^=menuitem]')];
    return items.find(({ textContent }) => textContent.startsWith(name)) ?? container;
  };
  expect(await heard(item('Sound'))).toMatchObject({ role: 'menuitemcheckbox', checked: false });
  await press(item('Sound'));
  expect(await heard(item('Sound'))).toMatchObject({ checked: true });
  expect(item('Sound').textContent).toBe('Soundon');

  await press(item('None'));
  const groups = [...container.querySelectorAll('[role=group]')];
  expect(groups.map((group) => group.textContent)).toEqual([
    'MessagesAll None chosen',
    'CallsAll chosenNone ',
  ]);
  expect(await heard(groups[1] ?? container)).toMatchObject({ role: 'group', name: 'Calls' });

  await press(item('Badge'));
  await expect.poll(isOpen).toBe(false);
  await press(find(container, 'button'));
  await expect.poll(async () => (await heard(item('Badge')))?.checked).toBe(false);
});

function Members() {
  const [members, setMembers] = useState(['Ana', 'Björk', 'Clara']);
  return (
    <Menu>
      <MenuTrigger>Members</MenuTrigger>
      <MenuContent>
        {members.map((member) => (
          <MenuItem
            key={member}
            closeOnSelect={false}
            onSelect={() => setMembers(members.filter((other) => other !== member))}
          >
            {member}
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>
  );
}

test('the keys still reach a menu whose current item is gone', async () => {
  const { container } = mount(<Members />);
  find(container, 'button').focus();
  await pressKeys('ArrowDown', 'ArrowDown', 'Enter');
  await expect.poll(() => focused()?.role).toBe('menu');
  await pressKeys('ArrowDown');
  expect(focused()?.textContent).toBe('Ana');
});

const data: MenuData = [
  'Reply',
  { value: 'copy', label: 'Copy', shortcut: 'mod+shift+c' },
  { type: 'separator' },
  {
    type: 'submenu',
    label: 'Notify',
    items: [
      { type: 'checkbox', value: 'sound', label: 'Sound' },
      {
        type: 'radio-group',
        name: 'from',
        label: 'From',
        items: [
          { value: 'all', label: 'Everybody' },
          { value: 'friends', label: 'Friends' },
        ],
      },
    ],
  },
  { type: 'group', label: 'Danger', items: [{ value: 'delete', label: 'Delete', disabled: true }] },
];

test('a menu made of data tells everything through its root', async () => {
  const told: unknown[] = [];
  const { container } = mount(
    <Menu
      items={data}
      onAction={(value) => told.push(value)}
      onCheckedChange={(checked, { value }) => told.push([value, checked])}
      onValueChange={(value, { group }) => told.push([group, value])}
    >
      <MenuTrigger>More</MenuTrigger>
    </Menu>,
  );
  await pressKeys('Control+Shift+C');
  expect([told, isOpen()]).toEqual([['copy'], false]);

  await press(find(container, 'button'));
  await expect
    .poll(() => container.textContent)
    .toBe('MoreReplyCopy\u2066Ctrl+Shift+C\u2069NotifyDangerDelete');
  await pressKeys('n', 'ArrowRight', 'Enter', 'f', 'Enter', 'ArrowLeft', 'Home', 'Enter');
  expect(told.slice(1)).toEqual([['sound', true], ['from', 'friends'], 'Reply']);
});

const OwnContent = () => <MenuContent>Own</MenuContent>;

test('a content deep in the children takes the place of the one made of data', () => {
  const { container } = mount(
    <Menu items={data} defaultOpen>
      <OwnContent />
    </Menu>,
  );
  expect(container.textContent).toBe('Own');
});

test('a trigger elsewhere opens the menu of its controller', async () => {
  const controller = createController<MenuApi>();
  const page = (mounted: boolean) => (
    <>
      <MenuTrigger controller={controller}>More</MenuTrigger>
      {mounted && <Menu items={['Reply']} controller={controller} />}
    </>
  );
  const { container, update } = mount(page(false));
  await press(find(container, 'button'));
  expect(isOpen()).toBe(false);
  update(page(true));
  await press(find(container, 'button'));
  await expect.poll(isOpen).toBe(true);
});

test.each([
  {
    part: <MenuRadioItem value="a" />,
    message: '<MenuRadioItem> must be used inside <MenuRadioGroup>.',
  },
  {
    part: <MenuItemIndicator />,
    message: '<MenuItemIndicator> must be used inside a checkbox or radio item.',
  },
  {
    part: <MenuGroupLabel />,
    message: '<MenuGroupLabel> must be used inside <MenuGroup> or <MenuRadioGroup>.',
  },
])('$message', ({ part, message }) => {
  expect(() => renderToString(<Menu>{part}</Menu>)).toThrow(message);
});
