/*
 * A turning icon that is announced as loading, and a silent form of it that overrides the role and
 * label through the same props.
 */
import { LoaderCircle, type LucideProps } from 'lucide-react';
import { cn } from '#storybook/src/lib/cn.ts';

export const Spinner = ({ className, ...props }: LucideProps) => (
  <LoaderCircle
    role="status"
    aria-label="Loading"
    {...props}
    className={cn('animate-spin motion-reduce:animate-pulse', className)}
  />
);

/** Beside words that say what it stands for. */
export const QuietSpinner = (props: LucideProps) => (
  <Spinner role="presentation" aria-hidden="true" aria-label={undefined} {...props} />
);
