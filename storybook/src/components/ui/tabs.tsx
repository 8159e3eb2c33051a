/*
 * Styles the kit's tabs for both orientations. The list picks a variant and dresses the tabs from
 * above, as its direct children, so a trigger carries only what the variants share and need not
 * know which one it is in.
 */
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  TabsList as KitList,
  type TabsListProps as KitListProps,
  TabsPanel as KitPanel,
  TabsTab as KitTab,
  Tabs as KitTabs,
} from '#weftkit/bindings/tabs.tsx';

export const Tabs = styled(KitTabs, 'flex min-w-0 gap-3 data-[orientation=horizontal]:flex-col');

/**
 * In `line`, the list's `before` is a rule along its bottom or end edge, and each tab's `after` is
 * a mark that fades in when selected. The marks are placed absolutely and count on the `relative`
 * in `TabsTrigger`.
 */
const VARIANTS = {
  /** A groove, in which the chosen tab lies as a slip. */
  default:
    'w-fit max-w-full gap-0.5 rounded-md bg-well p-0.5 *:h-7 *:rounded-sm *:px-3 *:text-note *:data-selected:bg-well-slip *:data-selected:shadow-slip',
  line: [
    'relative gap-3 *:px-1 *:pt-1.5 *:pb-2.25 data-[orientation=horizontal]:before:absolute data-[orientation=horizontal]:before:inset-x-0 data-[orientation=horizontal]:before:bottom-0 data-[orientation=horizontal]:before:h-px before:bg-border data-[orientation=vertical]:gap-0 data-[orientation=vertical]:before:absolute data-[orientation=vertical]:before:inset-y-0 data-[orientation=vertical]:before:end-0 data-[orientation=vertical]:before:w-px data-[orientation=vertical]:*:py-1.5',
    '*:after:absolute *:after:rounded-full *:after:bg-primary *:after:opacity-0 *:after:transition-opacity *:data-selected:after:opacity-100',
    'data-[orientation=horizontal]:*:after:inset-x-1 data-[orientation=vertical]:*:after:inset-y-1 data-[orientation=vertical]:*:after:end-0 data-[orientation=horizontal]:*:after:bottom-0 data-[orientation=horizontal]:*:after:h-0.5 data-[orientation=vertical]:*:after:w-0.5 data-[orientation=vertical]:*:justify-start data-[orientation=vertical]:*:pe-3',
  ],
} as const;

type TabsListProps = KitListProps & { readonly variant?: keyof typeof VARIANTS };

/**
 * The list scrolls when its tabs don't fit, with the scrollbar hidden.
 */
export const TabsList = ({ variant = 'default', className, ...props }: TabsListProps) => (
  <KitList
    data-variant={variant}
    {...props}
    className={withClasses(
      [
        'flex max-w-full shrink-0 overflow-x-auto [scrollbar-width:none] data-[orientation=vertical]:max-w-1/2 data-[orientation=vertical]:flex-col',
        VARIANTS[variant],
      ],
      className,
    )}
  />
);

/**
 * The focus outline is drawn inwards, since the scrolling list would cut off one that stands
 * outside the tab.
 */
export const TabsTrigger = styled(
  KitTab,
  'focus-visible:-outline-offset-2 relative flex shrink-0 select-none items-center justify-center gap-1.5 whitespace-nowrap font-medium text-muted-foreground transition-colors hover:text-foreground data-disabled:pointer-events-none data-selected:text-foreground data-disabled:opacity-50',
);

/**
 * A panel on its way out is hidden at once. It may stay in the document until its ending is over,
 * and would otherwise take up room beside the new panel.
 */
export const TabsContent = styled(
  KitPanel,
  'wrap-anywhere min-w-0 flex-1 data-ending-style:hidden in-data-[orientation=vertical]:pt-1.5',
);
