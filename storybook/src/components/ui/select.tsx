/*
 * Wraps the kit's select in the storybook's look and in a simpler contract: values are strings,
 * and the empty text means no choice. Select hands the kit a list of its items, either given as
 * data or gathered from the children, so that a closed select can name its choice. The trigger,
 * the popup and the rows add classes shared with fields and menus. SelectItems draws the same rows
 * from data and has to stand inside a Select.
 */
import { Check, ChevronDown } from 'lucide-react';
import { type ComponentProps, type ReactNode, useMemo } from 'react';
import {
  FIELD_EDGE,
  FIELD_FOCUS,
  FIELD_INVALID,
  FIELD_SIZES,
} from '#storybook/src/components/ui/field-look.ts';
import { MENU_ROW } from '#storybook/src/components/ui/menu-parts.tsx';
import { FLOAT, popupClasses, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { collectItems, textOf } from '#storybook/src/lib/collect-items.ts';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import { ListItems } from '#weftkit/bindings/list-items.tsx';
import {
  SelectContent as KitContent,
  SelectGroupLabel as KitGroupLabel,
  SelectItem as KitItem,
  Select as KitSelect,
  type SelectProps as KitSelectProps,
  SelectSeparator as KitSeparator,
  SelectTrigger as KitTrigger,
  SelectGroup,
  SelectItemIndicator,
  SelectItemText,
  useSelect,
} from '#weftkit/bindings/select.tsx';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

export { SelectValue } from '#weftkit/bindings/select.tsx';
export { SelectGroup };

/**
 * The kit marks no choice with null. The props below hide that, so callers never meet null in
 * `value` or in the callback.
 */
type KitProps = KitSelectProps<string | null>;
type SelectProps = Omit<KitProps, 'value' | 'defaultValue' | 'onValueChange' | 'multiple'> & {
  /** The empty text stands for no choice. */
  readonly value?: string | undefined;
  readonly defaultValue?: string | undefined;
  /**
   * The type of `details` is taken from the kit's own callback, so the two can't drift apart.
   */
  readonly onValueChange?:
    | ((value: string, details: Parameters<NonNullable<KitProps['onValueChange']>>[1]) => void)
    | undefined;
  readonly children?: ReactNode;
};

/**
 * An undefined `value` is left out and not passed on, so the kit can tell an uncontrolled select
 * from one without a choice. On the way in `''` becomes null and "8" stays "8"; on the way out
 * null becomes `''`. An item whose own value is `''` therefore can't be told from no choice.
 */
export function Select({
  value,
  defaultValue,
  onValueChange,
  items,
  children,
  ...props
}: SelectProps) {
  // Given `items` win, even an empty list. Otherwise the children are searched for SelectItem,
  // again whenever the parent hands over new ones.
  const known = useMemo(() => items ?? collectItems(children, SelectItem), [items, children]);
  return (
    <KitSelect<string | null>
      {...props}
      items={known}
      {...(value !== undefined && { value: value || null })}
      {...(defaultValue !== undefined && { defaultValue: defaultValue || null })}
      onValueChange={(next, details) => onValueChange?.(next ?? '', details)}
    >
      {children}
    </KitSelect>
  );
}

type TriggerProps = ComponentProps<typeof KitTrigger> & { readonly size?: 'default' | 'sm' };

/**
 * The chevron follows the children in both forms, so a function as children is called here with
 * the kit's state.
 */
export const SelectTrigger = ({
  size = 'default',
  className,
  children,
  ...props
}: TriggerProps) => (
  <KitTrigger
    data-size={size}
    {...props}
    className={withClasses(
      [
        'flex w-full min-w-0 items-center gap-2 text-start data-disabled:opacity-55 data-placeholder:text-muted-foreground *:data-[slot=select-value]:min-w-0 *:data-[slot=select-value]:flex-1 *:data-[slot=select-value]:truncate',
        FIELD_EDGE,
        FIELD_FOCUS,
        FIELD_INVALID,
        FIELD_SIZES[size],
      ],
      className,
    )}
  >
    {(state) => (
      <>
        {typeof children === 'function' ? children(state) : children}
        <ChevronDown className="ms-auto text-muted-foreground" />
      </>
    )}
  </KitTrigger>
);

/**
 * The limits are variables set on the popup from outside: at least as wide as the trigger, never
 * larger than the room there is. What doesn't fit scrolls.
 */
const CONTENT = `max-h-(--available-height) min-w-(--anchor-width) max-w-(--available-width) overflow-y-auto overscroll-contain p-1.25 text-note ${FLOAT} ${SLIDE}`;

type ContentProps = ComponentProps<typeof KitContent> & {
  /** Over the trigger, with the chosen item on it, or beside it. */
  readonly position?: 'item-aligned' | 'popper';
};

/**
 * The gap of 4 is for the popup beside the trigger; one that lies over it needs none. Props come
 * after these defaults, so a caller can replace each of them.
 */
export const SelectContent = ({ position = 'item-aligned', className, ...props }: ContentProps) => (
  <KitContent
    align="center"
    sideOffset={position === 'popper' ? 4 : 0}
    alignItemWithTrigger={position === 'item-aligned'}
    {...props}
    className={popupClasses(CONTENT, 'p-2', className)}
  />
);

/**
 * Nodes only, no function, because the label is read from the children before anything is drawn.
 */
type ItemProps = Omit<ComponentProps<typeof KitItem>, 'children'> & {
  readonly children?: ReactNode;
};

/**
 * The label is the given one, else the text found in the children, else undefined, so that an item
 * with only an icon doesn't get an empty label. `pe-8` keeps the text clear of the check mark,
 * which takes 2 + 4 = 6 of those 8 units.
 */
export const SelectItem = ({ label, className, children, ...props }: ItemProps) => (
  <KitItem
    label={label ?? (textOf(children) || undefined)}
    {...props}
    className={withClasses([MENU_ROW, 'pe-8'], className)}
  >
    <SelectItemText className="flex min-w-0 flex-1 items-center gap-2">
      {/* Only in plain text can be marked what was searched for. */}
      {typeof children === 'string' ? children : () => children}
    </SelectItemText>
    <SelectItemIndicator className="absolute end-2 grid size-4 place-items-center">
      <Check />
    </SelectItemIndicator>
  </KitItem>
);

export const SelectLabel = styled(
  KitGroupLabel,
  'wrap-anywhere px-2.25 pt-1.5 pb-1 font-medium text-caption text-muted-foreground',
);

export const SelectSeparator = styled(KitSeparator, 'mx-2.25 my-1.25 h-px bg-border');

/**
 * ListItems builds its rows from these, so options from data look like those written by hand. It
 * has to stand below the parts, since constants can't be read before they are set.
 */
const PARTS = {
  Item: SelectItem,
  Group: SelectGroup,
  GroupLabel: SelectLabel,
  Separator: SelectSeparator,
};

/** Options that are given as data, to the select as well. Of very many, those near the view are drawn. */
export function SelectItems({ items }: { readonly items: ListData }) {
  // The keys come from the select's own `keyOf`, so the list and the select agree on which row is
  // which.
  const handle = useSelect();
  return <ListItems items={items} parts={PARTS} keyOf={handle.api.internal.keyOf} list={handle} />;
}
