/*
 * Gives the kit's resizable panels the storybook's look. The group fills its container, and the
 * handle between two panels is drawn as a thin line that changes colour while it is hovered,
 * dragged or focused. The kit's parts do the resizing; classes, a few given props and an optional
 * grip are added here.
 */
import { GripVertical } from 'lucide-react';
import type { ComponentProps } from 'react';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  ResizableHandle as KitHandle,
  ResizablePanel as KitPanel,
  Resizable,
} from '#weftkit/bindings/resizable.tsx';

export const ResizablePanelGroup = styled(Resizable, 'size-full', { step: 5 });

/**
 * Clips what is larger than the panel, so that it can't spill over a neighbour as the panel gets
 * smaller.
 */
export const ResizablePanel = styled(KitPanel, 'overflow-hidden');

/**
 * `children` is taken out because the handle fills itself, with the grip or with nothing.
 */
type HandleProps = Omit<ComponentProps<typeof KitHandle>, 'children'> & {
  /** Shows a grip, where people wouldn't expect that the line can be moved. */
  readonly withHandle?: boolean;
};

/** A line of one pixel. The pointer finds it from some way off. */
export const ResizableHandle = ({ withHandle = false, className, ...props }: HandleProps) => (
  <KitHandle
    aria-label="Resize"
    {...props}
    className={withClasses(
      'group/grip relative z-10 flex items-center justify-center bg-border outline-hidden transition-colors data-[orientation=horizontal]:w-px data-[orientation=vertical]:h-px data-dragging:bg-primary data-hovering:bg-ring focus-visible:bg-ring focus-visible:ring-1 focus-visible:ring-ring',
      className,
    )}
  >
    {withHandle && (
      <span className="flex h-4 w-3 shrink-0 items-center justify-center rounded-xs border bg-background text-muted-foreground group-data-[orientation=vertical]/grip:rotate-90">
        <GripVertical className="size-2.5" />
      </span>
    )}
  </KitHandle>
);
