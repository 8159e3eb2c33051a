import type { LucideIcon } from 'lucide-react';
import { motion } from 'motion/react';
import { markIconOf } from '#storybook/src/components/app/mark-picker/mark-icon-components.ts';
import { markTint } from '#storybook/src/components/app/mark-picker/mark-tint.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { snap } from '#storybook/src/lib/motion.ts';

type MarkIconProps = {
  mark: Mark | null | undefined;
  /** The plain icon of the place's kind. */
  fallback: LucideIcon;
  className?: string | undefined;
};

const animate = (Icon: LucideIcon) => motion.create(Icon);

/** A component that is made anew would replace its element each time. */
const animated = new Map<LucideIcon, ReturnType<typeof animate>>();

function animatedIcon(Icon: LucideIcon) {
  const made = animated.get(Icon) ?? animate(Icon);
  animated.set(Icon, made);
  return made;
}

/** The icon of a place, in the colour that was picked for it. A new pick pops in. */
export function MarkIcon({ mark, fallback: Fallback, className = '' }: MarkIconProps) {
  const icon = mark?.icon ?? '';
  const color = mark?.color ?? '';
  if (!icon && !color) return <Fallback aria-hidden="true" className={className} />;

  const Icon = animatedIcon(markIconOf(mark, Fallback));
  return (
    <Icon
      key={`${icon}:${color}`}
      aria-hidden="true"
      data-mark={icon}
      data-color={color}
      className={`shrink-0 ${markTint(color) ?? ''} ${className}`}
      initial={{ scale: 0.6, opacity: 0 }}
      animate={{ scale: 1, opacity: 1 }}
      transition={snap}
    />
  );
}
