/*
 * Turns the core menu definition into React components, written out by hand or drawn from a list
 * of data. Menu sets up the root that the parts inside it look up, and fills in a content of its
 * own when it got items but no MenuContent. MenuItems walks the data through renderEntry, which
 * goes back to MenuItems for groups and submenus, so nesting follows the data. A submenu is the
 * same menu with the API of the one around it as its parent.
 */
import { type ReactNode, useId } from 'react';
import { hasChild } from '#weftkit/bindings/child-tree.ts';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { FirstRows } from '#weftkit/bindings/first-rows.tsx';
import { followedBy } from '#weftkit/bindings/followed-by.tsx';
import {
  MenuCheckboxItem,
  MenuRadioGroup,
  MenuRadioItem,
  useRadioGroup,
} from '#weftkit/bindings/menu-checkable.tsx';
import { useFeaturePart } from '#weftkit/bindings/menu-feature.ts';
import { Placed, usePlaceContent, usePlacedContent } from '#weftkit/bindings/placed-content.tsx';
import {
  PlainTrigger,
  popupRender,
  sheetViewport,
  useConnected,
} from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { sharesProps, useAround, useHandle } from '#weftkit/bindings/scope.tsx';
import { menuContextTrigger } from '#weftkit/core/components/menu/context-trigger.ts';
import { menu } from '#weftkit/core/components/menu/menu.ts';
import type { MenuData } from '#weftkit/core/components/menu/menu-data.ts';
import { formatShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';

type Slots = typeof menu.slots;
type Controlled = { readonly controller?: unknown };
type Part<Slot extends keyof Slots, Tag> = PartProps<Slots, Slot, Tag>;

const Parts = createParts(menu, {
  trigger: 'button',
  content: 'div',
  item: 'div',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  shortcut: 'span',
});
sharesProps(menu, 'group');

const { Root, useContainer } = createPopupRoot(menu);

/** The nearest menu: a submenu for what is inside it. */
export const useMenu = () => useHandle(menu);

/**
 * The parent is left out because MenuSub sets it from the menu around.
 */
export type MenuProps = Omit<RootProps<typeof menu.options, Slots, undefined>, 'parent'>;

/** Without a content of its own, it shows its `items`. */
export function Menu({ children, ...options }: MenuProps) {
  const { items } = options;
  // An empty items list still counts as given, so it leads to a content without entries; without
  // items nothing is filled in.
  const isEmpty = items !== undefined && !hasChild(children, MenuContent);
  // A MenuContent deeper down, say inside a component, can't be seen in the children beforehand,
  // so it reports itself through usePlaceContent and the fallback goes away. The fallback sits in
  // a Placed without register, or its own content would report itself and take it away again.
  const [placed, register] = usePlacedContent(isEmpty);
  return (
    <Root {...options}>
      <Placed register={register}>{children}</Placed>
      {isEmpty && !placed && (
        <Placed>
          <MenuContent>
            <MenuItems items={items} />
          </MenuContent>
        </Placed>
      )}
    </Root>
  );
}

export function MenuTrigger({ controller, ...props }: Part<'trigger', 'button'> & Controlled) {
  const { payload: _payload, shortcut: _shortcut, ...plain } = props;
  const fallback = () => <PlainTrigger {...plain} />;
  return useConnected(menu, controller, <Parts.Trigger {...props} />, fallback);
}

type MenuContextTriggerProps = PartProps<
  typeof menuContextTrigger.slots,
  'context-trigger',
  'div'
> &
  Controlled;

/** An area that opens the menu where somebody presses the other button, or holds a finger. */
export function MenuContextTrigger({ controller, ...props }: MenuContextTriggerProps) {
  const { disabled = false, payload: _payload, render, ...plain } = props;
  const fallback = () => renderElement('div', plain, render, { open: false, disabled });
  return useConnected(menu, controller, <ContextTrigger {...props} />, fallback);
}

/**
 * A component of its own, so that its hooks run only when useConnected renders it and not for the
 * fallback.
 */
function ContextTrigger({ disabled, payload, ...props }: MenuContextTriggerProps) {
  const id = `weftkit-${useId()}`;
  const own = { id: props.id ?? id, disabled, payload };
  return useFeaturePart(menuContextTrigger, 'context-trigger', own, props);
}

export function MenuContent({ render, children, ...given }: Part<'content', 'div'>) {
  usePlaceContent();
  const handle = useMenu();
  // These hooks run before the return for a submenu, which has no use for the container, because
  // hooks must run in the same order on each render.
  const container = useContainer(given.container);
  // JSX passes several children as an array and a single one as it is: three written items go
  // through FirstRows here, while one MenuItems element doesn't, however many entries it has.
  const isLong = Array.isArray(children);
  const props = { ...given, children: isLong ? <FirstRows>{children}</FirstRows> : children };
  // A submenu stands in its menu's content.
  if (handle.state.submenu) return <Parts.Content render={render} {...props} />;
  return (
    <Parts.Content {...props} render={popupRender(sheetViewport(handle, render), container)} />
  );
}

export function MenuItem({ children, ...props }: Part<'item', 'div'>) {
  const { shortcut } = props;
  if (!shortcut) return <Parts.Item {...props}>{children}</Parts.Item>;
  // The text is a function of the part's state, because whether the keys are written the Apple way
  // is known there. The shortcut itself stays in props, so the item gets it too.
  const keys = <MenuShortcut>{({ apple }) => formatShortcut(shortcut, apple)}</MenuShortcut>;
  return <Parts.Item {...props}>{followedBy(children, keys)}</Parts.Item>;
}

export const MenuShortcut = Parts.Shortcut;
export const MenuGroup = Parts.Group;
export const MenuSeparator = Parts.Separator;

export function MenuGroupLabel(props: Omit<Part<'group-label', 'div'>, 'group'>) {
  // The radio group wins over a plain group, so a label in a MenuRadioGroup that stands inside a
  // MenuGroup names the radio group.
  const radioGroup = useRadioGroup();
  const plainGroup = useAround(menu, 'group')?.id;
  const group = radioGroup ?? (plainGroup as string | undefined);
  if (group === undefined) {
    throw new Error('<MenuGroupLabel> must be used inside <MenuGroup> or <MenuRadioGroup>.');
  }
  return <Parts.GroupLabel {...props} group={group} />;
}

/** A menu that opens from an item of the one around. */
export const MenuSub = (options: MenuProps) => <Parts.Root {...options} parent={useMenu().api} />;

export const { Trigger: MenuSubTrigger } = createParts(menu, { trigger: 'div' });
export const MenuSubContent = MenuContent;

/** Shows a menu that is given as data. */
export const MenuItems = ({ items }: { readonly items: MenuData }) => items.map(renderEntry);

function renderEntry(entry: MenuData[number], index: number): ReactNode {
  // A string is label, value and key at once, so the same string twice in one list gives React two
  // equal keys.
  if (typeof entry === 'string') {
    return (
      <MenuItem key={entry} value={entry}>
        {entry}
      </MenuItem>
    );
  }
  // Entries without a value or name get their type and position as key: a separator in third place
  // is separator-2.
  const place = `${entry.type}-${index}`;
  switch (entry.type) {
    case undefined:
    case 'item': {
      const { type: _type, label, ...item } = entry;
      return (
        <MenuItem key={item.value} {...item}>
          {label}
        </MenuItem>
      );
    }
    case 'separator':
      return <MenuSeparator key={place} />;
    case 'group':
      return (
        <MenuGroup key={place}>
          {entry.label && <MenuGroupLabel>{entry.label}</MenuGroupLabel>}
          <MenuItems items={entry.items} />
        </MenuGroup>
      );
    case 'checkbox': {
      const { type: _type, label, ...item } = entry;
      return (
        <MenuCheckboxItem key={item.value} {...item}>
          {label}
        </MenuCheckboxItem>
      );
    }
    case 'radio-group': {
      const { type: _type, label, items, ...group } = entry;
      return (
        <MenuRadioGroup key={group.name} {...group}>
          {label && <MenuGroupLabel>{label}</MenuGroupLabel>}
          {items.map(({ value, disabled, label: choice }) => (
            <MenuRadioItem key={value} value={value} disabled={disabled}>
              {choice}
            </MenuRadioItem>
          ))}
        </MenuRadioGroup>
      );
    }
    // MenuSub goes straight to the root part and not through Menu, so the content for the entries
    // is written out here.
    case 'submenu':
      return (
        <MenuSub key={place}>
          <MenuSubTrigger disabled={entry.disabled}>{entry.label}</MenuSubTrigger>
          <MenuSubContent>
            <MenuItems items={entry.items} />
          </MenuSubContent>
        </MenuSub>
      );
    default:
      return undefined;
  }
}
