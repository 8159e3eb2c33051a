import type { ComponentProps } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { CollapsiblePanel } from '#weftkit/bindings/collapsible.tsx';

export { Collapsible, CollapsibleTrigger } from '#weftkit/bindings/collapsible.tsx';

/** With `hiddenUntilFound`, the browser's search finds what is folded away. */
export const CollapsibleContent = ({
  className,
  ...props
}: ComponentProps<typeof CollapsiblePanel>) => (
  <CollapsiblePanel
    {...props}
    className={withClasses(
      'h-(--collapsible-panel-height) overflow-clip [overflow-clip-margin:4px] transition-[height,opacity] duration-move data-ending-style:h-0 data-starting-style:h-0 data-ending-style:opacity-0 data-starting-style:opacity-0 motion-reduce:h-auto! motion-reduce:transition-[opacity]',
      className,
    )}
  />
);
