/*
 * Draws a square button with nothing but an icon, whose label serves both as its accessible name
 * and as its tooltip.
 */
import type { ReactNode } from 'react';

type IconButtonProps = {
  label: string;
  onClick: () => void;
  disabled?: boolean;
  small?: boolean;
  /** What the button stands for is switched off. */
  off?: boolean;
  children: ReactNode;
};

export function IconButton({ label, onClick, disabled, small, off, children }: IconButtonProps) {
  // Sizes the icon too, through the svg selector, so callers needn't size it themselves.
  const size = small ? 'size-5.5 [&_svg]:size-3.5' : 'size-7 [&_svg]:size-4';
  // Used while `off` isn't set; `off` puts the destructive colour in its place at either size.
  const color = small
    ? 'hover:bg-accent'
    : 'text-muted-foreground hover:bg-accent hover:text-accent-foreground';
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      disabled={disabled}
      onClick={onClick}
      className={`grid shrink-0 place-items-center rounded-md transition-colors disabled:pointer-events-none disabled:opacity-40 ${size} ${off ? 'text-destructive hover:bg-destructive/10' : color}`}
    >
      {children}
    </button>
  );
}
