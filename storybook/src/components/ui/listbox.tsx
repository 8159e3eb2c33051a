/*
 * Dresses the kit's listbox in the row look that menus use, and ends each item with a check. State
 * reaches the styles through attributes: `data-selected` colours a row, `data-orientation` turns
 * the list.
 */
import { Check } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { MENU_ROW } from '#storybook/src/components/ui/menu-parts.tsx';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  ListboxGroupLabel as KitGroupLabel,
  ListboxItem as KitItem,
  Listbox as KitListbox,
  ListboxSeparator as KitSeparator,
  type ListboxProps,
} from '#weftkit/bindings/listbox.tsx';

export { ListboxGroup } from '#weftkit/bindings/listbox.tsx';

/** A list to choose from that always shows. */
export const Listbox = <Value = string>({ className, ...props }: ListboxProps<Value>) => (
  <KitListbox<Value>
    {...(props as ListboxProps<Value>)}
    className={withClasses(
      'flex min-w-0 flex-col rounded-lg text-note outline-offset-0 data-[orientation=horizontal]:flex-row data-[orientation=horizontal]:flex-wrap',
      className,
    )}
  />
);

/**
 * Plain content only, since it is rendered beside the check and nothing here would call a
 * function.
 */
type ItemProps = Omit<ComponentProps<typeof KitItem>, 'children'> & {
  readonly children: ReactNode;
};

/**
 * The check is always rendered and hidden by CSS until the row is selected. It finds the row by
 * the name `group/option`, and `pe-8` keeps its place free.
 */
export const ListboxItem = ({ children, className, ...props }: ItemProps) => (
  <KitItem
    {...props}
    className={withClasses(
      `${MENU_ROW} group/option pe-8 data-selected:font-medium data-selected:text-primary`,
      className,
    )}
  >
    {children}
    <Check
      aria-hidden="true"
      className="absolute end-2 text-primary! group-not-data-selected/option:hidden"
    />
  </KitItem>
);

export const ListboxGroupLabel = styled(
  KitGroupLabel,
  'wrap-anywhere px-2.25 pt-1.5 pb-1 font-medium text-caption text-muted-foreground',
);

export const ListboxSeparator = styled(KitSeparator, 'mx-2.25 my-1.25 h-px bg-border');
