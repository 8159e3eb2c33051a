/*
 * Lays toggles out in a group and shares the group's variant, size and spacing with them through a
 * context. Without spacing the items also get classes that join them into one strip.
 */
import { type CSSProperties, createContext, useContext, useMemo } from 'react';
import {
  Toggle,
  type ToggleLooks,
  type ToggleProps,
} from '#storybook/src/components/ui/toggle.tsx';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  ToggleGroup as KitToggleGroup,
  type ToggleGroupProps as KitToggleGroupProps,
} from '#weftkit/bindings/toggle.tsx';

/**
 * An item outside a group reads this default: it keeps its own variant and size, but gets the
 * joined corners.
 */
const GroupLooks = createContext<ToggleLooks & { readonly spacing: number }>({ spacing: 0 });

type ToggleGroupProps = Omit<KitToggleGroupProps, 'style'> &
  ToggleLooks & {
    /**
     * Narrowed to a plain object, because it is spread into another below.
     */
    readonly style?: CSSProperties;
    /** In steps of space; without any, the items join into one strip. */
    readonly spacing?: number;
  };

/**
 * A spacing of 2 sets `--gap` to twice the theme's step. The caller's style comes after it and can
 * replace it.
 */
export function ToggleGroup({
  variant,
  size,
  spacing = 0,
  className,
  style,
  ...props
}: ToggleGroupProps) {
  // Keeps the same object between renders, so that items don't render again through the context
  // unless one of the three changes.
  const looks = useMemo(() => ({ variant, size, spacing }), [variant, size, spacing]);
  return (
    <GroupLooks value={looks}>
      <KitToggleGroup
        data-variant={variant}
        data-size={size}
        data-spacing={spacing}
        {...props}
        style={{ '--gap': `calc(var(--spacing) * ${spacing})`, ...style } as CSSProperties}
        className={withClasses(
          'flex w-fit max-w-full flex-wrap items-center gap-(--gap) data-[orientation=vertical]:flex-col data-[orientation=vertical]:items-stretch',
          className,
        )}
      />
    </GroupLooks>
  );
}

/** The outer corners alone are round, and neighbours share an edge. */
const JOINED = [
  'rounded-none focus-visible:z-1',
  'data-[orientation=horizontal]:first:rounded-s-row data-[orientation=horizontal]:last:rounded-e-row data-[orientation=horizontal]:not-first:-ms-px',
  'data-[orientation=vertical]:first:rounded-t-row data-[orientation=vertical]:last:rounded-b-row data-[orientation=vertical]:not-first:-mt-px',
];

/**
 * What the group sets wins over the item's own variant and size, which count only where the group
 * leaves them undefined.
 */
export function ToggleGroupItem({ variant, size, className, ...props }: ToggleProps) {
  const group = useContext(GroupLooks);
  return (
    <Toggle
      data-spacing={group.spacing}
      {...props}
      variant={group.variant ?? variant}
      size={group.size ?? size}
      className={withClasses(group.spacing === 0 && JOINED, className)}
    />
  );
}
