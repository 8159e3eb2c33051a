/** A file that is being added to something, or that belongs to it. */
import type { ComponentProps } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';
import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/**
 * Written to `data-state` on the tile; the parts inside read it from there through
 * `group/attachment`, so none of them takes a state of its own.
 */
type AttachmentState = 'done' | 'idle' | 'uploading' | 'processing' | 'error';

/**
 * `--media` is the width that AttachmentMedia gives itself, so the size of the tile also sets that
 * of its icon or picture.
 */
const SIZES = {
  default: 'gap-2.5 px-2 py-1.75 [--media:--spacing(9)]',
  sm: 'gap-2 p-1.5 [--media:--spacing(8)]',
  xs: 'gap-1.5 p-1 [--media:--spacing(6)]',
} as const;

/**
 * A vertical tile sets `--media` too, so that the picture fills its width; Attachment lists these
 * classes after those of the size.
 */
const ORIENTATIONS = {
  horizontal: 'min-w-48 max-w-full items-center',
  vertical: 'w-28 flex-col [--media:100%]',
} as const;

type AttachmentProps = ComponentProps<'div'> & {
  readonly state?: AttachmentState;
  readonly size?: keyof typeof SIZES;
  readonly orientation?: keyof typeof ORIENTATIONS;
};

/**
 * Its `relative` is what the trigger's `inset-0` measures against, so the trigger covers this tile
 * and nothing more. The hover colour shows only where a trigger is a direct child: a tile that
 * can't be opened doesn't react.
 */
export const Attachment = ({
  state = 'done',
  size = 'default',
  orientation = 'horizontal',
  className,
  ...props
}: AttachmentProps) => (
  <div
    data-slot="attachment"
    data-state={state}
    data-size={size}
    data-orientation={orientation}
    {...props}
    className={cn(
      'group/attachment relative flex shrink-0 rounded-lg border border-edge bg-card text-note transition-colors data-[state=error]:border-destructive data-[state=idle]:border-dashed has-[>[data-slot=attachment-trigger]:hover]:bg-secondary',
      SIZES[size],
      ORIENTATIONS[orientation],
      className,
    )}
  />
);

type MediaProps = ComponentProps<'div'> & { readonly variant?: 'icon' | 'image' };

/**
 * Stays square through `aspect-square`, with only its width given. An image fades while it is
 * uploading or processing and after an error; an icon only changes its colours, and only on an
 * error.
 */
export const AttachmentMedia = ({ variant = 'icon', className, ...props }: MediaProps) => (
  <div
    data-slot="attachment-media"
    data-variant={variant}
    {...props}
    className={cn(
      'grid aspect-square w-(--media) shrink-0 place-items-center overflow-hidden rounded-sm bg-muted text-muted-foreground group-data-[state=error]/attachment:bg-destructive-soft group-data-[state=error]/attachment:text-destructive',
      variant === 'image' &&
        'group-data-[state=error]/attachment:opacity-60 group-data-[state=processing]/attachment:opacity-60 group-data-[state=uploading]/attachment:opacity-60 [&_img]:size-full [&_img]:object-cover',
      className,
    )}
  />
);

/**
 * `min-w-0` lets it become narrower than its text; without it the title and description would push
 * the tile wider instead of being cut off.
 */
export const AttachmentContent = styledElement(
  'div',
  'attachment-content',
  'flex min-w-0 flex-1 flex-col',
);

/**
 * Shimmers while the file is uploading or processing, unless the person prefers reduced motion.
 */
export const AttachmentTitle = styledElement(
  'span',
  'attachment-title',
  'truncate group-data-[state=processing]/attachment:motion-safe:shimmer group-data-[state=uploading]/attachment:motion-safe:shimmer',
);

export const AttachmentDescription = styledElement(
  'span',
  'attachment-description',
  'truncate text-caption text-muted-foreground group-data-[state=error]/attachment:text-destructive',
);

/**
 * `z-1` lifts the actions above the trigger that covers the tile; without it a press on them could
 * open the attachment instead. In a vertical tile they float in the top corner, on a ground of
 * their own to stay readable over the picture.
 */
export const AttachmentActions = styledElement(
  'div',
  'attachment-actions',
  'relative z-1 flex shrink-0 items-center gap-0.5 group-data-[orientation=vertical]/attachment:absolute group-data-[orientation=vertical]/attachment:end-1 group-data-[orientation=vertical]/attachment:top-1 group-data-[orientation=vertical]/attachment:rounded-sm group-data-[orientation=vertical]/attachment:bg-card',
);

/**
 * The props come last, so a caller can change the variant, the size and even the slot.
 */
export const AttachmentAction = (props: ButtonProps) => (
  <Button variant="ghost" size="icon-xs" data-slot="attachment-action" {...props} />
);

/**
 * With `render` another element, such as a link, takes the place of the button. `type` is set only
 * without it: a plain button would otherwise submit a form around it.
 */
type TriggerProps = ComponentProps<'button'> & { readonly render?: RenderProp<object> };

/** Lies over the whole tile, so that a press anywhere opens it. */
export const AttachmentTrigger = ({ render, className, ...props }: TriggerProps) =>
  renderElement(
    'button',
    {
      'data-slot': 'attachment-trigger',
      ...(!render && { type: 'button' }),
      ...props,
      className: cn(
        'focus-visible:-outline-offset-2 absolute inset-0 rounded-[inherit]',
        className,
      ),
    },
    render,
  );

/**
 * Scrolls sideways with its scrollbar hidden, and each tile snaps at its start. Tiles don't
 * shrink, so they overflow rather than squeeze together.
 */
export const AttachmentGroup = styledElement(
  'div',
  'attachment-group',
  'flex min-w-0 snap-x scroll-fade gap-2 overflow-x-auto [scrollbar-width:none] *:snap-start',
);
