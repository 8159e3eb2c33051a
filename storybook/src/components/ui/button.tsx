/*
 * Draws the kit's button in the variants and sizes of this program, and lays a spinner over it
 * while it is busy. `buttonVariants` builds the classes and can be used alone; `Button` adds the
 * label, the marks for agents and the busy state. Busy comes either from the kit's own `pending`
 * state or from a `data-pending` attribute passed in.
 */
import type { ReactNode } from 'react';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { confirmOf } from '#storybook/src/lib/confirm-of.ts';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Button as KitButton,
  type ButtonProps as KitButtonProps,
} from '#weftkit/bindings/button.tsx';

/**
 * The `aria-expanded` colours keep a button looking pressed while what it opened is showing.
 * `aria-pressed` has a look only in outline, secondary and ghost, so a toggle needs one of these.
 */
const VARIANTS = {
  default:
    'bg-primary text-primary-foreground hover:bg-primary-hover active:bg-primary-pressed aria-expanded:bg-primary-pressed',
  destructive:
    'bg-destructive text-destructive-foreground hover:bg-destructive-hover active:bg-destructive-pressed aria-expanded:bg-destructive-pressed',
  outline:
    'text-foreground inset-ring inset-ring-edge hover:bg-accent active:bg-accent-strong aria-expanded:bg-accent-strong aria-pressed:bg-accent-strong',
  secondary:
    'bg-secondary text-secondary-foreground hover:bg-secondary-hover active:bg-secondary-pressed aria-expanded:bg-secondary-pressed aria-pressed:bg-secondary-pressed',
  ghost:
    'text-foreground hover:bg-accent active:bg-accent-strong aria-expanded:bg-accent-strong aria-pressed:bg-accent-strong',
  link: 'text-primary underline-offset-3 hover:underline active:underline',
} as const;

/**
 * Names that begin with `icon` are more than names: `buttonVariants` tests for that beginning, so
 * a new square size needs it to be muted as a ghost.
 */
const SIZES = {
  default: 'h-8 rounded-md px-3 text-body',
  xs: 'h-6 gap-1 rounded-sm px-2 text-caption',
  sm: 'h-7 rounded-row px-2.5 text-note',
  lg: 'h-9 rounded-md px-3.5 text-body',
  icon: 'size-8 rounded-md',
  'icon-xs': 'size-6 rounded-sm',
  'icon-sm': 'size-7 rounded-row',
  'icon-lg': 'size-9 rounded-md',
} as const;

export type ButtonVariant = keyof typeof VARIANTS;
type ButtonSize = keyof typeof SIZES;
type Looks = { readonly variant?: ButtonVariant; readonly size?: ButtonSize };

/** The look of a button, also for elements that are none. */
export function buttonVariants({
  variant = 'default',
  size = 'default',
  className,
}: Looks & { readonly className?: string } = {}) {
  // Alone among text, an icon steps back until somebody means it.
  const isQuiet = variant === 'ghost' && size.startsWith('icon');
  // The quiet colours follow those of the variant, since both set a text colour. For example,
  // `ghost` with `icon-xs` is muted until hovered, open or pressed, while `ghost` with `sm` keeps
  // the full text colour.
  return cn(
    'relative inline-flex max-w-full shrink-0 select-none items-center justify-center-safe gap-1.75 overflow-x-clip whitespace-nowrap font-medium transition-colors',
    'disabled:pointer-events-none disabled:opacity-50 data-disabled:opacity-50',
    VARIANTS[variant],
    SIZES[size],
    isQuiet &&
      'text-muted-foreground hover:text-foreground aria-expanded:text-foreground aria-pressed:text-foreground',
    className,
  );
}

export type ButtonProps = KitButtonProps &
  Looks & {
    /** Names one that shows no words: for ears, and under the pointer. */
    readonly label?: string | undefined;
  };

/**
 * `children` may be a function of the kit's state. It is taken out of the props because the kit
 * gets a function of its own, which calls this one and adds the spinner.
 */
export function Button({
  variant = 'default',
  size = 'default',
  label,
  className,
  children,
  ...props
}: ButtonProps) {
  // Parts that render as a button wait for actions of their own.
  const waits = (props as { 'data-pending'?: string })['data-pending'] !== undefined;
  // Attributes before the props are defaults that a caller can replace, such as the confirmation
  // of a destructive button. While pending, `opacity-0` hides child elements except the spinner;
  // bare text is no element and can't be selected that way, so its fill turns transparent instead.
  // An empty `data-pending` counts as busy too, as only undefined means it isn't there.
  return (
    <KitButton
      aria-label={label}
      title={label}
      data-variant={variant}
      data-size={size}
      data-agent-confirm={variant === 'destructive' ? confirmOf(children) : undefined}
      {...props}
      className={withClasses(
        [
          buttonVariants({ variant, size }),
          'data-pending:*:not-data-busy:opacity-0 data-pending:[-webkit-text-fill-color:transparent]',
        ],
        className,
      )}
    >
      {(state) => (
        <>
          {typeof children === 'function' ? children(state) : children}
          {(state.pending || waits) && <Busy />}
        </>
      )}
    </KitButton>
  );
}

/** Lies over the label, which keeps its place: a busy button is as wide as before. */
const Busy = (): ReactNode => <QuietSpinner data-busy="" className="absolute" />;
