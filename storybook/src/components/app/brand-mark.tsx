import { cn } from '#storybook/src/lib/cn.ts';

/** A drawing in the colour of the text around it. */
export const BrandMark = ({ src, className }: { src: string; className?: string }) => (
  <span
    style={{ maskImage: `url("${src}")` }}
    className={cn('mask-center mask-no-repeat mask-contain block size-full bg-current', className)}
  />
);
