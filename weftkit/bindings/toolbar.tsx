import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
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

export function Toolbar({
  orientation,
  loop,
  disabled,
  controller,
  debug: _debug,
  ...props
}: ToolbarProps) {
  const handle = usePrimitive(toolbar, { orientation, loop, disabled, controller });
  return <ToolbarContext value={handle}>{usePart(handle, 'root', {}, props)}</ToolbarContext>;
}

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
