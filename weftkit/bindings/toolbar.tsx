/*
 * Binds the toolbar's core to React elements. `Toolbar` creates the handle and gives it to its
 * parts and, through `ToolbarContext`, to components of other kinds. Those can't see a group's
 * props, so `ToolbarGroup` also puts its disabled state into a context.
 */
import {
  createParts,
  type PartProps,
  type RootProps,
  splitOptions,
} from '#weftkit/bindings/create-parts.tsx';
import { ToolbarContext, ToolbarGroupContext } from '#weftkit/bindings/toolbar-context.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { toolbar } from '#weftkit/core/components/toolbar/toolbar.ts';

const Parts = createParts(toolbar, {
  button: 'button',
  link: 'a',
  input: 'input',
  group: 'div',
  separator: 'div',
});

type Slots = typeof toolbar.slots;
export type ToolbarProps = RootProps<typeof toolbar.options, Slots, 'div'>;
export type ToolbarGroupProps = PartProps<Slots, 'group', 'div'>;

export function Toolbar(given: ToolbarProps) {
  // Options go to the core, and the remaining props to the root element.
  const [options, props] = splitOptions(toolbar, given);
  const handle = usePrimitive(toolbar, options);
  return <ToolbarContext value={handle}>{usePart(handle, 'root', {}, props)}</ToolbarContext>;
}

/**
 * The flag goes two ways: with the props to the group part, and as a plain boolean to the context,
 * where a missing one counts as false.
 */
export function ToolbarGroup(props: ToolbarGroupProps) {
  return (
    <ToolbarGroupContext value={!!props.disabled}>
      <Parts.Group {...props} />
    </ToolbarGroupContext>
  );
}

export const {
  Button: ToolbarButton,
  Link: ToolbarLink,
  Input: ToolbarInput,
  Separator: ToolbarSeparator,
} = Parts;
