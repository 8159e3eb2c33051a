import type { CSSProperties } from 'react';

export type Brand = {
  readonly color?: string;
  /** What reads on the colour; white where nothing is said. */
  readonly ink?: string;
  /** The address of a drawing in one colour. */
  readonly mark: string;
  /** The same in the brand's own colours. */
  readonly art?: string;
};

/** For an element whose content is tinted in the brand's colour. */
export const styleOfBrand = (brand: Brand | undefined): CSSProperties | undefined =>
  brand?.color
    ? ({ '--brand': brand.color, '--brand-ink': brand.ink ?? '#fff' } as CSSProperties)
    : undefined;
