/*
 * Draws a short label in one line, as a span or as whatever `render` gives. The variant picks the
 * colours and is also written to `data-variant`; the caller's classes come last.
 */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/**
 * `[a&]` matches only when the badge itself is a link, so a plain badge doesn't react to the
 * pointer. A new variant needs the same prefix on its hover colours.
 */
const VARIANTS = {
  default: 'bg-primary text-primary-foreground [a&]:hover:bg-primary-hover',
  secondary: 'bg-secondary text-secondary-foreground [a&]:hover:bg-secondary-hover',
  success: 'bg-success-soft text-success [a&]:hover:text-success-hover',
  destructive: 'bg-destructive-soft text-destructive [a&]:hover:text-destructive-hover',
  outline: 'inset-ring inset-ring-border [a&]:hover:bg-accent',
  ghost: '[a&]:hover:bg-accent',
  link: 'text-primary underline underline-offset-3',
} as const;

type BadgeProps = ComponentProps<'span'> & {
  readonly variant?: keyof typeof VARIANTS;
  readonly render?: RenderProp<object>;
};

/**
 * The props follow the two data attributes and can replace them, but a replaced `data-variant`
 * doesn't change the colours, which come from `variant`.
 */
export const Badge = ({ variant = 'default', render, className, ...props }: BadgeProps) =>
  renderElement(
    'span',
    {
      'data-slot': 'badge',
      'data-variant': variant,
      ...props,
      className: cn(
        'inline-flex h-5 w-fit min-w-0 max-w-full shrink-0 items-center gap-1.25 truncate rounded-sm px-1.75 font-medium text-caption tabular-nums transition-colors aria-invalid:inset-ring aria-invalid:inset-ring-destructive [&_.lucide]:size-3',
        VARIANTS[variant],
        className,
      ),
    },
    render,
  );
