/*
 * Binds the core listbox to React. `createParts` makes a component for each part, and `Listbox`
 * wraps the root to add the name and disabled state of a field around it, and the inputs for a
 * form. Without children, the root gets a function that draws its `items` through `ListboxItems`,
 * which takes the list's handle from the scope around it.
 */
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import { FormInputs } from '#weftkit/bindings/form-inputs.tsx';
import { type ItemContent, ListItems } from '#weftkit/bindings/list-items.tsx';
import type { Chooser } from '#weftkit/bindings/list-popup.tsx';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { listbox } from '#weftkit/core/components/listbox/listbox.ts';
import type { ChosenProps, OneChosen } from '#weftkit/core/foundation/lists/choice/choice.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

const Parts = createParts(listbox, {
  root: 'div',
  item: 'div',
  'item-icon': 'span',
  'item-indicator': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
});

export const {
  Item: ListboxItem,
  ItemIcon: ListboxItemIcon,
  ItemIndicator: ListboxItemIndicator,
  Group: ListboxGroup,
  GroupLabel: ListboxGroupLabel,
  Separator: ListboxSeparator,
} = Parts;

type Options = RootProps<typeof listbox.options, typeof listbox.slots, 'div'>;
/**
 * The props about the value are taken out here and come back typed by `Value`. Left in, they would
 * be intersected with the typed ones.
 */
type Common = Omit<Options, keyof OneChosen<never>>;
export type ListboxProps<Value = string> = Common & ChosenProps<Value>;
export type ListboxItemProps = PartProps<typeof listbox.slots, 'item', 'div'>;

/** A list to choose from that always shows. Without children it shows its `items`. */
export const Listbox = (({ render, ...props }: Options) => {
  const field = useFieldControl();
  // Defaults stand in for `undefined` alone: `disabled={false}` wins over a disabled field, and
  // `children={null}` stays null instead of becoming the items.
  const { name = field?.name, disabled = field?.disabled, children = ItemsShown } = props;
  return (
    <Parts.Root
      {...props}
      name={name}
      disabled={disabled}
      render={controlRender(field, 'div', render, <Inputs />)}
    >
      {children}
    </Parts.Root>
  );
}) as Chooser<Common>;

/**
 * A component of its own because the handle is in scope only below the root, which `Listbox`
 * itself renders.
 */
const Inputs = () => <FormInputs handle={useHandle(listbox)} />;

/**
 * One object for all renders, since rows that are memoised on their `parts` would be drawn anew
 * for each new one.
 */
const parts = {
  Item: ListboxItem,
  Group: ListboxGroup,
  GroupLabel: ListboxGroupLabel,
  Separator: ListboxSeparator,
};

type ItemsProps = {
  readonly items: ListData;
  /** What each option shows, where that isn't just its label. */
  readonly children?: ItemContent;
};

/** Shows options that are given as data. */
export function ListboxItems(props: ItemsProps) {
  const handle = useHandle(listbox);
  return <ListItems {...props} parts={parts} keyOf={handle.api.internal.keyOf} list={handle} />;
}

const ItemsShown = ({ items }: { readonly items: ListData }) => <ListboxItems items={items} />;
