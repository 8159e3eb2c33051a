/** A menu in a dialog that was opened from another dialog, as a person meets it. */
import { useState } from 'react';
import { expect, test } from 'vitest';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import {
  Menu,
  MenuContent,
  MenuItem,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { holdKey, press, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const id = () => focused()?.id;
const shown = () => [...document.querySelectorAll(':popover-open')].map((popup) => popup.id);

const box = (left: number, top: number) =>
  ({ position: 'fixed', top, left, width: 200, height: 100 }) as const;

/** The roles of a server, each with a menu, in a dialog over the server's settings. */
function Settings() {
  const [roles, setRoles] = useState(['admin', 'guest']);
  const [presses, setPresses] = useState(0);
  const remove = (role: string) => setRoles(roles.filter((other) => other !== role));
  return (
    <main style={{ height: 3000 }}>
      <button type="button" id="behind" onClick={() => setPresses(presses + 1)}>
        {presses}
      </button>
      <p role="status">2 members</p>
      <Dialog>
        <DialogTrigger id="open-settings">Settings</DialogTrigger>
        <DialogBackdrop id="first-backdrop" />
        <DialogContent id="settings" style={box(300, 100)}>
          <DialogTitle>Settings</DialogTitle>
          <Dialog>
            <DialogTrigger id="open-roles">Roles</DialogTrigger>
            <DialogBackdrop id="backdrop" />
            <DialogContent id="roles" style={box(1080, 720)}>
              <DialogTitle>Roles</DialogTitle>
              <DialogClose id="done">Done</DialogClose>
              {roles.map((role) => (
                <Menu key={role}>
                  <MenuTrigger id={role}>{role}</MenuTrigger>
                  <MenuContent id={`${role}-menu`}>
                    <MenuItem>Rename</MenuItem>
                    <MenuSub>
                      <MenuSubTrigger id="colour">Colour</MenuSubTrigger>
                      <MenuSubContent id="colours">
                        <MenuItem id="red">Red</MenuItem>
                      </MenuSubContent>
                    </MenuSub>
                    <MenuItem id="remove" onSelect={() => remove(role)}>
                      Remove
                    </MenuItem>
                    <MenuItem id="ask" onSelect={() => Promise.resolve(role).then(remove)}>
                      Remove if the others agree
                    </MenuItem>
                  </MenuContent>
                </Menu>
              ))}
            </DialogContent>
          </Dialog>
        </DialogContent>
      </Dialog>
    </main>
  );
}

async function openRoles() {
  const { container } = mount(<Settings />);
  await press(find(container, '#open-settings'));
  await press(find(container, '#open-roles'));
  await expect.poll(id).toBe('done');
  return container;
}

test('Escape closes one at a time, however long it is held, and the focus goes back step by step', async () => {
  const container = await openRoles();
  await press(find(container, '#guest'));
  await expect.poll(id).toBe('guest-menu');
  await pressKeys('ArrowDown', 'ArrowDown', 'ArrowRight');
  await expect.poll(id).toBe('red');

  const steps = [[shown().at(-1), id()]];
  while (shown().length) {
    const release = await holdKey('Escape', 3);
    await release();
    steps.push([shown().at(-1), id()]);
  }
  expect(steps).toEqual([
    ['colours', 'red'],
    ['guest-menu', 'colour'],
    ['roles', 'guest'],
    ['settings', 'open-roles'],
    [undefined, 'open-settings'],
  ]);
});

test.each([
  { keys: ['Tab'], focus: 'done' },
  { keys: ['ArrowDown', 'ArrowDown', 'ArrowRight', 'Tab'], focus: 'done' },
  { keys: ['Shift+Tab'], focus: 'admin' },
])('$keys closes the menu and stays in the dialog on top', async ({ keys, focus }) => {
  const container = await openRoles();
  await press(find(container, '#guest'));
  await expect.poll(id).toBe('guest-menu');
  await pressKeys(...keys);
  await expect.poll(id).toBe(focus);
  expect(shown().at(-1)).toBe('roles');
});

test('the focus goes to a neighbour of what opened the menu and is gone', async () => {
  const container = await openRoles();
  for (const [role, item, neighbour] of [
    ['admin', 'remove', 'guest'],
    ['guest', 'ask', 'done'],
  ]) {
    await press(find(container, `#${role}`));
    await press(find(container, `#${item}`));
    await expect.poll(id).toBe(neighbour);
  }
});

test('the page behind stays as it is: no scrolling, no press, nothing read out but its news', async () => {
  const container = await openRoles();
  const behind = find(container, '#behind');
  await press(find(container, '#guest'));
  await expect.poll(() => heard(behind)).toBeUndefined();
  expect(await heard(find(container, '#open-roles'))).toBeUndefined();
  expect(await heard(find(container, '[role=status]'))).toMatchObject({ role: 'status' });
  expect(await heard(find(container, '#guest-menu'))).toMatchObject({
    role: 'menu',
    name: 'guest',
  });

  await turnWheel({ x: 900, y: 300 }, { y: 300 });
  expect(scrollY).toBe(0);
  await press(behind);
  await expect.poll(shown).toEqual(['first-backdrop', 'settings']);
  expect(behind.textContent).toBe('0');
});

test('a menu and its submenu open to where there is room', async () => {
  const container = await openRoles();
  await press(find(container, '#guest'));
  await press(find(container, '#colour'));
  const boxOf = (part: string) => find(container, part).getBoundingClientRect();
  await expect.poll(() => boxOf('#guest-menu').bottom).toBeLessThan(boxOf('#guest').top);
  const item = boxOf('#colour');
  await expect.poll(() => boxOf('#colours').right).toBeCloseTo(item.left, 0);
  expect(boxOf('#red').top).toBeCloseTo(item.top, 0);
});

test('Tab from a menu stays in its dialog also where both were given a container', async () => {
  const { container } = mount(
    <Dialog defaultOpen container={document.body}>
      <DialogContent>
        <input id="name" aria-label="Name" />
        <Menu items={['Copy']}>
          <MenuTrigger id="more">More</MenuTrigger>
        </Menu>
      </DialogContent>
    </Dialog>,
  );
  expect(container.querySelector('#more')).toBeNull();
  await press(find(document, '#more'));
  await pressKeys('Tab');
  expect([id(), document.querySelector('[role=menu]')]).toEqual(['name', null]);
});
