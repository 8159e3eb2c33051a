import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  TabsList as KitList,
  type TabsListProps as KitListProps,
  TabsPanel as KitPanel,
  TabsTab as KitTab,
  Tabs as KitTabs,
} from '#weftkit/bindings/tabs.tsx';

export const Tabs = styled(KitTabs, 'flex min-w-0 gap-3 data-[orientation=horizontal]:flex-col');

const VARIANTS = {
  /** A groove, in which the chosen tab lies as a slip. */
  default:
    'w-fit max-w-full gap-0.5 rounded-md bg-well p-0.5 *:h-7 *:rounded-sm *:px-3 *:text-note *:data-selected:bg-well-slip *:data-selected:shadow-slip',
  line: 'gap-5 data-[orientation=horizontal]:border-b *:pt-1.5 *:pb-2.25 *:after:absolute *:after:rounded-full *:after:bg-primary *:after:opacity-0 *:after:transition-opacity *:data-selected:after:opacity-100 data-[orientation=horizontal]:*:after:inset-x-0 data-[orientation=horizontal]:*:after:-bottom-px data-[orientation=horizontal]:*:after:h-0.5 data-[orientation=vertical]:*:after:inset-y-0 data-[orientation=vertical]:*:after:-end-2 data-[orientation=vertical]:*:after:w-0.5',
} as const;

type TabsListProps = KitListProps & { readonly variant?: keyof typeof VARIANTS };

export const TabsList = ({ variant = 'default', className, ...props }: TabsListProps) => (
  <KitList
    data-variant={variant}
    {...props}
    className={withClasses(
      ['flex shrink-0 data-[orientation=vertical]:flex-col', VARIANTS[variant]],
      className,
    )}
  />
);

export const TabsTrigger = styled(
  KitTab,
  'relative flex min-w-0 select-none items-center justify-center gap-1.5 whitespace-nowrap font-medium text-muted-foreground transition-colors hover:text-foreground data-disabled:pointer-events-none data-selected:text-foreground data-disabled:opacity-50',
);

export const TabsContent = styled(KitPanel, 'min-w-0 flex-1');
