import axe from 'axe-core';
import { createElement, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import {
  AlertDialog,
  AlertDialogClose,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#weftkit/bindings/alert-dialog.tsx';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxList,
  ComboboxTrigger,
} from '#weftkit/bindings/combobox.tsx';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '#weftkit/bindings/hover-card.tsx';
import {
  Menu,
  MenuContent,
  MenuGroupLabel,
  MenuItem,
  MenuSeparator,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import {
  MenuCheckboxItem,
  MenuRadioGroup,
  MenuRadioItem,
} from '#weftkit/bindings/menu-checkable.tsx';
import {
  Popover,
  PopoverContent,
  PopoverTitle,
  PopoverTrigger,
} from '#weftkit/bindings/popover.tsx';
import {
  Select,
  SelectContent,
  SelectEmpty,
  SelectInput,
  SelectItem,
  SelectItemIndicator,
  SelectItemText,
  SelectList,
  SelectTrigger,
} from '#weftkit/bindings/select.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';
import { layerCount, layers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { modalRegistry } from '#weftkit/core/foundation/popups/page-behind/modal-registry.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/** Every popup of the kit as people would write it: a new one joins all tests by its entry here. */
const popups: Record<string, (controller: object) => ReactNode> = {
  dialog: (controller) => (
    <Dialog controller={controller}>
      <DialogTrigger>Rename</DialogTrigger>
      <DialogBackdrop />
      <DialogContent>
        <input aria-label="Name" />
        <DialogClose>Done</DialogClose>
      </DialogContent>
    </Dialog>
  ),
  'alert dialog': (controller) => (
    <AlertDialog controller={controller}>
      <AlertDialogTrigger>Delete</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogTitle>Delete it?</AlertDialogTitle>
        <AlertDialogDescription>It can't be brought back.</AlertDialogDescription>
        <AlertDialogClose>Keep</AlertDialogClose>
      </AlertDialogContent>
    </AlertDialog>
  ),
  menu: (controller) => (
    <Menu controller={controller}>
      <MenuTrigger>More</MenuTrigger>
      <MenuContent>
        <MenuItem shortcut="mod+c">Copy</MenuItem>
        <MenuCheckboxItem value="pin">Pin</MenuCheckboxItem>
        <MenuSeparator />
        <MenuRadioGroup defaultValue="all">
          <MenuGroupLabel>Notify</MenuGroupLabel>
          <MenuRadioItem value="all">Always</MenuRadioItem>
        </MenuRadioGroup>
        <MenuSub defaultOpen>
          <MenuSubTrigger>Share</MenuSubTrigger>
          <MenuSubContent>
            <MenuItem>Mail</MenuItem>
          </MenuSubContent>
        </MenuSub>
      </MenuContent>
    </Menu>
  ),
  popover: (controller) => (
    <Popover controller={controller}>
      <PopoverTrigger>Filter</PopoverTrigger>
      <PopoverContent>
        <PopoverTitle>Messages</PopoverTitle>
        <input aria-label="From" />
      </PopoverContent>
    </Popover>
  ),
  select: (controller) => (
    <Select controller={controller} defaultValue="b">
      <SelectTrigger aria-label="Sort by" />
      <SelectContent alignItemWithTrigger>
        <SelectInput aria-label="Search" />
        <SelectList>
          <SelectItem value="a">Name</SelectItem>
          <SelectItem value="b">
            <SelectItemText>Age</SelectItemText>
            <SelectItemIndicator>✓</SelectItemIndicator>
          </SelectItem>
        </SelectList>
        <SelectEmpty>Nothing</SelectEmpty>
      </SelectContent>
    </Select>
  ),
  combobox: (controller) => (
    <Combobox
      controller={controller}
      items={[{ type: 'group', label: 'A', items: ['Ada', 'Ali'] }]}
    >
      <ComboboxInput aria-label="Person" />
    </Combobox>
  ),
  'combobox with its field in the popup': (controller) => (
    <Combobox controller={controller} items={['Ada', 'Ali']}>
      <ComboboxTrigger>Person</ComboboxTrigger>
      <ComboboxContent>
        <ComboboxInput aria-label="Search people" />
        <ComboboxList />
        <ComboboxEmpty>Nobody</ComboboxEmpty>
      </ComboboxContent>
    </Combobox>
  ),
  'hover card': (controller) => (
    <HoverCard controller={controller}>
      <HoverCardTrigger href="#ada">Ada</HoverCardTrigger>
      <HoverCardContent>
        In 3 channels <a href="#write">Write</a>
      </HoverCardContent>
    </HoverCard>
  ),
  tooltip: (controller) => (
    <Tooltip controller={controller}>
      <TooltipTrigger>Save</TooltipTrigger>
      <TooltipContent>Keeps a draft</TooltipContent>
    </Tooltip>
  ),
};

function mountPopups(...names: string[]) {
  const controllers = names.map(createPopupController);
  const mounted = names.map((name, at) => popups[name]?.(controllers[at] ?? {}));
  mount(createElement('main', undefined, <h1>Page</h1>, ...mounted));
  return controllers;
}

test.each(Object.keys(popups))('nothing about an open %s keeps anybody out', async (name) => {
  const [popup] = mountPopups(name);
  popup?.setOpen(true);
  await expect.poll(() => document.querySelector(':popover-open')).not.toBeNull();
  await nextPicture();
  const { violations } = await axe.run();
  expect(violations.map((rule) => `${rule.help}: ${rule.nodes.map(({ html }) => html)}`)).toEqual(
    [],
  );
});

/** What popups may have changed in the page. */
const traces = () => ({
  layers: layers.stack.length + layers.listening.size,
  locks: modalRegistry.locks.size,
  inert: modalRegistry.inert.size + document.querySelectorAll('[inert]').length,
  shown: document.querySelectorAll(':popover-open').length,
  overflow: document.documentElement.style.overflow,
});
const NO_TRACES = { layers: 0, locks: 0, inert: 0, shown: 0, overflow: '' };

// A busy machine takes its time for so many.
const PATIENT = { timeout: 60_000 };

test.each(Object.keys(popups))('500 times a %s leave nothing behind', PATIENT, async (name) => {
  const [first, second] = mountPopups(name, name);
  const set = (popup: typeof first, open: boolean) => flushSync(() => popup?.setOpen(open));
  /** The second one opens over the first, which closes beneath it. */
  const round = async (wait?: () => Promise<unknown>) => {
    set(first, true);
    await wait?.();
    set(second, true);
    set(first, false);
    await wait?.();
    set(second, false);
  };
  await round(nextPicture);
  await expect.poll(traces).toEqual(NO_TRACES);
  const left = countLeftovers();

  // Submenus count as well. Mostly too quick to be seen, and sometimes long enough to freeze the page.
  const before = layerCount();
  for (let rounds = 0; layerCount() < before + 500; rounds++) {
    await round(rounds % 25 ? undefined : nextPicture);
  }
  await expect
    .poll(() => ({ ...traces(), ...left() }))
    .toEqual({
      ...NO_TRACES,
      listeners: 0,
      observers: 0,
    });
});

const nextPicture = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
