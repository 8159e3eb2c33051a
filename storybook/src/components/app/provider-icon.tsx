import { BrandMark } from '#storybook/src/components/app/brand-mark.tsx';
import {
  brandStyle,
  providerBrand,
  providerLabel,
} from '#storybook/src/lib/brands/model-makers.ts';
import { cn } from '#storybook/src/lib/cn.ts';

type ProviderIconProps = {
  /** The key of a maker or a gateway. */
  readonly provider: string;
  /** In its own colours, in those of the text, or on a tile. */
  readonly variant?: 'logo' | 'mark' | 'tile' | undefined;
  /** Only where no text beside it names the brand. */
  readonly label?: string | undefined;
  readonly className?: string | undefined;
};

export function ProviderIcon({ provider, variant = 'logo', label, className }: ProviderIconProps) {
  const brand = providerBrand(provider);
  const isTile = variant === 'tile';
  return (
    <span
      data-slot="provider-icon"
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      style={isTile ? brandStyle(provider) : undefined}
      className={cn(
        'inline-grid size-4 shrink-0 place-items-center overflow-hidden',
        isTile &&
          'size-6 rounded-sm bg-(--brand,var(--muted)) p-1 text-(--brand-ink,var(--foreground))',
        className,
      )}
    >
      {brand ? (
        <Drawing src={variant === 'logo' ? brand.art : undefined} mark={brand.mark} />
      ) : (
        <span className="font-semibold text-tiny">{providerLabel(provider).charAt(0)}</span>
      )}
    </span>
  );
}

const Drawing = ({ src, mark }: { src: string | undefined; mark: string }) =>
  src ? <img src={src} alt="" draggable={false} className="size-full" /> : <BrandMark src={mark} />;
