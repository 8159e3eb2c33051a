/*
 * Renders a search field that is small at rest and widens while it has the focus or holds text.
 * The text belongs to the caller: typing, Escape and the clear button all go through `onChange`,
 * and the field shows what comes back as `value`. The ref to the field serves both the search key
 * hook and the clear button.
 */
import { Search, X } from 'lucide-react';
import { useRef } from 'react';
import { useSearchKey } from '#storybook/src/hooks/use-search-key.ts';
import { cn } from '#storybook/src/lib/cn.ts';

type ProjectHeaderSearchProps = {
  readonly label: string;
  /**
   * Not only the field's text: while it isn't empty, the field stays wider and the clear button
   * shows.
   */
  readonly value: string;
  readonly onChange: (value: string) => void;
  readonly className?: string;
};

/** Stands small in a pane's header, and makes room for itself once somebody searches. */
export function ProjectHeaderSearch({
  label,
  value,
  onChange,
  className,
}: ProjectHeaderSearchProps) {
  const field = useRef<HTMLInputElement>(null);
  useSearchKey(field);
  return (
    <search
      className={cn(
        'relative flex h-7 min-w-7 shrink basis-36 @max-[32rem]/head:basis-7 items-center gap-1.75 overflow-hidden rounded-md bg-well text-muted-foreground text-note transition-[flex-basis,min-width] duration-200 ease-out focus-within:min-w-32 focus-within:basis-52! focus-within:ring-2 focus-within:ring-ring motion-reduce:transition-none',
        value &&
          'min-w-32 basis-52! @max-[28rem]/head:not-focus-within:min-w-15 @max-[28rem]/head:not-focus-within:basis-15!',
        className,
      )}
    >
      {/* It lies over the field, which is all there is to press where there is no room for more. */}
      <Search aria-hidden="true" className="pointer-events-none absolute start-1.75 size-3.5" />
      <input
        ref={field}
        type="search"
        aria-label={label}
        placeholder={label}
        maxLength={200}
        autoComplete="off"
        spellCheck={false}
        dir="auto"
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(press) => {
          // Escape clears only if there is something to clear. With an empty field it travels on,
          // so a second press can reach what lies around it. While an input method is composing,
          // the key is left to that.
          if (press.key !== 'Escape' || !value || press.nativeEvent.isComposing) return;
          press.preventDefault();
          // Otherwise the same press could also close something further up.
          press.stopPropagation();
          onChange('');
        }}
        className="h-full min-w-0 flex-1 bg-transparent ps-7 text-foreground outline-hidden placeholder:text-muted-foreground [&::-webkit-search-cancel-button]:hidden"
      />
      {value && (
        <button
          type="button"
          aria-label="Clear search"
          title="Clear"
          onClick={() => {
            onChange('');
            // The clear button goes away with the text, and the focus would be lost with it. In
            // the field it also keeps the search wide for the next words.
            field.current?.focus();
          }}
          className="me-1 grid size-5 shrink-0 place-items-center rounded-sm hover:bg-accent hover:text-foreground"
        >
          <X aria-hidden="true" className="size-3.5" />
        </button>
      )}
    </search>
  );
}
