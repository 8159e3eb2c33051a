import type { ComponentProps } from 'react';
import { styled, styledElement, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Avatar as KitAvatar,
  AvatarFallback as KitFallback,
  AvatarImage as KitImage,
} from '#weftkit/bindings/avatar.tsx';

const SIZES = { default: 'size-10', sm: 'size-6', lg: 'size-12' } as const;

type AvatarProps = ComponentProps<typeof KitAvatar> & { readonly size?: keyof typeof SIZES };

/**
 * Without a name of its own it tells screen readers nothing: who it shows is written beside it. A badge
 * in it is heard all the same.
 */
export function Avatar({ size = 'default', className, ...props }: AvatarProps) {
  const isNamed = props['aria-label'] || props['aria-labelledby'];
  return (
    <KitAvatar
      data-size={size}
      role={isNamed ? 'img' : undefined}
      {...props}
      className={withClasses(
        ['group/avatar @container relative block shrink-0 select-none rounded-full', SIZES[size]],
        className,
      )}
    />
  );
}

export const AvatarImage = styled(KitImage, 'size-full rounded-[inherit] object-cover', {
  alt: '',
  decoding: 'async',
  draggable: false,
});

/** Its letters grow with the avatar. */
export const AvatarFallback = styled(
  KitFallback,
  'grid size-full place-items-center overflow-hidden rounded-[inherit] bg-muted font-medium text-avatar text-muted-foreground',
  { 'aria-hidden': true },
);

/** In whole dots of the screen, or it would be oval. Its middle stays at the edge of the circle, whose corners are the emptier the larger it is. */
export const AvatarBadge = styledElement(
  'span',
  'avatar-badge',
  'absolute end-[max(-1px,round(8cqw-4px,1px))] bottom-[max(-1px,round(8cqw-4px,1px))] grid size-[round(max(min(10px,38cqw),22cqw),var(--dot))] place-items-center rounded-full bg-ground ring-2 ring-ground group-data-[size=sm]/avatar:[&_svg]:hidden',
);
