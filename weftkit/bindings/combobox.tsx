/*
 * Provides the React components of the combobox, built on the primitive of that name. `Combobox`
 * passes its options through the surrounding field to the root, and `Body` completes the children
 * with a popup where needed. The parts below it find their combobox by `useCombobox`. For the
 * bottom sheet, the content and the input work together through a context: the content registers
 * its header element there, and the input renders itself into it. Options given as data reach the
 * page through the list's default children.
 */
import { useContext, useState } from 'react';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import { type ItemContent, ListItems } from '#weftkit/bindings/list-items.tsx';
import {
  type Chooser,
  ListPopupBody,
  useFieldOptions,
  whileEmpty,
} from '#weftkit/bindings/list-popup.tsx';
import { resolve } from '#weftkit/bindings/merge-props.ts';
import { usePlaceContent } from '#weftkit/bindings/placed-content.tsx';
import {
  inSheetHeader,
  popupRender,
  SheetHeaderContext,
  sheetHeader,
  sheetViewport,
} from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { usePartState } from '#weftkit/bindings/use-part.tsx';
import { combobox } from '#weftkit/core/components/combobox/combobox.ts';
import type { ChosenProps, OneChosen } from '#weftkit/core/foundation/lists/choice/choice.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

/**
 * Taken from the primitive itself, so the props of each part follow its slots.
 */
type Slots = typeof combobox.slots;
type Part<Slot extends keyof Slots, Tag> = PartProps<Slots, Slot, Tag>;

const Parts = createParts(combobox, {
  label: 'label',
  input: 'input',
  trigger: 'button',
  content: 'div',
  list: 'div',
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
 * These parts need nothing beyond the primitive. The input, trigger, content, list and empty parts
 * are left out, because they get wrappers of their own further down.
 */
export const {
  Label: ComboboxLabel,
  Item: ComboboxItem,
  ItemIndicator: ComboboxItemIndicator,
  Group: ComboboxGroup,
  GroupLabel: ComboboxGroupLabel,
  Separator: ComboboxSeparator,
  Status: ComboboxStatus,
  Clear: ComboboxClear,
  Arrow: ComboboxArrow,
} = Parts;

const { Root, useContainer } = createPopupRoot(combobox);
/**
 * Created once for the module, so `Body` passes the same set on each render.
 */
const decorations = new Set([ComboboxItemIndicator]);

/** The nearest combobox. */
export const useCombobox = () => useHandle(combobox);

type Options = RootProps<typeof combobox.options, Slots, undefined>;
/**
 * The props about the chosen value are taken out here and come back through `ChosenProps`, typed
 * by `Value`. `never` is harmless, as only the keys are used.
 */
type Common = Omit<Options, keyof OneChosen<never>>;
export type ComboboxProps<Value = string> = Common & ChosenProps<Value>;

/** Without a content of its own, it shows its `items`. */
export const Combobox = (({ children, ...options }: Options) => (
  <Root {...useFieldOptions(options)}>
    <Body>{children}</Body>
  </Root>
)) as Chooser<Common>;

/**
 * A component of its own because `useCombobox` has to run below `Root`, which `Combobox` itself
 * renders.
 */
function Body({ children }: Pick<Options, 'children'>) {
  // State and not a ref: when the header element appears or goes, the input has to render again to
  // move. Null from React becomes undefined in the context, meaning that there is no header.
  const [header, setHeader] = useState<HTMLElement | null>(null);
  return (
    <SheetHeaderContext value={[header ?? undefined, setHeader]}>
      <ListPopupBody handle={useCombobox()} Content={ComboboxContent} decorations={decorations}>
        {children}
      </ListPopupBody>
    </SheetHeaderContext>
  );
}

/** The field. It moves into the bottom sheet while the list is shown as one. */
export function ComboboxInput({ render, ...props }: Part<'input', 'input'>) {
  // The control's wiring goes in through `render`, together with any `render` the caller gave.
  const field = useFieldControl();
  const [header] = useContext(SheetHeaderContext);
  const input = <Parts.Input {...props} render={controlRender(field, 'input', render)} />;
  return inSheetHeader(input, header);
}

/** Joins the field around it only where it is the control: else that's the input. */
export function ComboboxTrigger({ render, ...props }: Part<'trigger', 'button'>) {
  // Hooks can't be called conditionally, so the field is always asked for and then dropped where
  // the trigger isn't the control.
  const field = useFieldControl();
  const { isControl } = usePartState(useCombobox(), 'trigger', {});
  const joined = isControl ? field : undefined;
  return <Parts.Trigger {...props} render={controlRender(joined, 'button', render)} />;
}

export function ComboboxContent({ render, children, ...props }: Part<'content', 'div'>) {
  usePlaceContent();
  const handle = useCombobox();
  const [, setHeader] = useContext(SheetHeaderContext);
  const container = useContainer(props.container);
  // Without `items` there is no list to fall back on. Children that resolve to null or undefined
  // get this list instead; anything else, even false, counts as content.
  const own = handle.state.items && <ComboboxList />;
  return (
    <Parts.Content {...props} render={popupRender(sheetViewport(handle, render), container)}>
      {(state) => (
        <>
          {sheetHeader(handle, setHeader)}
          {resolve(children, state) ?? own}
        </>
      )}
    </Parts.Content>
  );
}

/**
 * The default is a function that receives the list's state. It is declared further down, which
 * works because a default is evaluated when the component renders, after the module has loaded.
 */
export const ComboboxList = ({ children = ItemsShown, ...props }: Part<'list', 'div'>) => (
  <Parts.List {...props}>{children}</Parts.List>
);

/**
 * Only the children are wrapped, so the part itself is rendered in any case and its text depends
 * on the state of the list.
 */
export const ComboboxEmpty = ({ children, ...props }: Part<'empty', 'div'>) => (
  <Parts.Empty {...props}>{whileEmpty(children)}</Parts.Empty>
);

/**
 * What `ListItems` builds from. They are the exported parts, so options given as data are made of
 * the same components as those written by hand.
 */
const parts = {
  Item: ComboboxItem,
  Group: ComboboxGroup,
  GroupLabel: ComboboxGroupLabel,
  Separator: ComboboxSeparator,
};

type ItemsProps = {
  readonly items: ListData;
  /** What each option shows, where that isn't just its label. */
  readonly children?: ItemContent;
};

/** Shows options that are given as data. */
export function ComboboxItems(props: ItemsProps) {
  // The combobox supplies `keyOf`, so keys come from the same place as its own idea of which
  // option is which.
  const handle = useCombobox();
  return <ListItems {...props} parts={parts} keyOf={handle.api.internal.keyOf} list={handle} />;
}

/**
 * Takes `items` out of the list's state, so a `ComboboxList` without children shows what the
 * combobox currently offers.
 */
const ItemsShown = ({ items }: { readonly items: ListData }) => <ComboboxItems items={items} />;
