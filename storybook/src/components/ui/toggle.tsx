/*
 * A toggle button in two variants and three sizes. The looks are worked out apart from the
 * component, so that something else can wear them too.
 */
import { cn } from '#storybook/src/lib/cn.ts';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Toggle as KitToggle,
  type ToggleProps as KitToggleProps,
} from '#weftkit/bindings/toggle.tsx';

/**
 * The outline is an inset ring, which takes no room: both variants measure the same.
 */
const VARIANTS = {
  default: '',
  outline: 'inset-ring inset-ring-edge data-pressed:inset-ring-primary-line',
} as const;

const SIZES = {
  default: 'h-8 min-w-8 rounded-md px-3 text-body',
  sm: 'h-7 min-w-7 rounded-row px-2.5 text-note',
  lg: 'h-9 min-w-9 rounded-md px-3.5 text-body',
} as const;

/**
 * Undefined may be passed outright, as a group's item does when neither it nor the group chose;
 * the defaults then apply.
 */
export type ToggleLooks = {
  readonly variant?: keyof typeof VARIANTS | undefined;
  readonly size?: keyof typeof SIZES | undefined;
};

/**
 * Can be called without arguments, for the default looks.
 */
export const toggleVariants = ({
  variant = 'default',
  size = 'default',
  className,
}: ToggleLooks & { readonly className?: string } = {}) =>
  cn(
    'inline-flex max-w-full shrink-0 select-none items-center justify-center-safe gap-1.5 overflow-x-clip whitespace-nowrap font-medium text-muted-foreground transition-colors hover:bg-accent hover:text-foreground active:bg-accent-strong data-disabled:pointer-events-none data-pressed:bg-primary-soft data-pressed:text-primary data-disabled:opacity-50',
    VARIANTS[variant],
    SIZES[size],
    className,
  );

export type ToggleProps = KitToggleProps & ToggleLooks;

/**
 * The data attributes come before the props, so a caller can replace them, but not the classes
 * chosen here.
 */
export const Toggle = ({
  variant = 'default',
  size = 'default',
  className,
  ...props
}: ToggleProps) => (
  <KitToggle
    data-variant={variant}
    data-size={size}
    {...props}
    className={withClasses(toggleVariants({ variant, size }), className)}
  />
);
