/*
 * Styles the kit's segmented control and puts the indicator in it, so that callers write only the
 * segments. The kit supplies the place and size of the chosen segment as CSS variables; the
 * indicator reads them and glides by a CSS transition.
 */
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  SegmentedControlItem as KitItem,
  SegmentedControl as KitSegmentedControl,
  SegmentedControlIndicator,
  type SegmentedControlProps,
} from '#weftkit/bindings/segmented-control.tsx';

/**
 * `isolate` keeps the indicator's `-z-1` inside the control: above its ground, below the segments'
 * text. Without it the slip could vanish behind the control.
 */
export const SegmentedControl = <Value extends string | null = string | null>({
  className,
  children,
  ...props
}: SegmentedControlProps<Value>) => (
  <KitSegmentedControl
    {...props}
    className={withClasses(
      'relative isolate flex w-fit max-w-full gap-0.5 rounded-md bg-well p-0.5 data-[orientation=vertical]:flex-col data-disabled:opacity-50',
      className,
    )}
  >
    {(state) => (
      <>
        <SegmentedControlIndicator className="absolute top-(--segmented-control-indicator-top) left-(--segmented-control-indicator-left) -z-1 h-(--segmented-control-indicator-height) w-(--segmented-control-indicator-width) rounded-sm bg-well-slip shadow-slip transition-[top,left,width,height] duration-200 motion-reduce:transition-none" />
        {typeof children === 'function' ? children(state) : children}
      </>
    )}
  </KitSegmentedControl>
);

/**
 * Fades a disabled segment only if no ancestor is disabled. Otherwise both would fade, and 0.5
 * times 0.5 leaves 0.25.
 */
export const SegmentedControlItem = styled(
  KitItem,
  'flex h-7 min-w-0 items-center justify-center gap-1.75 rounded-sm px-3 font-medium text-muted-foreground text-note transition-colors hover:text-foreground data-checked:text-foreground not-in-data-disabled:data-disabled:opacity-50',
);
