/*
 * Binds the trigger menu primitive to React as a root, its parts and the defaults between them. A
 * root for which no content is found renders TriggerMenuContent, content without children renders
 * TriggerMenuList, and a list without children renders TriggerMenuItems, so a bare root still
 * yields a whole menu. The items read the nearest menu through its handle and render again when
 * its instance reports a change.
 */
import { useContext, useSyncExternalStore } from 'react';
import { hasChild } from '#weftkit/bindings/child-tree.ts';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { EditorContext } from '#weftkit/bindings/editor-context.ts';
import { type ItemContent, ListItems } from '#weftkit/bindings/list-items.tsx';
import { Placed, usePlaceContent, usePlacedContent } from '#weftkit/bindings/placed-content.tsx';
import { popupRender } from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { triggerMenu } from '#weftkit/core/components/trigger-menu/trigger-menu.ts';
import type { TriggerMenuApi } from '#weftkit/core/components/trigger-menu/trigger-menu-api.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { itemKey } from '#weftkit/core/foundation/lists/engine/list-data.ts';

type Slots = typeof triggerMenu.slots;

const Parts = createParts(triggerMenu, {
  input: 'textarea',
  content: 'div',
  list: 'div',
  item: 'div',
  'item-icon': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  empty: 'div',
  status: 'div',
  hint: 'span',
});

const { Root, useContainer } = createPopupRoot(triggerMenu);

export type TriggerMenuProps = RootProps<typeof triggerMenu.options, Slots, undefined>;

/** Serves the editor around it, unless it's given another one or has a field of its own. */
export function TriggerMenu({ children, ...options }: TriggerMenuProps) {
  const around = useContext(EditorContext);
  const isEmpty = !hasChild(children, TriggerMenuContent);
  const [placed, register] = usePlacedContent(isEmpty);
  // An editor passed as a prop wins over the one from context; undefined and null both fall back
  // to it. It has to follow the spread, which would otherwise put the bare option back.
  return (
    <Root {...options} editor={options.editor ?? around}>
      <Placed register={register}>{children}</Placed>
      {isEmpty && !placed && (
        <Placed>
          <TriggerMenuContent />
        </Placed>
      )}
    </Root>
  );
}

export const createTriggerMenuController = () => createController<TriggerMenuApi>();

/** The nearest trigger menu. */
export const useTriggerMenu = () => useHandle(triggerMenu);

export function TriggerMenuContent({
  children,
  render,
  ...props
}: PartProps<Slots, 'content', 'div'>) {
  usePlaceContent();
  const container = useContainer(props.container);
  return (
    <Parts.Content {...props} render={popupRender(render, container)}>
      {children ?? <TriggerMenuList />}
    </Parts.Content>
  );
}

export const TriggerMenuList = ({ children, ...props }: PartProps<Slots, 'list', 'div'>) => (
  <Parts.List {...props}>{children ?? <TriggerMenuItems />}</Parts.List>
);

/** Shows what is offered now. */
export function TriggerMenuItems({ children }: { readonly children?: ItemContent }) {
  const { instance, api } = useTriggerMenu();
  // Both functions are passed without their object, so neither may rely on `this`. visibleItems
  // has to return the same value until something changes, since React compares snapshots by
  // identity and a fresh one each time would render forever.
  const items = useSyncExternalStore(instance.subscribe, api.internal.visibleItems);
  // Built during render because these constants are set at the end of the module; read at this
  // place in module scope, they would throw.
  const parts = {
    Item: TriggerMenuItem,
    Group: TriggerMenuGroup,
    GroupLabel: TriggerMenuGroupLabel,
    Separator: TriggerMenuSeparator,
  };
  return (
    <ListItems items={items} parts={parts} keyOf={itemKey}>
      {children}
    </ListItems>
  );
}

/**
 * Content and List are left out, since the components above wrap them with defaults.
 */
export const {
  Input: TriggerMenuInput,
  Item: TriggerMenuItem,
  ItemIcon: TriggerMenuItemIcon,
  Group: TriggerMenuGroup,
  GroupLabel: TriggerMenuGroupLabel,
  Separator: TriggerMenuSeparator,
  Empty: TriggerMenuEmpty,
  Status: TriggerMenuStatus,
  Hint: TriggerMenuHint,
} = Parts;
