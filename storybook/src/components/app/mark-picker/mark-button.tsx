import type { LucideIcon } from 'lucide-react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { MarkPicker } from '#storybook/src/components/app/mark-picker/mark-picker.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

type MarkButtonProps = {
  mark: Mark | null;
  /** The plain icon of the place's kind. */
  fallback: LucideIcon;
  /** Without it, the mark only shows. */
  onChange?: ((mark: Mark | null) => unknown) | undefined;
  label?: string | undefined;
  className?: string | undefined;
};

const BOX = 'grid size-7 shrink-0 place-items-center rounded-row text-muted-foreground';

/** The mark in the header of a place, and the way to change it. */
export function MarkButton({
  mark,
  fallback,
  onChange,
  label = 'Change icon and color',
  className,
}: MarkButtonProps) {
  const icon = <MarkIcon mark={mark} fallback={fallback} className="size-5" />;
  if (!onChange) {
    return (
      <span aria-hidden="true" className={cn(BOX, className)}>
        {icon}
      </span>
    );
  }
  return (
    <MarkPicker mark={mark} onChange={onChange}>
      <button
        type="button"
        aria-label={label}
        className={cn(
          BOX,
          'transition-transform hover:bg-accent motion-safe:active:scale-90 data-open:bg-accent',
          className,
        )}
      >
        {icon}
      </button>
    </MarkPicker>
  );
}
