/*
 * Binds the toggle and toggle group primitives to React and connects them through context.
 * `ToggleGroup` creates a handle and provides it; a `Toggle` below reads it and passes the group's
 * api on to its own root. Without a group around, that value is undefined and the toggle stands
 * alone. Both also hand over the toolbar scope they are rendered in.
 */
import { createContext, useContext, useMemo } from 'react';
import {
  createParts,
  type PartProps,
  type RootProps,
  splitOptions,
} from '#weftkit/bindings/create-parts.tsx';
import type { HandleOf } from '#weftkit/bindings/handle.ts';
import { reading } from '#weftkit/bindings/preview.ts';
import { useToolbarScope } from '#weftkit/bindings/toolbar-context.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { toggle } from '#weftkit/core/components/toggle/toggle.ts';
import { toggleGroup } from '#weftkit/core/components/toggle/toggle-group.ts';

const Parts = createParts(toggle, { root: 'button', icon: 'span' });

/**
 * `group` and `toolbar` are left out because they come from context.
 */
export type ToggleProps = Omit<
  RootProps<typeof toggle.options, typeof toggle.slots, 'button'>,
  'group' | 'toolbar'
>;
export type ToggleGroupProps = Omit<
  RootProps<typeof toggleGroup.options, object, 'div'> &
    PartProps<typeof toggleGroup.slots, 'group', 'div'>,
  'toolbar'
>;

/** The group that toggles stand in. */
export const ToggleGroupContext = createContext<HandleOf<typeof toggleGroup> | undefined>(
  undefined,
);

export function ToggleGroup(given: ToggleGroupProps) {
  const [options, props] = splitOptions(toggleGroup, given);
  const handle = usePrimitive(toggleGroup, { ...options, toolbar: useToolbarScope() });
  return (
    <ToggleGroupContext value={handle}>{usePart(handle, 'group', {}, props)}</ToggleGroupContext>
  );
}

export function Toggle(props: ToggleProps) {
  const handle = useContext(ToggleGroupContext);
  // Memoised on the handle, so the toggle gets the same `group` value on each render until the
  // group's handle changes.
  const group = useMemo(() => handle && reading(handle, () => handle.api), [handle]);
  return <Parts.Root {...props} group={group} toolbar={useToolbarScope()} />;
}

export const { Icon: ToggleIcon } = Parts;
