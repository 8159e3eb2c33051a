/*
 * Binds the select primitive to React. The root provides the handle, the body beneath it puts the
 * children and a default content together, and trigger, value and content read the state through
 * that handle. Options come either as children or as `items`; for the latter, the content and the
 * list fall back to a function that renders the data. The trigger and the value also work without
 * a select, where they render plain elements.
 */
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import { type ItemTextProps, useItemText } from '#weftkit/bindings/item-text.ts';
import { type ItemContent, ListItems } from '#weftkit/bindings/list-items.tsx';
import {
  type Chooser,
  ListPopupBody,
  useFieldOptions,
  whileEmpty,
} from '#weftkit/bindings/list-popup.tsx';
import { resolve } from '#weftkit/bindings/merge-props.ts';
import { usePlaceContent } from '#weftkit/bindings/placed-content.tsx';
import { popupRender, sheetViewport, useConnected } from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { useHandle, useNearest } from '#weftkit/bindings/scope.tsx';
import { select } from '#weftkit/core/components/select/select.ts';
import type { ChosenProps, OneChosen } from '#weftkit/core/foundation/lists/choice/choice.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

type Slots = typeof select.slots;
type Part<Slot extends keyof Slots, Tag> = PartProps<Slots, Slot, Tag>;

const Parts = createParts(select, {
  label: 'div',
  trigger: 'button',
  value: 'span',
  content: 'div',
  list: 'div',
  input: 'input',
  item: 'div',
  'item-indicator': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  empty: 'div',
  status: 'div',
  clear: 'button',
  arrow: 'div',
});

/**
 * These need nothing beyond what the factory gives them; the other parts are wrapped below.
 */
export const {
  Label: SelectLabel,
  Input: SelectInput,
  Status: SelectStatus,
  Item: SelectItem,
  ItemIndicator: SelectItemIndicator,
  Group: SelectGroup,
  GroupLabel: SelectGroupLabel,
  Separator: SelectSeparator,
  Clear: SelectClear,
  Arrow: SelectArrow,
} = Parts;

const { Root, useContainer } = createPopupRoot(select);
const decorations = new Set([SelectItemIndicator]);

/** The nearest select. */
export const useSelect = () => useHandle(select);

type Options = RootProps<typeof select.options, Slots, undefined>;
/**
 * Takes out the keys that depend on the type of a value, so that `ChosenProps` can put them back
 * for `Value`. Just the names of the keys matter here, hence `never`.
 */
type Common = Omit<Options, keyof OneChosen<never>>;
export type SelectProps<Value = string> = Common & ChosenProps<Value>;

/** Without a content of its own, it shows its `items`. */
export const Select = (({ children, ...options }: Options) => (
  <Root {...useFieldOptions(options)}>
    <Body>{children}</Body>
  </Root>
)) as Chooser<Common>;

/**
 * A component of its own because `useSelect` has to run beneath `Root`: called in `Select`, it
 * would find an outer select, or throw when there is none.
 */
const Body = ({ children }: Pick<Options, 'children'>) => (
  <ListPopupBody handle={useSelect()} Content={SelectContent} decorations={decorations}>
    {children}
  </ListPopupBody>
);

/**
 * `named` is left out because the trigger works it out from the field and `aria-labelledby`.
 */
export type SelectTriggerProps = Omit<Part<'trigger', 'button'>, 'named'> & {
  readonly controller?: unknown;
};

/** Shows what is chosen, and opens the list; without a select it's a plain button. */
export function SelectTrigger({
  controller,
  render,
  children = <SelectValue />,
  ...props
}: SelectTriggerProps) {
  const field = useFieldControl();
  const { disabled = false } = props;
  // With no select there is no state, so this stands in for it when `render`, `className`, `style`
  // or `children` is a function.
  const closed = { open: false, readOnly: false, required: false, placeholder: true };
  // The type precedes the props, so a caller can override it. When `render` puts another tag in
  // place of the button, `renderElement` drops the type again.
  const fallback = () =>
    renderElement('button', { type: 'button', ...props, children }, render, {
      ...closed,
      disabled,
    });
  // Just an element so far: none of its hooks run unless it is rendered, so it can be built even
  // where there is no select.
  const trigger = (
    <Parts.Trigger
      {...props}
      named={field.join !== undefined || props['aria-labelledby'] !== undefined}
      render={controlRender(field, 'button', render)}
    >
      {children}
    </Parts.Trigger>
  );
  return useConnected(select, controller, trigger, fallback);
}

export function SelectValue({ children, ...props }: Part<'value', 'span'>) {
  const handle = useNearest(select);
  // A placeholder given here wins over the select's own. The label options are split off so that
  // they don't land on the plain `span`.
  const { placeholder = handle?.state.placeholder, maxLabels, getMoreLabel, ...plain } = props;
  if (!handle) {
    const { render, text: _text, ...rest } = plain;
    // A function as children needs the select's state, so without a select the placeholder takes
    // its place.
    const shown = typeof children === 'function' ? placeholder : (children ?? placeholder);
    return renderElement('span', { ...rest, children: shown }, render, {});
  }
  // What the children give comes first. When that is null or undefined, the placeholder shows
  // while nothing is chosen, and the label otherwise; an empty string is kept as it is.
  return (
    <Parts.Value {...plain} maxLabels={maxLabels} getMoreLabel={getMoreLabel}>
      {(state) => resolve(children, state) ?? (state.placeholder ? placeholder : state.label)}
    </Parts.Value>
  );
}

export function SelectContent({ render, children, ...props }: Part<'content', 'div'>) {
  usePlaceContent();
  const handle = useSelect();
  const container = useContainer(props.container);
  // Stays falsy without `items`, so a content with neither children nor data renders empty.
  const own = handle.state.items && SelectItemsShown;
  return (
    <Parts.Content {...props} render={popupRender(sheetViewport(handle, render), container)}>
      {children ?? own}
    </Parts.Content>
  );
}

/** The list inside a content that also holds a field or a status. */
export const SelectList = ({ children = SelectItemsShown, ...props }: Part<'list', 'div'>) => (
  <Parts.List {...props}>{children}</Parts.List>
);

export const SelectEmpty = ({ children, ...props }: Part<'empty', 'div'>) => (
  <Parts.Empty {...props}>{whileEmpty(children)}</Parts.Empty>
);

/** The text of an item, with what answers the search marked in it. */
export const SelectItemText = (props: ItemTextProps) =>
  useItemText(select, { item: '<SelectItem>', text: '<SelectItemText>' }, props);

/**
 * Made once, outside the components, so that `ListItems` gets the same object at every render.
 */
const parts = {
  Item: SelectItem,
  Group: SelectGroup,
  GroupLabel: SelectGroupLabel,
  Separator: SelectSeparator,
};

type ItemsProps = {
  readonly items: ListData;
  /** What each option shows, where that isn't just its label. */
  readonly children?: ItemContent;
};

/** Shows options that are given as data. */
export function SelectItems(props: ItemsProps) {
  const handle = useSelect();
  // The last three follow the spread, so that props can't replace what ties the items to this
  // select.
  return <ListItems {...props} parts={parts} keyOf={handle.api.internal.keyOf} list={handle} />;
}

/**
 * Serves as a function child that takes `items` from the state. It uses no hook itself, but
 * returns a component that does. The parts above read it when they render, by which time this line
 * has run.
 */
const SelectItemsShown = ({ items }: { readonly items: ListData }) => <SelectItems items={items} />;
