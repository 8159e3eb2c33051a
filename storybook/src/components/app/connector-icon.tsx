/*
 * Draws the picture of a connected service, chosen by its url. A url with a known brand gets that
 * brand's mark on its colours; otherwise an avatar shows the given icon, or a letter if there is
 * none. Both are hidden from screen readers, so the name has to stand beside them as text.
 */
import { BrandMark } from '#storybook/src/components/app/brand-mark.tsx';
import { Avatar, AvatarFallback, AvatarImage } from '#storybook/src/components/ui/avatar.tsx';
import { styleOfBrand } from '#storybook/src/lib/brands/brand.ts';
import { connectorBrand } from '#storybook/src/lib/brands/connector-services.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The padding is the space around a brand's mark; the avatar takes it back with `p-0`.
 */
const SIZES = { sm: 'size-5 p-1', md: 'size-8 p-1.5', lg: 'size-10 p-2' } as const;

type ConnectorIconProps = {
  readonly url: string;
  /**
   * Read only where no brand is known. Its first character is taken by code point, so an emoji
   * isn't cut in half: " notes" gives "N", a blank name gives "?".
   */
  readonly name: string;
  /** A picture for a service that isn't known. */
  readonly icon?: string | null | undefined;
  readonly size?: keyof typeof SIZES;
  readonly className?: string | undefined;
};

export function ConnectorIcon({ url, name, icon, size = 'md', className }: ConnectorIconProps) {
  const brand = connectorBrand(url);
  if (!brand) {
    return (
      <Avatar aria-hidden="true" className={cn(SIZES[size], 'rounded-md p-0', className)}>
        {icon && <AvatarImage src={icon} />}
        <AvatarFallback className="bg-secondary font-semibold text-foreground">
          {[...name.trim()][0]?.toUpperCase() ?? '?'}
        </AvatarFallback>
      </Avatar>
    );
  }
  return (
    <span
      aria-hidden="true"
      data-slot="connector-icon"
      style={styleOfBrand(brand)}
      className={cn(
        'inline-block shrink-0 rounded-md bg-(--brand,var(--foreground)) text-(--brand-ink,var(--background))',
        SIZES[size],
        className,
      )}
    >
      <BrandMark src={brand.mark} />
    </span>
  );
}
