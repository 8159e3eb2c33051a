/** What dropdown and context menus have in common: all but the way they open. */
import { Check, ChevronRight } from 'lucide-react';
import { type ComponentProps, createContext, useContext, useId } from 'react';
import { FLOAT, popupClasses, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { confirmOf } from '#storybook/src/lib/confirm-of.ts';
import { styled, styledElement, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  MenuContent as KitContent,
  MenuGroup as KitGroup,
  MenuGroupLabel as KitGroupLabel,
  MenuItem as KitItem,
  MenuSeparator as KitSeparator,
  MenuSubTrigger as KitSubTrigger,
} from '#weftkit/bindings/menu.tsx';
import {
  MenuCheckboxItem as KitCheckboxItem,
  MenuRadioGroup as KitRadioGroup,
  MenuRadioItem as KitRadioItem,
  MenuItemIndicator,
} from '#weftkit/bindings/menu-checkable.tsx';

/**
 * The width stops at 20rem or at the room there is, whichever is less: with text of 16px, that is
 * 320px where 900px are free, and 300px where 300px are.
 */
const CONTENT = `max-h-(--available-height) min-w-53 max-w-[min(20rem,var(--available-width))] overflow-y-auto overscroll-contain p-1.25 text-note ${FLOAT} ${SLIDE}`;

/** There, a submenu takes the place of the items around the one that opened it. */
const SHEET_CONTENT =
  'p-2 data-nested:max-h-none data-nested:overflow-visible data-nested:rounded-none data-nested:p-0 data-nested:shadow-none';

/**
 * Shared with the listbox. `relative` is what indicators and checks are placed against. A row is
 * 1.875rem high at least, unless something around it sets `--menu-row`, as sheets do. The icon
 * colour sits in `:where`, which adds no weight, so that a stronger rule such as the one for
 * destructive items wins.
 */
export const MENU_ROW =
  'relative flex min-h-[var(--menu-row,1.875rem)] cursor-default select-none items-center gap-2.5 wrap-anywhere text-pretty rounded-row px-2.25 py-1 outline-hidden data-disabled:pointer-events-none data-disabled:opacity-50 data-highlighted:bg-accent-strong data-inset:ps-8 [&_:where(.lucide:not([class*=text-]))]:text-muted-foreground';

/** A menu stays open while what was chosen takes its time. */
const PENDING =
  'data-pending:text-muted-foreground data-pending:after:ms-auto data-pending:after:size-3.5 data-pending:after:shrink-0 data-pending:after:animate-spin data-pending:after:rounded-full data-pending:after:border-[1.5px] data-pending:after:border-current data-pending:after:border-e-transparent motion-reduce:data-pending:after:animate-pulse';

/**
 * The padding of 2rem clears the indicator, which begins at 0.5rem and is 1rem wide.
 */
const CHECKABLE = `${MENU_ROW} ps-8`;
const INDICATOR = 'absolute start-2 grid size-4 place-items-center';

/**
 * Whether a group is already around. It is false by default, so that a label on its own makes one.
 */
const InGroup = createContext(false);

/**
 * Sets the context back to false, because a submenu may be rendered inside a group of its parent
 * menu. Context would reach through to it, and a label there would take that group for its own.
 */
export const MenuContent = ({ className, ...props }: ComponentProps<typeof KitContent>) => (
  <InGroup value={false}>
    <KitContent
      sideOffset={4}
      {...props}
      className={popupClasses(CONTENT, SHEET_CONTENT, className)}
    />
  </InGroup>
);

export const MenuGroup = (props: ComponentProps<typeof KitGroup>) => (
  <InGroup value={true}>
    <KitGroup {...props} />
  </InGroup>
);

type Inset = {
  /** Lines the text up with that of items that can be checked. */
  readonly inset?: boolean | undefined;
};

type ItemProps = ComponentProps<typeof KitItem> &
  Inset & { readonly variant?: 'default' | 'destructive' };

/**
 * Attributes stand before the spread, so a caller can replace them, while `className` comes after
 * it and is merged. `data-inset` is either empty or left out: React would write `false` as text,
 * and the `data-inset:` styles match whenever the attribute is there. Only a destructive item gets
 * `data-agent-confirm`, which is worked out from its children.
 */
export function MenuItem({ inset, variant = 'default', className, ...props }: ItemProps) {
  const destructive = variant === 'destructive';
  return (
    <KitItem
      data-inset={inset ? '' : undefined}
      data-variant={variant}
      data-agent-confirm={destructive ? confirmOf(props.children) : undefined}
      destructive={destructive}
      {...props}
      className={withClasses(
        [
          MENU_ROW,
          PENDING,
          destructive &&
            'text-destructive data-highlighted:bg-destructive-soft [&_.lucide]:text-destructive',
        ],
        className,
      )}
    />
  );
}

type CheckboxItemProps = Omit<ComponentProps<typeof KitCheckboxItem>, 'value'> & {
  readonly value?: string;
};

/**
 * `useId` gives an item without a value one that stays the same between renders and differs from
 * that of its neighbours. It runs even when a value is given, as hooks must. The kit gets a
 * function as children, so children that are a function themselves have to be called here with the
 * state.
 */
export function MenuCheckboxItem({ value, className, children, ...props }: CheckboxItemProps) {
  const ownValue = useId();
  return (
    <KitCheckboxItem
      {...props}
      value={value ?? ownValue}
      className={withClasses(CHECKABLE, className)}
    >
      {(state) => (
        <>
          <MenuItemIndicator className={INDICATOR}>
            <Check />
          </MenuItemIndicator>
          {typeof children === 'function' ? children(state) : children}
        </>
      )}
    </KitCheckboxItem>
  );
}

/**
 * Counts as a group, so a label inside joins the radios instead of being wrapped in a second
 * group.
 */
export const MenuRadioGroup = (props: ComponentProps<typeof KitRadioGroup>) => (
  <InGroup value={true}>
    <KitRadioGroup {...props} />
  </InGroup>
);

type RadioItemProps = ComponentProps<typeof KitRadioItem> & {
  /** Begins with a sign of its own, so that a check at its end has to tell whether it is chosen. */
  readonly signed?: boolean;
};

/**
 * An unsigned row has a dot at its start and the padding for it. A signed one drops both and shows
 * a check at its end, so there is one indicator in either case.
 */
export const MenuRadioItem = ({ signed, className, children, ...props }: RadioItemProps) => (
  <KitRadioItem {...props} className={withClasses(signed ? MENU_ROW : CHECKABLE, className)}>
    {(state) => (
      <>
        {!signed && (
          <MenuItemIndicator className={INDICATOR}>
            <span className="size-2 rounded-full bg-primary" />
          </MenuItemIndicator>
        )}
        {typeof children === 'function' ? children(state) : children}
        {signed && (
          <MenuItemIndicator className="ms-auto">
            <Check />
          </MenuItemIndicator>
        )}
      </>
    )}
  </KitRadioItem>
);

type LabelProps = ComponentProps<typeof KitGroupLabel> & Inset;

/** A label needs a group, so outside of one it makes its own. */
export function MenuLabel({ inset, className, ...props }: LabelProps) {
  const label = (
    <KitGroupLabel
      data-inset={inset ? '' : undefined}
      {...props}
      className={withClasses(
        'wrap-anywhere px-2.25 pt-1.5 pb-1 font-medium text-caption text-muted-foreground data-inset:ps-8',
        className,
      )}
    />
  );
  // The context is read on every render, whichever way the choice goes. A group made here holds
  // the label alone; to tie items to a label, put both in a `MenuGroup`.
  return useContext(InGroup) ? label : <KitGroup>{label}</KitGroup>;
}

/** Parts of a menu may begin with one each: it shows only between two that have something in them. */
export const MenuSeparator = styled(
  KitSeparator,
  'mx-2.25 my-1.25 h-px bg-border first:hidden last:hidden [[role=separator]+&]:hidden',
);

/**
 * `ms-auto` takes up the free room and so pushes the shortcut to the end of the row.
 */
export const MenuShortcut = styledElement(
  'span',
  'dropdown-menu-shortcut',
  'ms-auto ps-4 text-caption text-muted-foreground',
);

/** In a sheet it leads back as well, and points there. */
const SUB_TRIGGER =
  'data-open:bg-accent-strong in-data-[presentation=sheet]:data-open:[&>:last-child]:rotate-180 in-data-[presentation=sheet]:data-open:rtl:[&>:last-child]:rotate-0';

type SubTriggerProps = ComponentProps<typeof KitSubTrigger> & Inset;

/**
 * The chevron has to stay the last child, because `SUB_TRIGGER` turns whatever is last when the
 * submenu opens in a sheet. Left to right, it goes from 0 to 180 degrees; right to left, it starts
 * at 180 and goes to 0. Either way it then points back.
 */
export const MenuSubTrigger = ({ inset, className, children, ...props }: SubTriggerProps) => (
  <KitSubTrigger
    data-inset={inset ? '' : undefined}
    {...props}
    className={withClasses([MENU_ROW, SUB_TRIGGER], className)}
  >
    {(state) => (
      <>
        {typeof children === 'function' ? children(state) : children}
        <ChevronRight className="ms-auto rtl:rotate-180" />
      </>
    )}
  </KitSubTrigger>
);
