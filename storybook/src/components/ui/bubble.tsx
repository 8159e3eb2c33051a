/*
 * Draws a message bubble from two parts: the outer one sets width, side and variant, the inner one
 * holds the text. The outer part colours the inner through its `data-slot`, so the content has to
 * be a direct child and keep that slot, or it stays without a ground.
 */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/**
 * `ghost` takes away the padding and corners of the content and widens the bubble from four fifths
 * to the full width, so its text runs like plain text.
 */
const VARIANTS = {
  default:
    '*:data-[slot=bubble-content]:bg-primary *:data-[slot=bubble-content]:text-primary-foreground',
  secondary: '*:data-[slot=bubble-content]:bg-secondary',
  muted: '*:data-[slot=bubble-content]:bg-muted',
  tinted: '*:data-[slot=bubble-content]:bg-primary-soft',
  outline: '*:data-[slot=bubble-content]:inset-ring *:data-[slot=bubble-content]:inset-ring-border',
  ghost:
    'max-w-full *:data-[slot=bubble-content]:rounded-none *:data-[slot=bubble-content]:bg-transparent *:data-[slot=bubble-content]:p-0',
  destructive:
    '*:data-[slot=bubble-content]:bg-destructive-soft *:data-[slot=bubble-content]:text-destructive',
} as const;

type BubbleProps = ComponentProps<'div'> & {
  readonly variant?: keyof typeof VARIANTS;
  readonly align?: 'start' | 'end';
};

/**
 * `ms-auto` pushes the bubble to the end of its row, and `items-end` does the same for what stands
 * in it, such as a content narrower than the rest.
 */
export const Bubble = ({
  variant = 'default',
  align = 'start',
  className,
  ...props
}: BubbleProps) => (
  <div
    data-slot="bubble"
    data-variant={variant}
    data-align={align}
    {...props}
    className={cn(
      'flex w-fit min-w-0 max-w-4/5 flex-col',
      align === 'end' && 'ms-auto items-end',
      VARIANTS[variant],
      className,
    )}
  />
);

type BubbleContentProps = ComponentProps<'div'> & { readonly render?: RenderProp<object> };

/**
 * Brightens or darkens nothing by itself: the hover filter applies only where `render` makes it a
 * link or a button.
 */
export const BubbleContent = ({ render, className, ...props }: BubbleContentProps) =>
  renderElement(
    'div',
    {
      'data-slot': 'bubble-content',
      ...props,
      className: cn(
        'wrap-anywhere min-w-0 rounded-xl px-3 py-2 text-start transition-[filter] [a&]:hover:brightness-95 [button&]:hover:brightness-95',
        className,
      ),
    },
    render,
  );
