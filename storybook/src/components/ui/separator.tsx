import type { ComponentProps } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { Separator as KitSeparator } from '#weftkit/bindings/separator.tsx';

/** Screen readers hear of it only where it isn't decoration. */
export const Separator = ({
  orientation = 'horizontal',
  decorative = true,
  className,
  ...props
}: ComponentProps<typeof KitSeparator>) => (
  <KitSeparator
    orientation={orientation}
    decorative={decorative}
    {...props}
    className={withClasses(
      'shrink-0 bg-border data-[orientation=horizontal]:h-px data-[orientation=vertical]:h-full data-[orientation=horizontal]:w-full data-[orientation=vertical]:w-px',
      className,
    )}
  />
);
