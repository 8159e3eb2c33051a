/*
 * Renders a labelled search input whose text belongs to the caller: typing and Escape both report
 * through `onValueChange`, and the box changes only when a new `value` comes back.
 */
import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The native `value` and `onChange` are left out because the field sets both itself; other input
 * props pass through.
 */
type SearchFieldProps = Omit<ComponentProps<'input'>, 'value' | 'onChange'> & {
  /** Its name, which it also shows while it is empty. */
  readonly label: string;
  readonly value: string;
  readonly onValueChange: (value: string) => void;
};

/** Searches what stands below it while somebody types. Escape empties it first. */
export const SearchField = ({
  label,
  value,
  onValueChange,
  onKeyDown,
  className,
  ...props
}: SearchFieldProps) => (
  <label
    className={cn(
      'flex h-8 min-w-0 shrink-0 select-none items-center gap-2.5 rounded-md bg-well px-2.5 text-muted-foreground transition-colors focus-within:ring-2 focus-within:ring-ring hover:bg-accent',
      className,
    )}
  >
    <Search />
    <input
      type="search"
      aria-label={label}
      placeholder={label}
      autoComplete="off"
      spellCheck={false}
      dir="auto"
      {...props}
      value={value}
      onChange={({ target }) => onValueChange(target.value)}
      onKeyDown={(press) => {
        // While an input method composes a character, Escape and other keys belong to it.
        if (press.nativeEvent.isComposing) return;
        // The caller's handler runs first, before the text is emptied.
        onKeyDown?.(press);
        // In an empty field Escape keeps its usual effect.
        if (press.key !== 'Escape' || !value) return;
        press.preventDefault();
        onValueChange('');
      }}
      className="h-full min-w-0 flex-1 bg-transparent text-body text-foreground outline-hidden placeholder:text-muted-foreground [&::-webkit-search-cancel-button]:hidden"
    />
  </label>
);
