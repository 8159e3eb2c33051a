import type { ReactNode } from 'react';
import { type Figure, median } from '#bench/figure.ts';
import { painted, timed } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#weftkit/bindings/menu.tsx';

const OPENINGS = 10;
const names = Array.from({ length: 200 }, (_, index) => `Channel ${index}`);

const kitMenu = (
  <Menu>
    <MenuTrigger>Move to</MenuTrigger>
    <MenuContent>
      {names.map((name) => (
        <MenuItem key={name} value={name}>
          {name}
        </MenuItem>
      ))}
    </MenuContent>
  </Menu>
);

/** The browser's own popover around the same list, without keys, roles or a highlight. */
const plainMenu = (
  <>
    <button type="button" popoverTarget="plain">
      Move to
    </button>
    <div id="plain" popover="auto">
      {names.map((name) => (
        <div key={name}>{name}</div>
      ))}
    </div>
  </>
);

/** What each opening takes, from the click until its picture is there. */
async function openAgainAndAgain(content: ReactNode) {
  const { container, unmount } = mount(content);
  const trigger = container.querySelector('button');
  // Nobody presses a button before they have seen it.
  await painted();
  await new Promise((done) => requestIdleCallback(done));

  const times: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    times.push(await timed(() => trigger?.click()));
    if (!container.querySelector(':popover-open')) throw new Error('The menu is not open');
    trigger?.click();
    await painted();
  }
  unmount();
  return times;
}

/** A person has 50 ms before they feel that they wait for the menu. */
export default async function openMenu(): Promise<Figure[]> {
  // First, since the client has rendered a lot before anybody opens a menu.
  const bare = await openAgainAndAgain(plainMenu);
  const ours = await openAgainAndAgain(kitMenu);
  return [
    {
      name: 'open a menu of 200 items, painted',
      ours: median(ours),
      bare: median(bare),
      unit: 'ms',
    },
    { name: 'the slowest opening', ours: Math.max(...ours), bare: Math.max(...bare), unit: 'ms' },
  ];
}
