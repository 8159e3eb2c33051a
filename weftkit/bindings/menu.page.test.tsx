import { expect, test } from 'vitest';
import {
  Menu,
  MenuContent,
  MenuItem,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

const id = () => focused()?.id;

/** Two commands, the sharing ones in a menu of their own. */
function MessageMenu({ onAction }: { onAction?: (value: string) => void }) {
  return (
    <Menu onAction={onAction}>
      <MenuTrigger id="more">More</MenuTrigger>
      <MenuContent id="menu">
        <MenuItem id="copy" value="copy">
          Copy text
        </MenuItem>
        <MenuItem id="pin" value="pin" disabled>
          Pin
        </MenuItem>
        <MenuSub>
          <MenuSubTrigger id="share">Share</MenuSubTrigger>
          <MenuSubContent id="places">
            <MenuItem id="mail" value="mail">
              Mail
            </MenuItem>
            <MenuItem id="link" value="link">
              Link
            </MenuItem>
          </MenuSubContent>
        </MenuSub>
        <MenuItem id="delete" value="delete">
          Delete
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}

test.each([
  { keys: 'Enter', focus: 'copy' },
  { keys: 'Space', focus: 'copy' },
  { keys: 'ArrowDown', focus: 'copy' },
  { keys: 'ArrowUp', focus: 'delete' },
  { keys: 'ArrowDown ArrowDown', focus: 'pin' },
  { keys: 'ArrowDown ArrowUp', focus: 'delete' },
  { keys: 'ArrowDown End', focus: 'delete' },
  { keys: 'ArrowUp ArrowDown', focus: 'copy' },
  { keys: 'ArrowUp Home', focus: 'copy' },
  { keys: 'ArrowDown s', focus: 'share' },
  { keys: 'ArrowDown s ArrowRight', focus: 'mail' },
  { keys: 'ArrowDown s Enter', focus: 'mail' },
  { keys: 'ArrowDown s ArrowRight ArrowDown', focus: 'link' },
  { keys: 'ArrowDown s ArrowRight ArrowLeft', focus: 'share' },
  { keys: 'ArrowDown s ArrowRight Escape', focus: 'share' },
  { keys: 'ArrowDown s ArrowRight Escape Escape', focus: 'more' },
  { keys: 'ArrowDown Escape', focus: 'more' },
  { keys: 'ArrowDown Tab', focus: 'after' },
  { keys: 'ArrowDown s ArrowRight Tab', focus: 'after' },
  { keys: 'ArrowDown Shift+Tab', focus: 'before' },
  { keys: 'ArrowDown Enter', focus: 'more' },
])('$keys leads to $focus', async ({ keys, focus }) => {
  const { container } = mount(
    <>
      <button type="button" id="before" />
      <MessageMenu />
      <button type="button" id="after" />
    </>,
  );
  find(container, '#more').focus();
  for (const key of keys.split(' ')) {
    const before = id();
    await pressKeys(key);
    await expect.poll(id).not.toBe(before);
  }
  expect(id()).toBe(focus);
});
