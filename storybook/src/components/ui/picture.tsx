import type { ComponentProps } from 'react';

/**
 * A picture that people sent. Whatever its size, the page goes on until it can be drawn: by itself the
 * browser would hold up everything else on screen meanwhile.
 */
export const Picture = ({ alt, ...props }: ComponentProps<'img'> & { alt: string }) => (
  <img decoding="async" {...props} alt={alt} />
);
